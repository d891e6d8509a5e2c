/** Puts the preview of an import into words. */
import { moodLabel } from '#lib/messages/moodLabel.ts';
import type { DaylioBackupPreview } from '#lib/data/archive/daylio/backupImport.ts';
import type { DaylioCsvPreview } from '#lib/data/archive/daylio/csvImport.ts';
import { texts } from './texts.ts';
import type { PickedExport } from './pickedExport.ts';

type Attributes = Readonly<Record<`data-${string}`, string>>;

/**
 * One block of the preview. `none` takes the place of the rows when the list is empty, so a
 * section can be described without asking first whether it has any.
 */
export interface PreviewSection {
  readonly title?: string;
  readonly rows: readonly { readonly label: string; readonly value: string }[];
  readonly rowAttrs?: Attributes;
  /** Said where there are no rows. */
  readonly none?: string;
  readonly noneAttrs?: Attributes;
}

/**
 * `problem` and `confirm` are worked out separately, and both can be set: a CSV with 3 new entries
 * and one unmapped label yields the two together.
 */
export interface DescribedPreview {
  readonly notice?: { readonly text: string; readonly attrs?: Attributes };
  readonly sections: readonly PreviewSection[];
  /** Why nothing can be imported as long as the file is as it is. */
  readonly problem?: string;
  /** On the button; none where nothing would be added. */
  readonly confirm?: { readonly text: string; readonly attrs: Attributes };
}

/**
 * The kind decides which describer runs. A file that couldn't be read has no sections, only the
 * problem that readExport put into words.
 */
export const describePreview = (picked: PickedExport): DescribedPreview => {
  if (picked.kind === 'csv') return describeCsv(picked.preview);
  if (picked.kind === 'backup') return describeBackup(picked.preview);
  return { sections: [], problem: picked.problem };
};

const row = (label: string, value: string | number) => ({ label, value: String(value) });
/**
 * Shows the number with its name, so mood 4 becomes "4 · " followed by the label for 4.
 */
const place = (mood: number) => `${mood} · ${moodLabel(mood)}`;

/**
 * An entryCount of 0 has two explanations, told apart by rowCount: 12 rows with nothing to add
 * means that everything is here already, while 0 rows means that the CSV has no entries. In both
 * cases the button is left out.
 */
const describeCsv = (preview: DaylioCsvPreview): DescribedPreview => {
  const { entryCount, matchedTagCount, newTagCount, moodMappings, unmappedMoodLabels } = preview;
  const arriving = [
    row(texts.entriesToAdd, entryCount),
    row(texts.activitiesToTags, texts.matchedAndNewInImported(matchedTagCount, newTagCount)),
    row(texts.notes, texts.kept),
  ];
  return {
    notice: { text: texts.csvHasEntriesOnly, attrs: { 'data-daylio-csv-note': '' } },
    sections: [
      {
        rows: entryCount > 0 ? arriving : [],
        none: preview.rowCount > 0 ? texts.nothingNewInCsv : texts.noEntriesInCsv,
        noneAttrs: { 'data-import-nothing-new': '' },
      },
      {
        title: texts.moodMapping,
        rows: moodMappings.map(({ label, mood }) =>
          row(label, mood ? place(mood) : texts.notMapped),
        ),
        none: texts.noMoodsInFile,
      },
    ],
    problem:
      unmappedMoodLabels.length > 0
        ? texts.unmappedLabels(unmappedMoodLabels.join(', '))
        : undefined,
    confirm:
      entryCount > 0
        ? { text: texts.importEntries(entryCount), attrs: { 'data-confirm-daylio': '' } }
        : undefined,
  };
};

/**
 * Describes a backup in up to three sections. The one for what is left behind is spread in only
 * when it has items, so it needs no text for an empty list; an item without a count gets an empty
 * value.
 */
const describeBackup = (preview: DaylioBackupPreview): DescribedPreview => {
  const { moods, unmappedMoods, leftBehind, unexpectedVersion } = preview;
  // The filter drops each line with a count of 0, and the button depends on what remains. For tags
  // the count is that of the new ones: 5 matched and 2 new shows "5 matched · 2 new", but 5
  // matched and 0 new shows no line. Lines without a `value` of their own show the count.
  const arriving = [
    { label: texts.entries, count: preview.entryCount },
    { label: texts.milestones, count: preview.milestoneCount },
    {
      label: texts.tags,
      count: preview.newTagCount,
      value: texts.matchedAndNew(preview.matchedTagCount, preview.newTagCount),
    },
    { label: texts.scales, count: preview.dimensionCount },
    { label: texts.attachments, count: preview.photoCount + preview.audioCount },
  ].filter(({ count }) => count > 0);
  // A missing name is replaced before joining, so "Meh" and a nameless mood read "Meh, a mood with
  // no name of its own". The joined text also decides below whether there is a problem.
  const names = unmappedMoods.map(({ name }) => name ?? texts.namelessMood).join(', ');
  return {
    notice:
      unexpectedVersion === null ? undefined : { text: texts.unexpectedVersion(unexpectedVersion) },
    sections: [
      {
        title: arriving.length > 0 ? texts.arriving : undefined,
        rows: arriving.map(({ label, count, value = count }) => row(label, value)),
        none: texts.nothingNewInBackup,
        noneAttrs: { 'data-import-nothing-new': '' },
      },
      {
        title: texts.moods,
        rows: moods.map(({ name, mood }) => {
          // Has to come first, because place and moodLabel below need a number.
          if (mood === null) return row(name ?? texts.namelessMood, texts.noPosition);
          // Without a name the mood's label on this app's scale becomes the row label, and the
          // value is the bare number, so the label isn't said twice.
          return name ? row(name, place(mood)) : row(moodLabel(mood), mood);
        }),
        rowAttrs: { 'data-backup-mood': '' },
        none: texts.noMoodsInBackup,
      },
      ...(leftBehind.length > 0
        ? [
            {
              title: texts.leftBehindTitle,
              rows: leftBehind.map(({ kind, count = '' }) => row(texts.leftBehind[kind], count)),
            },
          ]
        : []),
    ],
    problem: names ? texts.moodsWithoutPosition(names) : undefined,
    confirm:
      arriving.length > 0
        ? { text: texts.importWhatIsListed, attrs: { 'data-confirm-backup': '' } }
        : undefined,
  };
};
