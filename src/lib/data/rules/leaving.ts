/**
 * Tells when something that the app deletes by itself is old enough. The device's date can be wrong for a
 * moment, so one look at the clock decides nothing: an earlier look, on another day, must have found the
 * same. A date in the future counts from the day on which it was first seen.
 */
import type { EpochDay } from './epochDay.ts';

/** What the last look found, to be kept for the next one. */
export interface Seen {
  readonly since?: number;
  readonly oldOn?: EpochDay;
}

export interface Clock {
  readonly now: number;
  readonly today: EpochDay;
}

/** The date from which the age counts. */
export const thereSince = (at: number, seen: Seen | undefined, now: number) =>
  at <= now ? at : Math.min(seen?.since ?? now, now);

export const lookAtAge = (
  at: number,
  before: Seen | undefined,
  { now, today }: Clock,
  stays: number,
) => {
  const since = thereSince(at, before, now);
  const oldOn = since <= now - stays ? Math.min(before?.oldOn ?? today, today) : undefined;
  const seen: Seen = { ...(since < at && { since }), ...(oldOn !== undefined && { oldOn }) };
  return { isOver: oldOn !== undefined && oldOn < today, seen };
};
