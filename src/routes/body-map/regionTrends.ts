/** How the feelings about a body region went over a range of days. */
import { dayOnChart } from '#lib/charts/annotationTexts.ts';
import { bucketByGrain, type ChartGrain, type ChartPoint } from '#lib/charts/chartSeries.ts';
import { clipChartAnnotations, type ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import { dateOfEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatEpochDay, formatMonthYearLong } from '#lib/kit/format/days.ts';
import { readSpanFromQuery } from '#lib/stats/span/spans.ts';
import type { RegionSide } from '#lib/data/insight/entryValues.ts';
import type { Journal } from '#lib/data/journal.ts';

export interface DayRange {
  readonly from: EpochDay;
  readonly to: EpochDay;
}

/** The range that an address names, or else the last days up to today. */
export const readRange = (parameters: Pick<URLSearchParams, 'get'>, today: EpochDay): DayRange => {
  const { start, end } = readSpanFromQuery(parameters, today);
  return { from: start, to: end };
};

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
  readonly mode: string | undefined;
  readonly today: EpochDay;
}

export const readRegionTrends = async (
  { stats, chartAnnotations }: Pick<Journal, 'stats' | 'chartAnnotations'>,
  { region, range, mode, today }: Question,
): Promise<RegionTrends> => {
  const { from, to } = range;
  const [annotations, ...sides] = await Promise.all([
    chartAnnotations.getAnnotations(from, to, today),
    ...SIDES.map((side) => stats.bodyRegionTrend(region, side, from, to, mode)),
  ]);
  const trends = sides.map((days, index): RegionTrend => {
    const values = days.map(({ day, value }) => ({ x: day, y: value }));
    const { grain, points } = bucketByGrain(values, to - from + 1);
    // What lies beyond the line has no place on it.
    const shown =
      points.length > 0 ? [points[0].x, lastDayOf(points.at(-1)!.x, grain)] : [to, from];
    return {
      side: SIDES[index],
      grain,
      points,
      annotations: clipChartAnnotations(annotations, shown[0], shown[1]),
    };
  });
  return { region, range, trends };
};

const lastDayOf = (day: EpochDay, grain: ChartGrain): EpochDay => {
  if (grain === 'day') return day;
  if (grain === 'week') return day + 6;
  const date = dateOfEpochDay(day);
  return day + new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate() - 1;
};

/** Names the days that a point stands for. */
export const namePoint = (day: EpochDay, grain: ChartGrain): string => {
  if (grain === 'day') {
    return formatEpochDay(day, { weekday: 'short', day: 'numeric', month: 'short' });
  }
  if (grain === 'week') return [day, lastDayOf(day, grain)].map(dayOnChart).join(' - ');
  const date = dateOfEpochDay(day);
  return formatMonthYearLong(date.getFullYear(), date.getMonth());
};
