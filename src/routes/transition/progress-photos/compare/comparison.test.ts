/*
 * Checks how two photos are chosen for comparison and how the divider between them moves. The
 * functions take plain values and return new ones, so a test feeds each result into the next call.
 * Nothing is shared between the tests but the fixed list of photos.
 */
import { expect, test } from 'vitest';
import {
  chosenPhotos,
  comparisonPair,
  dividerFromKey,
  dividerFromPointer,
  haveDifferentShapes,
  toggleCompared,
} from './comparison.ts';

/**
 * All are of one day, so their place in this list decides which counts as earlier.
 */
const photos = ['first', 'second', 'third'].map((id) => ({
  id,
  epochDay: 7,
  pose: 'front',
  fileName: `${id}.jpg`,
}));

test('the earlier photo comes first, and one that has gone makes no pair', () => {
  expect(comparisonPair(['third', 'first'], photos)).toEqual({
    earlier: photos[0],
    later: photos[2],
  });
  expect(comparisonPair(['third', 'gone'], photos)).toBeUndefined();
  expect(chosenPhotos(['third', 'gone'], photos)).toEqual([photos[2]]);
});

test('a third photo has no place until another is taken out', () => {
  // No photo has the id 'gone', yet it takes one of the two places: toggling never looks at the
  // photos.
  const both = toggleCompared(toggleCompared([], 'second'), 'gone');
  expect(toggleCompared(both, 'first')).toEqual(['second', 'gone']);
  expect(toggleCompared(toggleCompared(both, 'gone'), 'first')).toEqual(['second', 'first']);
});

test('the divider stays inside the frame', () => {
  const frame = { left: 100, width: 200 };
  expect([50, 150, 400].map((x) => dividerFromPointer(x, frame))).toEqual([0, 0.25, 1]);
  expect(dividerFromPointer(150, { left: 100, width: 0 })).toBe(0);
  const press = (keys: string[]) =>
    keys.reduce<number>((share, key) => dividerFromKey(key, share)!, 0.5);
  // Home gives 0, the step down is held there, and the step right makes 0.05.
  expect(press(['Home', 'ArrowDown', 'ArrowRight'])).toBe(0.05);
  expect(press(['End', 'ArrowUp', 'ArrowLeft'])).toBe(0.95);
  expect(dividerFromKey('Tab', 0.5)).toBeUndefined();
});

// The difference is taken as a share of the larger shape: 0.0074 / 0.75 is just under 0.01, and
// 0.008 / 0.75 just over.
test.each([
  [3 / 4, 4 / 3, true],
  [0.75, 0.7426, false],
  [0.75, 0.742, true],
  [0.75, undefined, false],
])('shapes of %f and %f differ: %s', (a, b, differ) => {
  expect(haveDifferentShapes(a, b)).toBe(differ);
});
