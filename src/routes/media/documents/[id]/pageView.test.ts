/*
 * Checks with tables of cases how an address becomes a page number and a sheet becomes a drawing
 * size.
 */
import { expect, test } from 'vitest';
import { longSideFor, pageNumberFrom } from './pageView.ts';

test.each([
  ['3', 3],
  ['99', 5],
  [null, 1],
  ['0', 1],
  ['-3', 1],
  ['2.5', 1],
  ['abc', 1],
  ['Infinity', 1],
])('the address asks for page %s of 5 and gets %d', (asked, page) => {
  expect(pageNumberFrom(asked, 5)).toBe(page);
});

// 360 × 3 is 1080, rounded up to 17 steps of 64, or 1088. A ratio of 0 counts as 1.
test.each([
  [360, 800, 3, 1088],
  [390, 844, 2, 832],
  [300, 1000, 1, 448],
  [300, 1000, 0, 448],
  [1024, 768, 2, 2048],
  [0, 800, 2, 0],
])('a sheet %d wide in a window %d high at %d× is drawn at %d', (width, height, ratio, side) => {
  const view = { width, windowHeight: height, pixelRatio: ratio };
  expect(longSideFor({ ...view, enlarged: false })).toBe(side);
  expect(longSideFor({ ...view, enlarged: true })).toBe(width && 2048);
});
