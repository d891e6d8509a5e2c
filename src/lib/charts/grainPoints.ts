/** Points that stand for a day, a week or a month: what they are called, and what lies between them. */
import { clipChartAnnotations, type ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import { dateOfEpochDay, type DayRange, type EpochDay } from '#lib/data/rules/epochDay.ts';
import {
  formatDayAndMonth,
  formatDayRange,
  formatEpochDay,
  formatMonthYearLong,
} from '#lib/kit/format/days.ts';
import type { ChartGrain, ChartPoint } from './chartSeries.ts';

const lastDayOf = (day: EpochDay, grain: ChartGrain): EpochDay => {
  if (grain === 'day') return day;
  if (grain === 'week') return day + 6;
  const date = dateOfEpochDay(day);
  return day + new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate() - 1;
};

export const namePoint = (day: EpochDay, grain: ChartGrain): string => {
  if (grain === 'day') {
    return formatEpochDay(day, { weekday: 'short', day: 'numeric', month: 'short' });
  }
  if (grain === 'week') return [day, lastDayOf(day, grain)].map(formatDayAndMonth).join(' - ');
  const date = dateOfEpochDay(day);
  return formatMonthYearLong(date.getFullYear(), date.getMonth());
};

/**
 * The dates below the two ends of a line. A line begins with its first value, which may come long after
 * the first day of `span`: the rise of a week must not look like the rise of a year.
 */
export const nameLineEnds = (
  points: readonly Pick<ChartPoint, 'x'>[],
  grain: ChartGrain,
  span: DayRange,
): { readonly from?: string; readonly to?: string } => {
  if (points.length === 0) return {};
  const first = Math.max(span.start, points[0].x);
  const last = Math.min(span.end, lastDayOf(points.at(-1)!.x, grain));
  const { from, to } = formatDayRange(first, last);
  return first === last ? { from } : { from, to };
};

/** What lies beyond the line has no place on it. */
export const annotationsOnLine = (
  annotations: readonly ChartAnnotation[],
  points: readonly Pick<ChartPoint, 'x'>[],
  grain: ChartGrain,
): ChartAnnotation[] =>
  points.length > 0
    ? clipChartAnnotations(annotations, points[0].x, lastDayOf(points.at(-1)!.x, grain))
    : [];
