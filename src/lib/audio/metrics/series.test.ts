import { expect, test } from 'vitest';
import {
  buildMetricSeries,
  compareBenchmarks,
  readMetricFigure,
  type SeriesRun,
} from './series.ts';
import type { VoiceBenchmark } from '#lib/data/voice/benchmarks.ts';

const PHONE = 'Phone | Mic | ec=off ns=off agc=off';
const PROCESSED = 'Phone | Mic | ec=on ns=off agc=off';
const OTHER_PHONE = 'Other | Mic | ec=off ns=off agc=off';

let day = 20_000;
const benchmark = (more: Partial<VoiceBenchmark> = {}): VoiceBenchmark => ({
  id: String(day),
  epochDay: (day += 1),
  timestamp: 0,
  passageKey: 'builtin-en',
  captureChain: PHONE,
  passageFileName: 'passage.webm',
  vowelFileName: null,
  f0MedianHz: 200,
  f0P10Hz: 180,
  f0P90Hz: 230,
  semitoneSd: 2,
  wordsPerMinute: 150,
  f1Hz: 700,
  f2Hz: 1200,
  snrDb: 30,
  resonanceScale: null,
  note: null,
  pitchTrack: null,
  ...more,
});
const lengths = (runs: readonly SeriesRun[]) => runs.map(({ points }) => points.length);

test('a series begins anew with another passage, phone or processing', () => {
  const custom = { passageKey: 'custom-00000000' };
  const { runs, breaks, scale } = buildMetricSeries(
    [
      benchmark(),
      benchmark({ f1Hz: null }),
      benchmark({ f1Hz: 800 }),
      benchmark(custom),
      benchmark({ ...custom, captureChain: OTHER_PHONE }),
      benchmark({ ...custom, captureChain: null }),
    ],
    'resonance',
  );
  expect(lengths(runs)).toEqual([3, 1, 1, 1]);
  expect(runs.map(({ start }) => start)).toEqual([0, 3, 4, 5]);
  expect(runs[0].points.map(({ y }) => y)).toEqual([700, null, 800]);
  expect(breaks).toEqual(['passage', 'device', 'unrecorded']);
  expect(scale).toEqual({ min: 680, max: 820 });
});

test('scales cover the whole history, and need two values', () => {
  const takes = [benchmark(), benchmark({ f1Hz: null, f2Hz: null, f0P90Hz: 280 })];
  expect(buildMetricSeries(takes, 'spread').scale).toEqual({ min: 1.8, max: 2.2 });
  const span = buildMetricSeries(takes, 'span');
  expect([span.scale, span.secondScale]).toEqual(Array(2).fill({ min: 160, max: 300 }));
  expect(buildMetricSeries(takes, 'resonance')).toMatchObject({ readings: 1, scale: null });
});

test('a reading too fast to be whole is left out, by the length of its words', () => {
  const rates = ['builtin-pl', 'builtin-en', 'custom-1'].map(
    (passageKey) =>
      buildMetricSeries([benchmark({ passageKey, wordsPerMinute: 230 })], 'rate').readings,
  );
  expect(rates).toEqual([0, 1, 1]);
});

test('differences are told only where they mean something', () => {
  const earlier = benchmark();
  const later = { f0MedianHz: 220, f1Hz: 720, f2Hz: 1150 };
  expect(compareBenchmarks(earlier, benchmark(later))).toEqual({
    f0DeltaHz: 20,
    f0DeltaSemitones: expect.closeTo(1.65, 2),
    f1DeltaHz: 20,
    f2DeltaHz: -50,
    sameChain: true,
  });
  expect(
    compareBenchmarks(earlier, benchmark({ ...later, captureChain: PROCESSED })),
  ).toMatchObject({ f0DeltaHz: 20, f1DeltaHz: null, f2DeltaHz: null, sameChain: false });
  expect(compareBenchmarks(earlier, benchmark({ passageKey: 'builtin-pl' }))).toBeNull();
});

test('the newest figure is shown on its scale', () => {
  expect(readMetricFigure([], 'pitch')).toBeNull();
  expect(readMetricFigure([benchmark()], 'pitch')).toEqual({ low: 70, high: 330, value: 200 });
  expect(readMetricFigure([benchmark()], 'room')).toBeNull();
  const takes = [benchmark(), benchmark({ snrDb: 40 }), benchmark({ snrDb: null })];
  expect(readMetricFigure(takes, 'room')).toEqual({ low: 28, high: 42, value: 40 });
});
