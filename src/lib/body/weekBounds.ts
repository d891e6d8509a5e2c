import type { EpochDay } from '#lib/data/rules/epochDay.ts';

/** The week that a day strip shows: it ends on today's weekday, not on a Sunday. */
export const weekBounds = (today: EpochDay, weeksBack: number) => {
  const last = today - 7 * weeksBack;
  return { first: last - 6, last };
};
