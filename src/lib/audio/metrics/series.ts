/**
 * The history of each figure. It begins anew wherever another passage, device or microphone makes the
 * figures on both sides incomparable.
 */
import { padScale } from '#lib/charts/chartSeries.ts';
import { compareCaptureChains } from '#lib/kit/media/record/captureChain.ts';
import { isRateKept } from '../analysis/passage.ts';
import { fitPitchAxis, semitonesBetween } from '../drawing/pitchAxis.ts';
import type { AreaPoint } from '#lib/charts/areaChart.ts';
import type { VoiceBenchmark } from '#lib/data/voice/benchmarks.ts';
import type { MetricKey, OwnSeriesKey } from './metrics.ts';

/** What a history reads of a benchmark, and so all that one needs that isn't saved yet. */
export type MeasuredTake = Pick<
  VoiceBenchmark,
  | 'epochDay'
  | 'passageKey'
  | 'captureChain'
  | 'f0P10Hz'
  | 'f0P90Hz'
  | 'semitoneSd'
  | 'wordsPerMinute'
  | 'f1Hz'
  | 'f2Hz'
  | 'snrDb'
  | 'resonanceScale'
>;

export type SeriesBreakKind = 'passage' | 'unrecorded' | 'processing' | 'device';

/** Undefined when the later one continues the series. */
export const findSeriesBreak = (
  earlier: Pick<MeasuredTake, 'passageKey' | 'captureChain'>,
  later: Pick<MeasuredTake, 'passageKey' | 'captureChain'>,
): SeriesBreakKind | undefined =>
  earlier.passageKey === later.passageKey
    ? compareCaptureChains(earlier.captureChain, later.captureChain)
    : 'passage';

interface MetricReader {
  readonly value: (take: MeasuredTake) => number | null;
  readonly second?: (take: MeasuredTake) => number | null;
  /** Both values are measured on one scale. */
  readonly sharesScale?: boolean;
  /** The least room above and below the values, in their unit. */
  readonly minimumPad: number;
}

const READERS: Readonly<Record<OwnSeriesKey, MetricReader>> = {
  span: {
    value: ({ f0P90Hz }) => f0P90Hz,
    second: ({ f0P10Hz }) => f0P10Hz,
    sharesScale: true,
    minimumPad: 5,
  },
  spread: { value: ({ semitoneSd }) => semitoneSd, minimumPad: 0.2 },
  rate: {
    value: ({ wordsPerMinute, passageKey }) =>
      wordsPerMinute !== null && isRateKept(wordsPerMinute, passageKey) ? wordsPerMinute : null,
    minimumPad: 2,
  },
  resonance: { value: ({ f1Hz }) => f1Hz, second: ({ f2Hz }) => f2Hz, minimumPad: 20 },
  room: { value: ({ snrDb }) => snrDb, minimumPad: 1 },
  scale: { value: ({ resonanceScale }) => resonanceScale, minimumPad: 0.05 },
};

export interface SeriesRun {
  /** Where it begins among all benchmarks. */
  readonly start: number;
  /** One for each benchmark, also where it has no value. */
  readonly points: AreaPoint[];
  /** Of the metrics with two values. */
  readonly second: (number | null)[];
}

interface Scale {
  readonly min: number;
  readonly max: number;
}

export interface MetricSeries {
  readonly runs: readonly SeriesRun[];
  /** Why each run but the first begins. */
  readonly breaks: readonly SeriesBreakKind[];
  /** Over the whole history; null with fewer than two values. */
  readonly scale: Scale | null;
  /** Null for a metric with one value. */
  readonly secondScale: Scale | null;
  readonly secondScaleShared: boolean;
  readonly readings: number;
}

const known = (values: readonly (number | null)[]) => values.filter((value) => value !== null);

/** The takes begin with the oldest. */
export const buildMetricSeries = (
  takes: readonly MeasuredTake[],
  key: OwnSeriesKey,
): MetricSeries => {
  const { value, second, sharesScale = false, minimumPad } = READERS[key];
  const values = known(takes.map(value));
  const readings = values.length;
  if (readings < 2) {
    const [scale, secondScale, secondScaleShared] = [null, null, false];
    return { runs: [], breaks: [], scale, secondScale, secondScaleShared, readings };
  }
  const seconds = second ? known(takes.map(second)) : [];
  const scale = padScale(sharesScale ? [...values, ...seconds] : values, minimumPad);
  return {
    ...splitSeriesRuns(takes, value, second),
    scale,
    secondScale: sharesScale ? scale : padScale(seconds, minimumPad),
    secondScaleShared: sharesScale,
    readings,
  };
};

const splitSeriesRuns = (
  takes: readonly MeasuredTake[],
  value: MetricReader['value'],
  second: MetricReader['second'],
) => {
  const runs: SeriesRun[] = [];
  const breaks: SeriesBreakKind[] = [];
  takes.forEach((take, index) => {
    const found = index > 0 ? findSeriesBreak(takes[index - 1], take) : undefined;
    if (found) breaks.push(found);
    if (found || index === 0) runs.push({ start: index, points: [], second: [] });
    const run = runs.at(-1)!;
    run.points.push({ x: take.epochDay, y: value(take) });
    if (second) run.second.push(second(take));
  });
  return { runs, breaks };
};

/** Where the newest value lies, between the ends of its scale. */
export interface MetricFigure {
  readonly low: number;
  readonly high: number;
  readonly value: number;
}

/** Null until there is enough to show. */
export const readMetricFigure = (
  benchmarks: readonly VoiceBenchmark[],
  key: MetricKey,
): MetricFigure | null => {
  const newest = benchmarks.at(-1);
  if (!newest) return null;
  if (key === 'pitch') {
    const { lowHz, highHz } = fitPitchAxis([newest.f0MedianHz]);
    return { low: lowHz, high: highHz, value: newest.f0MedianHz };
  }
  const { scale } = buildMetricSeries(benchmarks, key);
  const latest = known(benchmarks.map(READERS[key].value)).at(-1);
  return scale && latest !== undefined ? { low: scale.min, high: scale.max, value: latest } : null;
};

export interface BenchmarkDelta {
  readonly f0DeltaHz: number;
  readonly f0DeltaSemitones: number;
  readonly f1DeltaHz: number | null;
  readonly f2DeltaHz: number | null;
  /** Recorded in the same way, without which resonances don't compare. */
  readonly sameChain: boolean;
}

/** Null for readings of different passages. */
export const compareBenchmarks = (
  earlier: VoiceBenchmark,
  later: VoiceBenchmark,
): BenchmarkDelta | null => {
  const found = findSeriesBreak(earlier, later);
  if (found === 'passage') return null;
  const sameChain = found === undefined;
  const difference = (from: number | null, to: number | null) =>
    sameChain && from !== null && to !== null ? to - from : null;
  return {
    f0DeltaHz: later.f0MedianHz - earlier.f0MedianHz,
    f0DeltaSemitones: semitonesBetween(earlier.f0MedianHz, later.f0MedianHz),
    f1DeltaHz: difference(earlier.f1Hz, later.f1Hz),
    f2DeltaHz: difference(earlier.f2Hz, later.f2Hz),
    sameChain,
  };
};
