/** Turns the rows of a Daylio CSV into entries. The same row always becomes the same entry. */
import { epochDayOfYmd, isValidEpochDay, timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { DaylioCsvError, parseCsv } from './formats/csvRecords.ts';
import { entryIdentity, joinNote, makeEntryIds, otherCsvIdentity } from './entryIdentity.ts';
import { makeTagImport } from './importedTags.ts';
import type { ArchiveJournal } from '../archiveSections.ts';
import type { JournalHere } from './journalHere.ts';

/**
 * The plan that commitDaylioCsv carries out. Its journal holds only what is to be added, while the
 * mood lists cover the whole file.
 */
export interface DaylioCsvPreview {
  /** Entries of the file, also those that the journal has already. */
  readonly rowCount: number;
  /**
   * Lower than rowCount when rows repeat each other, are in the journal already or were deleted
   * from it.
   */
  readonly entryCount: number;
  readonly matchedTagCount: number;
  readonly newTagCount: number;
  /** Every mood of the file, and its place on the scale where it has one. */
  readonly moodMappings: readonly { readonly label: string; readonly mood: number | null }[];
  /** While there are any, nothing can be imported. */
  readonly unmappedMoodLabels: readonly string[];
  readonly journal: Pick<ArchiveJournal, 'tagGroups' | 'entries'>;
}

const COLUMNS = ['full_date', 'time', 'mood', 'activities', 'note_title', 'note'] as const;
type Row = Readonly<Record<(typeof COLUMNS)[number], string>>;

/** The names that the diary gives its moods until the person does, from the lowest to the highest. */
const MOOD_WORDS = [
  ['awful', 'okropnie'],
  ['bad', 'źle'],
  ['meh', 'tak sobie'],
  ['good', 'dobrze'],
  ['rad', 'świetnie'],
];

/**
 * Must happen before parsing: with the mark in front, a quoted first column name would be a quote
 * inside an unquoted field, which parseCsv refuses.
 */
const withoutByteOrderMark = (text: string) => text.replace(/^\uFEFF/, '');
const headerOf = (fields: readonly string[]) => fields.map((name) => name.trim().toLowerCase());

/** Looks at the first line only. */
export const isDaylioCsv = (text: string): boolean => {
  try {
    // The rest may be long or cut off, so it never reaches the parser. An empty first line gives
    // no record, hence the fallback to an empty list.
    const [firstLine] = withoutByteOrderMark(text).split(/[\r\n]/, 1);
    const header = headerOf(parseCsv(firstLine)[0] ?? []);
    return COLUMNS.every((column) => header.includes(column));
  } catch {
    return false;
  }
};

/**
 * Goes through the rows once and writes nothing. Each row is checked, given an id and skipped if
 * known; only then are its activities turned into tags. The first unreadable row ends the whole
 * preview.
 */
export const previewDaylioCsv = async (
  text: string,
  here: JournalHere,
): Promise<DaylioCsvPreview> => {
  const tags = makeTagImport(here);
  const moods = new Map<string, number | null>();
  const entries: ArchiveJournal['entries'][number][] = [];
  // Deleted entries count as known, or a second import would bring them back.
  const isKnown = (id: string) => here.has('entry', id) || here.wasDeleted('entry', id);
  // One chooser serves the whole file, so that a row repeated within it can be told from a new
  // one; for a repetition it gives undefined.
  const chooseId = makeEntryIds(isKnown);

  const rows = readRows(text);
  for (const [index, row] of rows.entries()) {
    const refuse = (problem: string) => new DaylioCsvError(`row ${index + 2} has ${problem}`);
    const epochDay = readDay(row.full_date);
    if (epochDay === undefined) throw refuse('an invalid full_date');
    const time = readTime(row.time);
    if (!time) throw refuse('an invalid time');

    const moodText = row.mood.trim();
    const mood = moodOf(moodText);
    // Noted before the skips below, so a mood also counts when its row is already in the journal.
    // Rows without a mood add nothing and can't block the import.
    if (moodText) moods.set(moodText, mood);
    const noteParts = [row.note_title, row.note];
    const note = joinNote(noteParts);
    const activities = row.activities
      .split('|')
      .map((name) => name.trim())
      .filter((name) => name !== '');
    if (!moodText && !note && activities.length === 0) {
      throw refuse('no mood, activities or note');
    }

    // The mood goes in as its number if it has one, else as its label, else as null: "Rad" gives
    // 5, "Cosy" stays "Cosy".
    const commonId = await entryIdentity({
      epochDay,
      time,
      mood: mood ?? (moodText || null),
      noteParts,
    });
    const uuid = await chooseId(commonId, activities);
    if (uuid === undefined || isKnown(uuid)) continue;
    const otherId = await otherCsvIdentity({
      date: row.full_date,
      time,
      mood: moodText,
      noteParts,
    });
    // The other id leaves the activities out, so rows that differ only in them share it. It may
    // therefore decide only for the row that got the common id; its siblings would be dropped by
    // mistake.
    if (uuid === commonId && isKnown(otherId)) continue;
    // A set, because two names can lead to the same tag.
    const tagIds = new Set<string>();
    for (const name of activities) {
      const id = await tags.idFor(name);
      if (id) tagIds.add(id);
    }
    // The seconds are added separately, in milliseconds: "19:31:05" ends in "05" and adds 5000.
    const timestamp = timestampOfDayAndTime(epochDay, time) + 1000 * Number(time.slice(-2));
    entries.push({
      uuid,
      epochDay,
      timestamp,
      mood,
      note,
      tags: [...tagIds],
      photos: [],
      starred: false,
      presentationId: null,
    });
  }

  const moodMappings = [...moods].map(([label, mood]) => ({ label, mood }));
  return {
    rowCount: rows.length,
    entryCount: entries.length,
    ...tags.counts(),
    moodMappings,
    unmappedMoodLabels: moodMappings.filter(({ mood }) => !mood).map(({ label }) => label),
    journal: { tagGroups: tags.groups(), entries },
  };
};

const readRows = (text: string): Row[] => {
  const [first, ...records] = parseCsv(withoutByteOrderMark(text));
  if (!first) throw new DaylioCsvError('is empty');
  const header = headerOf(first);
  const missing = COLUMNS.find((column) => !header.includes(column));
  if (missing) throw new DaylioCsvError(`is missing the ${missing} column`);
  // Looking up by name would take the first of two equal columns and silently ignore the other.
  if (new Set(header).size < header.length) throw new DaylioCsvError('has a duplicate column');

  return records.map((fields, index) => {
    if (fields.length !== header.length) {
      const counts = `${fields.length} fields; expected ${header.length}`;
      throw new DaylioCsvError(`row ${index + 2} has ${counts}`);
    }
    // Fields are picked by column name, so the order of the columns is free.
    return Object.fromEntries(
      COLUMNS.map((column) => [column, fields[header.indexOf(column)]]),
    ) as Row;
  });
};

/**
 * The pattern checks digits only: 2023-02-29 gets through it and is refused as an epoch day.
 */
const readDay = (text: string) => {
  const parts = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text);
  if (!parts) return undefined;
  const [year, month, day] = parts.slice(1).map(Number);
  const epochDay = epochDayOfYmd(year, month, day);
  return isValidEpochDay(epochDay) ? epochDay : undefined;
};

/** On the 24-hour clock, with seconds. */
const readTime = (text: string): string | undefined => {
  const parts = /^(\d{1,2}):([0-5]\d)(?::([0-5]\d))?\s*(am|pm)?$/i.exec(text.trim());
  if (!parts) return undefined;
  // Missing seconds become "00", so 19:30 and 19:30:00 are the same time to the entry's identity.
  const [, written, minute, second = '00', half] = parts;
  const hour = Number(written);
  if (half ? hour < 1 || hour > 12 : hour > 23) return undefined;
  const afternoon = half?.toLowerCase() === 'pm' ? 12 : 0;
  // The remainder turns 12 into 0 before the afternoon is added: 12:05 AM becomes 00:05, 12:05 PM
  // stays 12:05 and 7:05 PM becomes 19:05.
  const onDay = half ? (hour % 12) + afternoon : hour;
  return [String(onDay).padStart(2, '0'), minute, second].join(':');
};

/**
 * The words' place from 0 to 4 becomes a mood from 1 to 5, so a mapped mood is never 0 and testing
 * it for truth is enough.
 */
const moodOf = (text: string): number | null => {
  const place = MOOD_WORDS.findIndex((words) => words.includes(text.toLowerCase()));
  return place < 0 ? null : place + 1;
};
