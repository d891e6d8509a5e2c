/** When the phone next asks how the day was. */
import { epochDayOfDate, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { reminderFireDate } from '#lib/data/rules/reminderRules.ts';

interface CheckIn {
  /** "HH:MM" */
  readonly time: string;
  readonly pausedThroughEpochDay: EpochDay | null;
  /** A day with an entry needs no question. */
  readonly latestEntryEpochDay: EpochDay | null;
}

export const nextCheckInAfter = (
  { time, pausedThroughEpochDay, latestEntryEpochDay }: CheckIn,
  now: Date,
): Date => {
  let day = Math.max(epochDayOfDate(now), (pausedThroughEpochDay ?? -Infinity) + 1);
  while (reminderFireDate(day, time) <= now || day === latestEntryEpochDay) day += 1;
  return reminderFireDate(day, time);
};

/** A pause that is over counts as none, although it stays stored. */
export const pauseInForce = (pausedThrough: EpochDay | null, today: EpochDay): EpochDay | null =>
  pausedThrough !== null && pausedThrough >= today ? pausedThrough : null;
