/**
 * When something that goes by itself has been there long enough. The date can be wrong for a moment, so one
 * look at the clock decides nothing: one on an earlier day must have found the same. What is dated later
 * than now counts from when that was first seen.
 */
import type { EpochDay } from './epochDay.ts';

/** What was seen of a thing by the last look; to be kept for the next one. */
export interface Seen {
  readonly since?: number;
  readonly oldOn?: EpochDay;
}

export interface Clock {
  readonly now: number;
  readonly today: EpochDay;
}

/** Since when it is there. */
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
