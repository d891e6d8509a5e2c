/*
 * Checks the numbers behind the pitch drawings: how an axis is fitted and labelled, how a density
 * is built and read, and how a trace breaks at gaps. Expected values are worked out by hand on
 * small inputs, mostly on one axis from 70 to 330 Hz.
 */
import { expect, test } from 'vitest';
import {
  fitPitchAxis,
  formatSignedSemitones,
  makeHzTicks,
  makeRoomyHzTicks,
  makeSemitoneTicks,
  placeOnPitchAxis,
  readComfortBand,
  spreadTickPositions,
} from './pitchAxis.ts';
import { estimatePitchDensity, readDensityAt } from './pitchDensity.ts';
import { drawTrace, heightOfPitch } from './pitchLines.ts';

/**
 * The functions tested here go by pitch and order; none reads the times.
 */
const frames = (...heard: (number | null)[]) =>
  heard.map((hz, index) => ({ atSeconds: index / 100, hz }));
const AXIS = { lowHz: 70, highHz: 330 };

test('an axis leaves room around a voice, and never shows less than most voices need', () => {
  expect(fitPitchAxis([], { lowHz: 150, highHz: 200 })).toEqual(AXIS);
  // Three semitones are added at either end: 400 becomes 475.7, while 100 becomes 84.1, which is
  // still inside the least axis, so 70 stays.
  const wide = fitPitchAxis([100, null, 400]);
  expect([wide.lowHz, wide.highHz]).toEqual([70, expect.closeTo(475.7, 1)]);
  expect(fitPitchAxis([60]).lowHz).toBeCloseTo(50.5, 1);
  // An octave is an octave, wherever it begins.
  const octaves = { lowHz: 100, highHz: 400 };
  expect([50, 100, 200, 400, 900].map((hz) => placeOnPitchAxis(hz, octaves))).toEqual([
    0, 0, 0.5, 1, 1,
  ]);
});

// The order of the two ends doesn't matter, but equal ends make no band. NaN fails each comparison
// and so ends as null.
test.each([
  [220, 160, { lowHz: 160, highHz: 220 }],
  [60, 500, { lowHz: 60, highHz: 500 }],
  [180, 180, null],
  [55, 200, null],
  [120, 520, null],
  [null, 200, null],
  [Number.NaN, 200, null],
])('a comfort band from %s to %s', (a, b, band) => {
  expect(readComfortBand(a, b)).toEqual(band);
});

test('labels stand beside what they name, but not over each other', () => {
  expect(makeHzTicks({ lowHz: 58.9, highHz: 392.4 })).toEqual([100, 150, 200, 250, 300, 350]);
  expect(makeHzTicks({ lowHz: 150, highHz: 150 })).toEqual([150]);
  expect(makeSemitoneTicks(220)[6]).toBeCloseTo(261.6, 1);
  // Math.round takes halves upwards, so -2.5 becomes -2 and 2.5 becomes 3.
  expect([-2.5, -0.4, 0.4, 2.5].map(formatSignedSemitones)).toEqual(['-2', '0', '0', '+3']);
  expect(spreadTickPositions([60, 55, 20], 9, 100)).toEqual([62, 53, 20]);
  // The first pass pushes the lowest labels below 0; the second sets the last to 0 and stacks the
  // others upwards, 9 apart.
  expect(spreadTickPositions([4, 2, 0], 9, 100)).toEqual([18, 9, 0]);

  expect(makeRoomyHzTicks(AXIS)).toEqual([100, 150, 200, 250, 300]);
  // A single high sound, and the axis stays wide: the labels still tell how high the voice is.
  const wide = fitPitchAxis([500]);
  // Keeps 250, as it is 3.16 semitones to 300 and 2.96 are needed. Drops 350, 450 and 550, whose
  // next steps are narrower.
  const ticks = makeRoomyHzTicks(wide);
  const heights = ticks.map((hz) => heightOfPitch(hz, wide));
  spreadTickPositions(heights, 9, 100).forEach((place, index) => {
    expect(Math.abs(place - heights[index])).toBeLessThan(1);
  });
});

test('a density is highest where the voice mostly was', () => {
  const density = estimatePitchDensity(frames(null, 200, 200, 201, 120), AXIS)!;
  const highest = density.find(({ weight }) => weight === 1)!;
  expect(density).toHaveLength(96);
  // Bins are 0.28 semitones apart, about 3.3 Hz here, so the peak can't be expected at 200
  // exactly.
  expect(Math.abs(highest.hz - 200)).toBeLessThan(4);
  expect(estimatePitchDensity(frames(null, null), AXIS)).toBeNull();
  const bins = [
    { hz: 100, weight: 0.2 },
    { hz: 400, weight: 0.6 },
  ];
  // 200 is one of the two octaves from 100 to 400, hence halfway between the weights; outside the
  // bins the nearest end counts.
  const read = [50, 200, 800].map((hz) => readDensityAt(bins, hz));
  expect(read).toEqual([0.2, expect.closeTo(0.4), 0.6]);
});

test('a line is drawn only where a voice went on', () => {
  expect(drawTrace(frames(200), AXIS)).toEqual([]);
  // The lone 200 is dropped, yet it keeps its place in time: the line starts at frame 2 of 0 to 3,
  // so at 200 of 300.
  expect(drawTrace(frames(200, null, 70, 330), AXIS)).toEqual(['200.0,100.0 300.0,0.0']);
});
