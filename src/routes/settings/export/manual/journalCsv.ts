/** The entries as a table that a spreadsheet opens. */
import type { ArchiveJournal } from '#lib/data/archive/archiveSections.ts';
import { isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import { builtInTagLabel, dimensionName } from '#lib/messages/vocabularyNames.ts';

type TableSource = Pick<ArchiveJournal, 'entries' | 'dimensions' | 'tagGroups'>;

export const buildJournalCsv = ({ entries, dimensions, tagGroups }: TableSource): string => {
  // Somebody who has deleted an entry doesn't expect it in a file that they pass on.
  const kept = entries.filter(({ trashedAt }) => trashedAt == null);
  const scales = dimensions.filter(({ key }) => kept.some(({ dims }) => dims?.[key] !== undefined));
  const tagLabels = new Map(
    tagGroups.flatMap(({ tags = [] }) =>
      tags.map(({ id, label, builtIn }) => [
        id,
        builtIn && !label.trim() ? builtInTagLabel(id) : label,
      ]),
    ),
  );

  const scaleNames = scales.map(({ key, name, builtIn }) => (builtIn ? dimensionName(key) : name));
  const rows = kept.map(({ epochDay, timestamp, mood, dims, tags = [], note }) => [
    isoDateOfEpochDay(epochDay),
    new Date(timestamp).toTimeString().slice(0, 5),
    mood ?? '',
    ...scales.map(({ key }) => dims?.[key] ?? ''),
    tags.map((id) => tagLabels.get(id) ?? id).join('; '),
    note,
  ]);
  return [['date', 'time', 'mood', ...scaleNames, 'tags', 'note'], ...rows]
    .map((cells) => `${cells.map((cell) => escapeCsvCell(String(cell))).join(',')}\n`)
    .join('');
};

/** Without the apostrophe a spreadsheet would run what begins like a formula. */
const escapeCsvCell = (text: string) => {
  const harmless = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text;
  // Spreadsheets also split at semicolons and tabs.
  return /[",;\t\r\n]/.test(harmless) ? `"${harmless.replaceAll('"', '""')}"` : harmless;
};
