/** Where a milestone stands from a given day: ahead, today, or coming back every year. */
import {
  countWholeYears,
  nextAnniversaryEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

export type MilestoneTiming =
  | { readonly type: 'countdown'; readonly days: number }
  | { readonly type: 'today'; readonly days: 0 }
  | {
      readonly type: 'anniversary';
      readonly years: number;
      readonly inDays: number;
      readonly isAnnivToday: boolean;
    };

type Dated = Pick<Milestone, 'epochDay'>;

export const milestoneTiming = ({ epochDay }: Dated, day: EpochDay): MilestoneTiming => {
  if (epochDay > day) return { type: 'countdown', days: epochDay - day };
  if (epochDay === day) return { type: 'today', days: 0 };
  const inDays = nextAnniversaryEpochDay(epochDay, day) - day;
  return {
    type: 'anniversary',
    years: countWholeYears(epochDay, day),
    inDays,
    isAnnivToday: inDays === 0,
  };
};

/**
 * The first milestone that is today, or was on this day in an earlier year. A muted time holds back
 * its anniversaries, never the day itself.
 */
export const findMilestoneToCelebrate = <Candidate extends Dated & Pick<Milestone, 'celebrate'>>(
  milestones: readonly Candidate[],
  day: EpochDay,
  mayResurface: (day: EpochDay) => boolean,
): { readonly milestone: Candidate; readonly timing: MilestoneTiming } | undefined =>
  milestones
    .filter(({ celebrate }) => celebrate)
    .map((milestone) => ({ milestone, timing: milestoneTiming(milestone, day) }))
    .find(
      ({ milestone, timing }) =>
        timing.type === 'today' ||
        (timing.type === 'anniversary' && timing.isAnnivToday && mayResurface(milestone.epochDay)),
    );
