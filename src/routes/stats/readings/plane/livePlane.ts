/** Reads the entries that hold two of the scales that the person follows. */
import { liveReading } from '#lib/kit/frame/reading/liveReading.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { choosePlanePair, NO_PAIR, normalizeReadings, type PlanePair } from './planePairs.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

/** For a component's setup. */
export const livePlane = (span: () => DayRange, chosen: () => PlanePair = () => NO_PAIR) =>
  liveReading(
    () => ({
      span: span(),
      active: displayVocabulary.activeDimensions.map(({ key }) => key),
      chosen: chosen(),
    }),
    async ({ stats }, { span: { start, end }, active, chosen }) => {
      // The queries can't run side by side: the pair is chosen from what the first one returns.
      // With no pair, the second is skipped and the readings are empty.
      const pairs = await stats.constellationPairs(start, end);
      const pair = choosePlanePair(pairs, active, chosen);
      const readings = pair ? await stats.constellationReadings(pair.x, pair.y, start, end) : [];
      return { pairs, pair, readings };
    },
  );

/**
 * Taken from what the reader returns, so a change to that object reaches planePoints through the
 * type check.
 */
type Plane = NonNullable<ReturnType<typeof livePlane>['answer']>['value'];

/**
 * The ranges are looked up at call time, with x running across and y running up, in the same order
 * as the readings were fetched.
 */
export const planePoints = ({ pair, readings }: Plane) =>
  pair
    ? normalizeReadings(
        readings,
        displayVocabulary.rangeOf(pair.x),
        displayVocabulary.rangeOf(pair.y),
      )
    : [];
