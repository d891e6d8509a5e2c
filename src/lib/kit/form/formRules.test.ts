import { expect, test } from 'vitest';
import { segmentScrollTarget } from './choice/segmentScroll.ts';
import { sliderPercent, sliderRuler, snapToStop } from './scale/sliderRuler.ts';

test.each([
  [0, 10, 1, 11, 5],
  [1, 7, 1, 7, 0],
  [0, 20, 1, 21, 5],
  [0, 100, 5, 21, 5],
  [0, 25, 5, 6, 5],
  [0, 30, 5, 7, 0],
  [0, 22, 1, 0, 0],
  [0, 200, 1, 0, 0],
  [5, 5, 1, 0, 0],
])('a scale of %i to %i moves by %i, over %i stops', (min, max, step, count, majorEvery) => {
  const ruler = sliderRuler(min, max);
  expect([ruler.step, ruler.stops.length, ruler.majorEvery]).toEqual([step, count, majorEvery]);
});

test('values come to rest on a stop inside the scale', () => {
  expect([13, 12, 24, 99, -4].map((value) => snapToStop(value, 0, 25))).toEqual([
    15, 10, 25, 25, 0,
  ]);
  expect(sliderPercent(4, 0, 10)).toBe('40%');
  expect(sliderPercent(null, 1, 5)).toBe('50%');
  expect(sliderPercent(5, 5, 5)).toBe('0%');
});

test.each([
  ['stays where it is clear of the edges', { start: 100, end: 160 }, 50, 50],
  ['comes in from the right with room to spare', { start: 280, end: 340 }, 0, 166],
  ['comes in from the left', { start: 100, end: 160 }, 200, 74],
  ['goes to the very end for the last one', { start: 540, end: 600 }, 0, 400],
  ['is centred when it fits between the edges only so', { start: 200, end: 355 }, 0, 177.5],
  ['shows its beginning when it is wider than the row', { start: 150, end: 420 }, 0, 150],
])('a chosen segment %s', (_, segment, scroll, target) => {
  expect(segmentScrollTarget(segment, { scroll, visible: 200, content: 600 })).toBe(target);
});
