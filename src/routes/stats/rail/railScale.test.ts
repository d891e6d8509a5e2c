/*
 * Checks the pixel sums of the rail with small numbers: days to places and back, smallest widths,
 * room around marks and year labels.
 */
import { expect, test } from 'vitest';
import {
  createRailScale,
  markReaches,
  pickYearLabels,
  railBandBox,
  spanWindowBox,
} from './railScale.ts';

test('recent days are wide enough to be chosen one by one, distant ones by the week or month', () => {
  const scale = createRailScale({ railStart: 0, today: 3650, width: 350 });
  expect([3650, 3630, 2000].map(scale.grainAt)).toEqual([1, 7, 30]);
  expect(scale.dayAt(scale.xOf(3600))).toBe(3600);
  // Without a width no place can be worked out, so today is the answer.
  expect(createRailScale({ railStart: 0, today: 9, width: 0 }).dayAt(50)).toBe(9);
});

test('what is narrow stays in sight, and inside the rail', () => {
  // Widened to 3 and centred, it would start at 98 and stick out, so it moves back to 97.
  expect(railBandBox(99, 100, 100)).toMatchObject({ left: 97, width: 3 });
  expect(railBandBox(50, 51, 100)).toMatchObject({ left: 49, width: 3 });
  expect(spanWindowBox(50, 50, 100)).toEqual({ start: 43, end: 57 });
  expect(spanWindowBox(100, 100, 100)).toEqual({ start: 86, end: 100 });
  expect(spanWindowBox(20, 40, 100)).toEqual({ start: 20, end: 40 });
});

test('marks reach as far as their neighbours leave room', () => {
  expect(markReaches([50])).toEqual([12]);
  // Neighbours 20 apart leave (20 - 12) / 2 = 4 to either side; 200 is far off and gets the full
  // 12.
  expect(markReaches([50, 70, 200])).toEqual([4, 4, 12]);
  expect(markReaches([50, 55])).toEqual([0, 0]);
});

test('years are labelled from the newest back while there is room', () => {
  const ticks = [10, 40, 80, 130].map((epochDay) => ({ epochDay, year: 2000 + epochDay }));
  // Days serve as pixels here. 10 lies 30 from 40, less than the 36 a label needs.
  const labelled = pickYearLabels(ticks, (day) => day);
  expect(labelled.map(({ epochDay }) => epochDay)).toEqual([130, 80, 40]);
});
