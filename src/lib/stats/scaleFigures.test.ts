/*
 * Checks the rounding, writing and averaging of moods and scale values on plain numbers, without a
 * journal. The cases sit mostly on edges: halves, negative zero, a single reading and empty lists.
 */
import { expect, test } from 'vitest';
import {
  averageScales,
  countMoodSteps,
  formatScaleRange,
  formatScaleValue,
  formatSigned,
  splitFirstLast,
} from './scaleFigures.ts';

test('a mood is written with one decimal, a scale without', () => {
  // −0.04 rounds to a negative zero, which must be written without its minus; 2.25 and 2.5 are
  // halves and go up.
  const written = [
    ['mood', -0.04],
    ['mood', 3],
    ['mood', 2.25],
    ['femininity', 2.5],
  ] as const;
  expect(written.map(([key, value]) => formatScaleValue(key, value))).toEqual([
    '0.0',
    '3.0',
    '2.3',
    '3',
  ]);
});

test('a range is named only where there is one', () => {
  expect(formatScaleRange('femininity', { low: 3, high: 7 })).toBe('from 3 to 7');
  expect(formatScaleRange('mood', { low: 2, high: 2 })).toBeNull();
  expect(formatScaleRange('mood', undefined)).toBeNull();
});

// Steps are compared after rounding, so 2 and 2.4 are one step. With a count of 1 the day stays
// whole even if first and last differ.
test('a day is split when its first and last reading stand on different steps', () => {
  const split = (first: number, last: number, count = 2) =>
    splitFirstLast({ first, last, count }, Math.round);
  expect(split(2, 4)).toEqual({ kind: 'split', first: 2, last: 4 });
  expect(split(2, 2.4)).toEqual({ kind: 'one' });
  expect(split(2, 4, 1)).toEqual({ kind: 'one' });
  expect(splitFirstLast(undefined, Math.round)).toBeNull();
});

// The sign is taken from the difference before rounding, which is why −0.04 keeps its minus in
// front of "0.0".
test('a difference always has a sign, and a true minus', () => {
  const signed = (difference: number) =>
    formatSigned(difference, (size) => formatScaleValue('mood', size));
  expect([0, 1.26, -0.04].map(signed)).toEqual(['+0.0', '+1.3', '\u22120.0']);
});

test('a scale is averaged over its days, and one without days stays empty', () => {
  const range = { min: 0, max: 10 };
  const days: Record<string, number[]> = { femininity: [2, 4, 9], masculinity: [] };
  const scales = Object.keys(days).map((key) => ({ key, range }));
  expect(averageScales(scales, (key) => days[key].map((value) => ({ value })))).toEqual([
    { key: 'femininity', value: 5, share: 0.5, days: 3 },
    { key: 'masculinity', value: null, share: 0, days: 0 },
  ]);
});

// Values beyond the five steps count at the nearest end: 0.6 at step 1 and 5.4 at step 5. The half
// 2.5 goes up to 3.
test('days are counted at the nearest mood', () => {
  const counts = (...values: number[]) =>
    countMoodSteps(values.map((value) => ({ value }))).map(({ count }) => count);
  expect(counts(0.6, 2.5, 5.4)).toEqual([1, 0, 1, 0, 1]);
  expect(counts()).toEqual([0, 0, 0, 0, 0]);
});
