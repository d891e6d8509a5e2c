/*
 * Checks the geometry and the small reckonings behind the charts, without drawing any: paths and
 * dots, the steps between two series, scale labels, pointer places and bar lengths. Most
 * expectations are exact numbers or path strings, so a change in rounding or in the order of path
 * commands shows up here.
 */
import { expect, test } from 'vitest';
import { buildScaleLabels, placeReadout, scrubIndexAt } from './areaChart.ts';
import { computeBarShares } from './barShares.ts';
import { lerpSeries, resampleSeries } from './seriesMorph.svelte.ts';
import { bridgeGaps, buildSeriesShape, type Values } from './seriesShape.ts';

/**
 * One unit of value is 5 px high here, and y grows downwards: 0 lies at 50 and 10 at 0.
 */
const BOX = { width: 100, height: 50, min: 0, max: 10 };
const shape = (values: Values, smooth = false) => buildSeriesShape(values, BOX, smooth);

test('gaps are bridged, but nothing is made up before the first value or after the last', () => {
  expect(bridgeGaps([null, 1, null, null, 4, null])).toEqual([null, 1, 2, 3, 4, null]);
  expect(bridgeGaps([null, null])).toEqual([null, null]);
});

test('places are evenly spaced, and what lies beyond the scale is drawn at its edge', () => {
  const { line, fill, dots, last } = shape([-5, 10, 20, null]);
  expect(line).toBe('M0 50L33.333 0L66.667 0');
  expect(fill).toBe(`${line}V50H0Z`);
  expect(dots[3]).toBeNull();
  expect(last).toEqual({ x: 66.667, y: 0 });
  expect(shape([5]).last).toEqual({ x: 50, y: 25 });
  expect(shape([])).toEqual({ line: '', fill: '', dots: [], last: null });
  // A scale without height would divide by 0, so its values lie on the floor.
  expect(buildSeriesShape([7, 7], { ...BOX, max: 0 }, false).line).toBe('M0 50L100 50');
  // A gap splits the line into runs, each with its own M; a run of one dot has no L.
  expect(shape([0, null, 10]).line).toBe('M0 50M100 0');
});

test('the curve passes through every value and shows none beyond its neighbours', () => {
  const values = [2, 9, 9, 1, 4, 4.2, 10];
  const { line, dots } = shape(values, true);
  const pieces = line.split('C').slice(1);
  expect(pieces).toHaveLength(values.length - 1);
  pieces.forEach((piece, index) => {
    const [, y1, , y2, x, y] = piece.split(' ').map(Number);
    const ends = [dots[index]!.y, dots[index + 1]!.y];
    expect({ x, y }).toEqual(dots[index + 1]);
    // A Bézier curve stays within the hull of its control points, so it is enough that both bends
    // lie between the two ends.
    expect(Math.min(y1, y2)).toBeGreaterThanOrEqual(Math.min(...ends));
    expect(Math.max(y1, y2)).toBeLessThanOrEqual(Math.max(...ends));
  });
});

test('a series keeps its course when it gets another number of values', () => {
  // The known values lie at places 1 and 3; three even steps between them read 1, 2 and 3.
  expect(resampleSeries([null, 0, null, 4], 3)).toEqual([0, 2, 4]);
  expect(resampleSeries([1, 5], 1)).toEqual([5]);
  expect(resampleSeries([3], 3)).toEqual([3, 3, 3]);
  expect(resampleSeries([null], 3)).toEqual([]);
  // A null at either end can't be blended: the target is taken at once, also when it is null.
  expect(lerpSeries([0, null, 4], [10, 1, null], 0.5)).toEqual([5, 1, null]);
  expect(lerpSeries([], [10], 0.5)).toEqual([10]);
});

test('the scale does not say the same twice', () => {
  const whole = (value: number) => String(Math.round(value));
  expect(buildScaleLabels(0, 100, whole)).toEqual({ max: '100', mid: '50', min: '0' });
  // The middle, 0.5, is rounded to 1 and would repeat the upper label.
  expect(buildScaleLabels(0, 1, whole)).toEqual({ max: '1', mid: undefined, min: '0' });
});

test('a pointer reads the nearest place, and the readout stays out of its way', () => {
  const at = (x: number) => scrubIndexAt(x, 100, 5);
  // Places are 25 px apart, so the border between the first two is at 12.5; beyond the box the
  // nearest end is read.
  expect([-20, 12, 13, 99, 300].map(at)).toEqual([0, 0, 1, 4, 4]);
  expect(scrubIndexAt(80, 100, 1)).toBe(0);
  expect(placeReadout({ x: 60, y: 10 }, BOX)).toEqual({ left: true, below: true });
  expect(placeReadout({ x: 50, y: 25 }, BOX)).toEqual({ left: false, below: false });
});

// By leader, 5 of 100 is raised to the least visible 8, while 0 stays 0; equal largest amounts all
// lead, unless they are 0. By track nothing is raised or capped.
test.each([
  ['leader', [100, 5, 0, 100], [100, 8, 0, 100], [true, false, false, true]],
  ['leader', [0, 0], [0, 0], [false, false]],
  ['track', [0.25, 1.5], [25, 150], [false, false]],
] as const)('bars by %s: %j', (measure, amounts, shares, leaders) => {
  const rows = amounts.map((amount, index) => ({ key: `${index}`, name: '', value: '', amount }));
  const bars = computeBarShares(rows, measure);
  expect(bars.map(({ share }) => share)).toEqual(shares);
  expect(bars.map(({ isLeader }) => isLeader)).toEqual(leaders);
});
