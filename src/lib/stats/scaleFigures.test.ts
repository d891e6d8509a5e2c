import { expect, test } from 'vitest';
import { formatScaleRange, formatScaleValue, splitFirstLast } from './scaleFigures.ts';

test('a mood is written with one decimal, a scale without', () => {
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

test('a day is split when its first and last reading stand on different steps', () => {
  const split = (first: number, last: number, count = 2) =>
    splitFirstLast({ first, last, count }, Math.round);
  expect(split(2, 4)).toEqual({ kind: 'split', first: 2, last: 4 });
  expect(split(2, 2.4)).toEqual({ kind: 'one' });
  expect(split(2, 4, 1)).toEqual({ kind: 'one' });
  expect(splitFirstLast(undefined, Math.round)).toBeNull();
});
