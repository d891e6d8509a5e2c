/**
 * What an entry of the diary becomes in the journal. Its CSV and its backup give the same entry the
 * same id, so whoever imports both, or one of them twice, has it once.
 */
import { isoDateOfEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { foldText } from '../../rules/foldText.ts';
import { nameBasedUuid } from '../../tables/recordIdentity.ts';
import { toPlainNote } from './formats/plainNote.ts';

interface DiaryEntry {
  readonly epochDay: EpochDay;
  /** On the 24-hour clock, with or without seconds. */
  readonly time: string;
  /** As a word where the scale has no place for it. */
  readonly mood: number | string | null;
  readonly noteParts: readonly string[];
}

export const entryIdentity = ({ epochDay, time, mood, noteParts }: DiaryEntry) =>
  nameBasedUuid([
    isoDateOfEpochDay(epochDay),
    // Only the CSV can tell seconds.
    time.replace(/^(\d\d:\d\d):00$/, '$1'),
    mood,
    joinNote(noteParts.map(toPlainNote)),
  ]);

/**
 * Gives each entry its id. Entries of the same minute may differ only in their activities or photos: then one
 * of them has the common id, perhaps since an earlier import, and the others get ids of their own.
 */
export const makeEntryIds = (isKnown: (id: string) => boolean) => {
  const seen = new Set<string>();
  /** Gives nothing for an entry that stands in the file twice. */
  return async (
    commonId: string,
    activities: readonly string[],
    assetIds: readonly number[] = [],
  ): Promise<string | undefined> => {
    const names = [...new Set(activities.map(foldText))].sort();
    let ownId = await nameBasedUuid([commonId, names]);
    if (seen.has(ownId) && assetIds.length > 0) {
      ownId = await nameBasedUuid([commonId, names, assetIds]);
    }
    if (seen.has(ownId)) return undefined;
    seen.add(ownId);
    if (isKnown(ownId) || seen.has(commonId)) return ownId;
    seen.add(commonId);
    return commonId;
  };
};

interface CsvRow {
  readonly date: string;
  /** On the 24-hour clock, with seconds. */
  readonly time: string;
  readonly mood: string;
  readonly noteParts: readonly string[];
}

/** What else the CSV's entries can be called, in journals that took them over before or elsewhere. */
export const otherCsvIdentity = ({ date, time, mood, noteParts }: CsvRow) =>
  nameBasedUuid([date, time, mood, joinNote(noteParts)]);

/** Title first, without what is blank. */
export const joinNote = (parts: readonly string[]) =>
  parts.filter((part) => part.trim() !== '').join('\n');
