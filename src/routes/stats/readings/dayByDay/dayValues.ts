/** Each day of a chart in words, for those who can't see it. */
import { namePoint } from '#lib/charts/grainPoints.ts';
import { formatScaleRange, formatScaleValue } from '#lib/stats/scaleFigures.ts';
import { texts } from './texts.ts';
import type { DaySpread, DayValue } from '#lib/data/insight/stats.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { ChartMetric } from '#lib/stats/readings/chartMetrics.ts';

interface ChartedMetric {
  readonly metric: ChartMetric;
  readonly days: readonly DayValue[];
}

/**
 * If two rows share a day, the later one wins.
 */
const byDay = <Row extends { readonly day: EpochDay }>(rows: readonly Row[]) =>
  new Map(rows.map((row) => [row.day, row]));

/** The latest first. */
export const describeDays = (
  first: ChartedMetric,
  second: ChartedMetric | undefined,
  spreads: readonly DaySpread[],
): string[] => {
  const [values, others, ranges] = [byDay(first.days), byDay(second?.days ?? []), byDay(spreads)];
  // A day counts if either metric has a value on it; a spread alone adds no line. The Set drops
  // days that both metrics share.
  const days = [...new Set([...values.keys(), ...others.keys()])].sort((a, b) => b - a);

  return days.map((day) => {
    // Either one may be undefined, but not both, since the day came from one of these two maps.
    const [own, other] = [values.get(day), others.get(day)];
    // Parts that don't apply come out falsy and are filtered below. An average is mentioned only
    // from two entries on.
    const notes = [
      own && own.count > 1 && texts.averageOf(own.count),
      own && formatScaleRange(first.metric.key, ranges.get(day)),
      second &&
        other &&
        `${second.metric.name}: ${formatScaleValue(second.metric.key, other.value)}`,
    ];
    const value = own && formatScaleValue(first.metric.key, own.value);
    // Filtering again before the comma keeps a day without an own value from starting with ", ".
    const told = [value, notes.filter(Boolean).join(' · ')].filter(Boolean).join(', ');
    return `${namePoint(day, 'day')}: ${told}`;
  });
};
