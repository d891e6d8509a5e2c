/** The days of a tryout, and how it felt along them. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { FeltSense } from '#lib/data/transition/feltSense.ts';
import type { Tryout } from '#lib/data/transition/tryouts.ts';

const WORST = 1;
const BEST = 5;
/** Of a mood in the middle. */
export const NEUTRAL_LEVEL = 0.5;

export interface FeltMark extends Pick<FeltSense, 'id' | 'epochDay' | 'mood'> {
  /** From 0 at the start to 1 at the end. */
  readonly position: number;
  /** From 0 for the worst mood to 1 for the best. */
  readonly level: number;
  /** Felt before the tryout began, or after its end. */
  readonly beyondSpan: boolean;
}

export interface TryoutSpan {
  readonly running: boolean;
  readonly fromEpochDay: EpochDay;
  readonly toEpochDay: EpochDay;
  readonly dayCount: number;
  /** Oldest first. */
  readonly marks: readonly FeltMark[];
  readonly latest: FeltMark | undefined;
}

export const readTryoutSpan = (
  { startEpochDay: start, endEpochDay }: Pick<Tryout, 'startEpochDay' | 'endEpochDay'>,
  ratings: readonly FeltSense[],
  today: EpochDay,
): TryoutSpan => {
  const end = Math.max(start, endEpochDay ?? today);
  const placeOf = (day: EpochDay) => {
    if (start === end) return day < start ? 0 : 1;
    return (Math.min(Math.max(day, start), end) - start) / (end - start);
  };
  const marks = ratings
    .toSorted((a, b) => a.epochDay - b.epochDay)
    .map(({ id, epochDay, mood }) => ({
      id,
      epochDay,
      mood,
      position: placeOf(epochDay),
      level: (mood - WORST) / (BEST - WORST),
      beyondSpan: epochDay < start || epochDay > end,
    }));
  return {
    running: endEpochDay === null,
    fromEpochDay: start,
    toEpochDay: end,
    dayCount: end - start + 1,
    marks,
    latest: marks.at(-1),
  };
};
