/** How the feelings about a body region went over a range of days. */
import { bucketByGrain, type ChartGrain, type ChartPoint } from '#lib/charts/chartSeries.ts';
import { annotationsOnLine } from '#lib/charts/grainPoints.ts';
import { readSpanFromQuery } from '#lib/stats/span/spans.ts';
import type { ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { RegionSide } from '#lib/data/insight/entryValues.ts';
import type { Journal } from '#lib/data/journal.ts';

/**
 * Both days belong to the range, so one that starts and ends on the same day is one day long.
 */
export interface DayRange {
  readonly from: EpochDay;
  readonly to: EpochDay;
}

/** The range that an address names, or else the last days up to today. */
export const readRange = (parameters: Pick<URLSearchParams, 'get'>, today: EpochDay): DayRange => {
  // An address without a usable pair of dates gets its fallback in here, so callers always receive
  // a complete range.
  const { start, end } = readSpanFromQuery(parameters, today);
  return { from: start, to: end };
};

/**
 * This order is also the order of the trends in the result, and readers may take them apart by
 * position.
 */
const SIDES: readonly RegionSide[] = ['dysphoria', 'euphoria'];

export interface RegionTrend {
  readonly side: RegionSide;
  readonly grain: ChartGrain;
  readonly points: readonly ChartPoint[];
  readonly annotations: readonly ChartAnnotation[];
}

export interface RegionTrends {
  readonly region: string;
  readonly range: DayRange;
  readonly trends: readonly RegionTrend[];
}

interface Question {
  readonly region: string;
  readonly range: DayRange;
  /**
   * Handed to the statistics as it is, undefined included; the annotations are not narrowed by it.
   */
  readonly mode: string | undefined;
  readonly today: EpochDay;
}

/**
 * Reads the annotations once and the values once for each side, all at the same time, then groups
 * each side into points and keeps the annotations that fit on that side's line. If one of the
 * reads fails, the whole call fails.
 */
export const readRegionTrends = async (
  { stats, chartAnnotations }: Pick<Journal, 'stats' | 'chartAnnotations'>,
  { region, range, mode, today }: Question,
): Promise<RegionTrends> => {
  const { from, to } = range;
  // Promise.all answers in the order of its list, whichever read ends first: the annotations come
  // first, then the sides as in SIDES. The lookup by index below depends on that.
  const [annotations, ...sides] = await Promise.all([
    chartAnnotations.getAnnotations(from, to, today),
    ...SIDES.map((side) => stats.bodyRegionTrend(region, side, from, to, mode)),
  ]);
  const trends = sides.map((days, index): RegionTrend => {
    const values = days.map(({ day, value }) => ({ x: day, y: value }));
    // The length counts both ends, so days 0 to 1 make 2. It is the length asked for that goes in
    // here, not the span of the days that have values.
    const { grain, points } = bucketByGrain(values, to - from + 1);
    return {
      side: SIDES[index],
      grain,
      points,
      annotations: annotationsOnLine(annotations, points, grain),
    };
  });
  return { region, range, trends };
};
