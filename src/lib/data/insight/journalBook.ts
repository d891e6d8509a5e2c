/** A stretch of the journal as it is printed: only what the person lets in, the oldest first. */
import type { EntryPhoto } from '../photos/mediaRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { makeEntriesArea } from '../entries/entries.ts';
import type { JournalEntry } from '../entries/journalEntry.ts';
import type { makeTagsArea } from '../entries/tags.ts';
import type { makeSideEffectsArea, SideEffect } from '../health/sideEffects.ts';
import type { Milestone, MilestonesArea } from '../transition/milestones.ts';
import type { makeStatsArea } from './stats.ts';

/** In the order in which they are offered. */
export const JOURNAL_BOOK_INCLUSION_KEYS = [
  'entries',
  'photos',
  'milestones',
  'openingPage',
  'tags',
  'dysphoriaEuphoriaTags',
  'sideEffects',
] as const;

export type JournalBookPart = (typeof JOURNAL_BOOK_INCLUSION_KEYS)[number];
export type JournalBookInclusion = Readonly<Record<JournalBookPart, boolean>>;

/**
 * The tags and side effects, like the opening page, get into the book only when the caller
 * switches them on.
 */
export const JOURNAL_BOOK_DEFAULT_INCLUSION: JournalBookInclusion = {
  entries: true,
  photos: true,
  milestones: true,
  openingPage: false,
  tags: false,
  dysphoriaEuphoriaTags: false,
  sideEffects: false,
};

/** Whose tags say how gender felt: they go on paper only when asked for by themselves. */
const DYSPHORIA_EUPHORIA_TAG_GROUPS: readonly string[] = ['gender', 'dysphoria_type'];

export interface JournalBookEntry extends Pick<
  JournalEntry,
  'id' | 'epochDay' | 'timestamp' | 'mood' | 'note' | 'tags'
> {
  /**
   * Empty when photos are left out, so a reader needn't look at the inclusion again.
   */
  readonly photos: readonly EntryPhoto[];
}

/** Of the whole range, whatever parts are in. */
export interface JournalBookOpening {
  readonly entryCount: number;
  readonly milestoneCount: number;
}

export interface JournalBook {
  readonly fromEpochDay: EpochDay;
  readonly toEpochDay: EpochDay;
  readonly entries: readonly JournalBookEntry[];
  readonly milestones: readonly Milestone[];
  readonly sideEffects: readonly SideEffect[];
  /**
   * Null when the opening page isn't asked for, which differs from a page whose counts are zero.
   */
  readonly opening: JournalBookOpening | null;
}

/**
 * Counts what the book holds, not what the range holds. With photos left out, each entry has an
 * empty list and the sum is 0.
 */
export const journalBookCounts = ({
  entries,
  milestones,
}: Pick<JournalBook, 'entries' | 'milestones'>) => ({
  entries: entries.length,
  photos: entries.reduce((sum, { photos }) => sum + photos.length, 0),
  milestones: milestones.length,
});

interface BookAreas {
  readonly entries: Pick<ReturnType<typeof makeEntriesArea>, 'searchEntries'>;
  readonly tags: Pick<ReturnType<typeof makeTagsArea>, 'getTagGroups'>;
  readonly milestones: Pick<MilestonesArea, 'getMilestones'>;
  readonly sideEffects: Pick<ReturnType<typeof makeSideEffectsArea>, 'getSideEffectsInRange'>;
  readonly stats: Pick<ReturnType<typeof makeStatsArea>, 'recap'>;
}

export const makeJournalBookArea = ({
  entries,
  milestones,
  sideEffects,
  stats,
  tags,
}: BookAreas) => {
  // Collects the ids of all tags in the gender groups, in the same form in which an entry lists
  // its tags, so that `readEntries` can test each tag with one lookup.
  const readGenderTagIds = async () => {
    const groups = await tags.getTagGroups();
    const own = groups.filter(({ key }) => DYSPHORIA_EUPHORIA_TAG_GROUPS.includes(key));
    return new Set(own.flatMap((group) => group.tags.map(({ id }) => id)));
  };

  const readEntries = async (
    from: EpochDay,
    to: EpochDay,
    parts: JournalBookInclusion,
  ): Promise<JournalBookEntry[]> => {
    // With both tag parts off, the groups aren't read. The set is then empty, `isIn` falls back to
    // `parts.tags` for each tag, and since that is false no tag is kept.
    const [found, genderTagIds] = await Promise.all([
      entries.searchEntries('', [], { startEpochDay: from, endEpochDay: to }),
      parts.tags || parts.dysphoriaEuphoriaTags ? readGenderTagIds() : new Set<string>(),
    ]);
    // Each tag answers to exactly one switch. With only `tags` on, a tag from the gender groups is
    // still dropped.
    const isIn = (tag: string) =>
      genderTagIds.has(tag) ? parts.dysphoriaEuphoriaTags : parts.tags;
    // The search gives the newest first and the book runs from the oldest, hence the reversal,
    // which happens in place on the array just read. Fields are picked by name so that nothing
    // else an entry carries gets into the book.
    return found.reverse().map((entry) => ({
      id: entry.id,
      epochDay: entry.epochDay,
      timestamp: entry.timestamp,
      mood: entry.mood,
      note: entry.note,
      photos: parts.photos ? entry.photos : [],
      tags: entry.tags.filter(isIn),
    }));
  };

  // Reads all milestones and filters them here, with both border days included: from 20000 to
  // 20002, a milestone on either end stays.
  const readMilestones = async (from: EpochDay, to: EpochDay) =>
    (await milestones.getMilestones()).filter(({ epochDay }) => epochDay >= from && epochDay <= to);

  /** A recap leaves out the milestones of who hides them; the book has them, and so counts them. */
  const readOpening = async (from: EpochDay, to: EpochDay): Promise<JournalBookOpening> => {
    // The entries are counted by the recap, the milestones by the same function that fills the
    // book, so the opening page and the printed list can't disagree.
    const [{ entryCount }, inRange] = await Promise.all([
      stats.recap(from, to),
      readMilestones(from, to),
    ]);
    return { entryCount, milestoneCount: inRange.length };
  };

  return {
    async getBook(from: EpochDay, to: EpochDay, parts: JournalBookInclusion): Promise<JournalBook> {
      // The parts are read side by side, and one failed read fails the whole book. Photos and both
      // kinds of tags are decided inside `readEntries`, so they have no effect when entries are
      // left out. The opening page depends on its own switch alone.
      const [inEntries, inMilestones, inSideEffects, opening] = await Promise.all([
        parts.entries ? readEntries(from, to, parts) : [],
        parts.milestones ? readMilestones(from, to) : [],
        parts.sideEffects ? sideEffects.getSideEffectsInRange(from, to) : [],
        parts.openingPage ? readOpening(from, to) : null,
      ]);
      return {
        fromEpochDay: from,
        toEpochDay: to,
        entries: inEntries,
        milestones: inMilestones,
        sideEffects: inSideEffects,
        opening,
      };
    },
  };
};
