/** What stands along the rail, in the order of time. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Era } from '#lib/data/transition/eras.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

export interface EntryCount {
  readonly epochDay: EpochDay;
  readonly count: number;
}

/** As the rail shows it: from the journal's first day, and up to today, where its ends are open. */
export interface RailEra {
  readonly id: string;
  readonly name: string;
  readonly start: EpochDay;
  readonly end: EpochDay;
  /** Counts those on the rail, for their colours. */
  readonly index: number;
}

interface Placed {
  readonly id: string;
  readonly day: EpochDay;
}
export type EraItem = Placed & { readonly kind: 'era'; readonly era: RailEra };
export type MilestoneItem = Placed & {
  readonly kind: 'milestone';
  readonly milestone: Milestone;
  /**
   * Strictly after today, so a milestone of today itself is not ahead.
   */
  readonly isAhead: boolean;
};
export type TodayItem = Placed & { readonly kind: 'today' };
export type RailItem = EraItem | MilestoneItem | TodayItem;

export interface RailRecords {
  /** These two by day. */
  readonly milestones: readonly Milestone[];
  readonly entryCounts: readonly EntryCount[];
  readonly eras: readonly Era[];
}

/**
 * Breaks ties within a day. placeRail pushes texts down in this order, so an era that starts today
 * stands above today's own mark.
 */
const ORDER_ON_A_DAY = { era: 0, milestone: 1, today: 2 };

/**
 * Reads just the first of each list, which is why both must be sorted by day. Today caps the
 * result, so records that all lie ahead still start the rail today.
 */
export const findStartDay = (
  { milestones, entryCounts }: Pick<RailRecords, 'milestones' | 'entryCounts'>,
  today: EpochDay,
): EpochDay => Math.min(entryCounts[0]?.epochDay ?? today, milestones[0]?.epochDay ?? today, today);

/** Eras alone make no rail. */
export const listRailItems = (records: RailRecords, today: EpochDay): RailItem[] => {
  const { milestones, eras } = records;
  if (milestones.length === 0) return [];
  const startDay = findStartDay(records, today);

  // An era that starts after today gets an end before its start, as the end is capped at today,
  // and is dropped. Filtering before the index is given leaves no gaps in the numbering.
  const shownEras = eras
    .map(({ id, name, startEpochDay, endEpochDay }) => ({
      id,
      name,
      start: startEpochDay ?? startDay,
      end: Math.min(endEpochDay ?? today, today),
    }))
    .filter(({ start, end }) => start <= end);

  const items: RailItem[] = [
    ...shownEras.map((era, index): EraItem => {
      // placeRail looks up sizes and marks by id, so the prefix keeps an era apart from a
      // milestone with the same id.
      return { kind: 'era', id: `era:${era.id}`, day: era.start, era: { ...era, index } };
    }),
    ...milestones.map((milestone): MilestoneItem => {
      const { id, epochDay: day } = milestone;
      return { kind: 'milestone', id, day, milestone, isAhead: day > today };
    }),
    { kind: 'today', id: 'today', day: today },
  ];
  return items.sort((a, b) => a.day - b.day || ORDER_ON_A_DAY[a.kind] - ORDER_ON_A_DAY[b.kind]);
};

/**
 * Both ends count, so a day on which one era ends and the next starts adds to both.
 */
export const countEntriesWithin = (
  entryCounts: readonly EntryCount[],
  { start, end }: Pick<RailEra, 'start' | 'end'>,
): number =>
  entryCounts
    .filter(({ epochDay }) => epochDay >= start && epochDay <= end)
    .reduce((sum, { count }) => sum + count, 0);
