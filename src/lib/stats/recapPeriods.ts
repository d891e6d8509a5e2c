/** The finished weeks, months and years that a person looks back on. */
import {
  dateOfEpochDay,
  previousMonthRange,
  previousWeekRange,
  previousYearRange,
  type DayRange,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

export const RECAP_CADENCES = ['year', 'month', 'week'] as const;
export type RecapCadence = (typeof RECAP_CADENCES)[number];

export interface RecapPeriod extends DayRange {
  readonly cadence: RecapCadence;
  /** For a week, that of its Sunday. */
  readonly year: number;
  /** From 0, for a month only. */
  readonly month: number | null;
}

/** How many days after its end a period is still the one to offer. */
const RECAP_RECENCY_DAYS: Readonly<Record<RecapCadence, number>> = { year: 31, month: 14, week: 7 };

/** With fewer, a figure would say nothing. */
export const RECAP_MIN_ENTRIES = 5;

/** Which colours of the flag the parts of a review wear. */
export const RECAP_ROLE_SLOTS = { charts: 0, figures: 1, milestones: 2 } as const;

const previousRange = {
  year: previousYearRange,
  month: previousMonthRange,
  week: previousWeekRange,
};

export const getRecapPeriod = (cadence: RecapCadence, day: EpochDay): RecapPeriod => {
  const { start, end } = previousRange[cadence](day);
  const last = dateOfEpochDay(end);
  return {
    cadence,
    start,
    end,
    year: last.getFullYear(),
    month: cadence === 'month' ? last.getMonth() : null,
  };
};

/** Last week always ended lately enough. */
export const pickLatestRecapPeriod = (today: EpochDay): RecapPeriod => {
  const periods = RECAP_CADENCES.map((cadence) => getRecapPeriod(cadence, today));
  return periods.find(({ cadence, end }) => today - end <= RECAP_RECENCY_DAYS[cadence])!;
};
