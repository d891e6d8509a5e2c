/** The mood and the scales day by day: what is read of them, which one is drawn, and how. */
import { bucketByGrain } from '#lib/charts/chartSeries.ts';
import { liveReading } from '#lib/kit/frame/reading/liveReading.ts';
import {
  listChartMetrics,
  pickActiveMetric,
  type ChartMetric,
} from '#lib/stats/readings/chartMetrics.ts';
import { averageScales, roundScaleValue } from '#lib/stats/scaleFigures.ts';
import type { DayValue } from '#lib/data/insight/stats.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

/** The days of each metric that has any. */
export type MetricDays = ReadonlyMap<string, readonly DayValue[]>;

/** For a component's setup. */
export const liveDayAverages = (span: () => DayRange) =>
  liveReading(
    () => ({ span: span(), keys: listChartMetrics().map(({ key }) => key) }),
    async ({ stats }, { span: { start, end }, keys }): Promise<MetricDays> => {
      const days = await Promise.all(keys.map((key) => stats.dayAverages(key, start, end)));
      return new Map(
        keys.map((key, index) => [key, days[index]] as const).filter(([, rows]) => rows.length > 0),
      );
    },
  );

/** The one that the app follows, if these days know it. */
export const pickShownMetric = (metrics: readonly ChartMetric[], days: MetricDays): ChartMetric => {
  const withData = metrics.filter(({ key }) => days.has(key));
  const active = pickActiveMetric(metrics);
  return withData.find(({ key }) => key === active.key) ?? withData.at(0) ?? active;
};

export const averageMetrics = (metrics: readonly ChartMetric[], days: MetricDays) =>
  averageScales(
    metrics.map((metric) => ({ key: metric.key, range: metric })),
    (key) => days.get(key) ?? [],
  );

export const chartDays = (days: readonly DayValue[] = [], { start, end }: DayRange) =>
  bucketByGrain(
    days.map(({ day, value }) => ({ x: day, y: value })),
    end - start + 1,
  );

/** The corners of a line in a box of 100 by 36, as an SVG polyline has them. */
export const sparkline = (
  points: readonly { readonly y: number }[],
  { key, min, max }: Pick<ChartMetric, 'key' | 'min' | 'max'>,
): string =>
  points.length < 2
    ? ''
    : points
        .map(({ y }, index) => {
          const share = (roundScaleValue(key, y) - min) / Math.max(max - min, 1);
          return [(index / (points.length - 1)) * 100, 35 - share * 34]
            .map((coordinate) => coordinate.toFixed(1))
            .join(',');
        })
        .join(' ');
