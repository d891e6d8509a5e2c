/** The person's own earlier takes as a small line that ends with the new one, or why there is none. */
import { joinStretches } from '#lib/audio/drawing/pitchLines.ts';
import { buildMetricSeries, type MeasuredTake, type SeriesRun } from '#lib/audio/metrics/series.ts';
import type { OwnSeriesKey } from '#lib/audio/metrics/metrics.ts';

export const SPARKLINE_HEIGHT = 30;
const WIDTH = 100;

export type NothingEarlier = 'first' | 'passage' | 'setup' | 'unread';

export interface Sparkline {
  readonly lines: readonly string[];
  /** The new take, in per cent of both sides; undefined where it lacks the figure. */
  readonly mark: { readonly left: number; readonly top: number } | undefined;
  /** How many takes the line goes through. */
  readonly count: number;
}

/** The last of the takes is the new one. */
export const drawSparkline = (
  takes: readonly MeasuredTake[],
  key: OwnSeriesKey,
): Sparkline | NothingEarlier => {
  const { runs, breaks, scale, secondScaleShared } = buildMetricSeries(takes, key);
  const run = runs.at(-1);
  if (!run || !scale) return takes.length > 1 ? 'unread' : 'first';
  const count = run.points.filter(({ y }) => y !== null).length;
  if (count < 2) {
    if (run.points.length > 1) return 'unread';
    if (breaks.length === 0) return 'first';
    return breaks.at(-1) === 'passage' ? 'passage' : 'setup';
  }

  const xs = placeAcross(run);
  const heightOf = (value: number) =>
    scale.max === scale.min
      ? SPARKLINE_HEIGHT / 2
      : (1 - (value - scale.min) / (scale.max - scale.min)) * SPARKLINE_HEIGHT;
  const lineOf = (values: readonly (number | null)[]) =>
    joinStretches(
      values.map((value, index) => (value === null ? null : { x: xs[index], y: heightOf(value) })),
    );
  const newest = run.points.at(-1)!.y;
  return {
    lines: [
      ...lineOf(run.points.map(({ y }) => y)),
      ...(secondScaleShared ? lineOf(run.second) : []),
    ],
    mark:
      newest === null
        ? undefined
        : { left: xs.at(-1)!, top: (heightOf(newest) / SPARKLINE_HEIGHT) * 100 },
    count,
  };
};

/** By their days, or evenly where all are of one day. */
const placeAcross = ({ points }: SeriesRun) => {
  const [first, last] = [points[0].x, points.at(-1)!.x];
  return points.map(({ x }, index) =>
    last === first ? (index / (points.length - 1)) * WIDTH : ((x - first) / (last - first)) * WIDTH,
  );
};
