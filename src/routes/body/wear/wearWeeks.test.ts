/*
 * Checks the chart's geometry as plain numbers, without drawing: the scale grows in steps of four
 * hours, and a bar's place follows from its date, not from its index in the list.
 */
import { expect, test } from 'vitest';
import { BASELINE, BOX, layoutWeeks } from './wearWeeks.ts';

const MONDAY = 20_003;

test.each([
  [3, [0, 2, 4]],
  [13, [0, 8, 16]],
  [16, [0, 8, 16]],
])('a week of %d hours is read on the scale %j', (hours, scale) => {
  const { gridlines } = layoutWeeks([{ weekStart: MONDAY, hours }], MONDAY, MONDAY);
  expect(gridlines.map((line) => line.hours)).toEqual(scale);
});

test('each week stands in its own place, also after weeks without any', () => {
  const weeks = [
    { weekStart: MONDAY + 7, hours: 8 },
    { weekStart: MONDAY + 21, hours: 4 },
  ];
  const { bars } = layoutWeeks(weeks, MONDAY, MONDAY + 21);
  const slot = (BOX.width - BOX.left - BOX.right) / 4;
  expect(bars.map(({ x, width }) => x + width / 2)).toEqual([
    BOX.left + 1.5 * slot,
    BOX.left + 3.5 * slot,
  ]);
  // Eight hours are the top of this scale and fill the plot; four fill half.
  expect(bars.map(({ y, height }) => [y, height])).toEqual([
    [BOX.top, BASELINE - BOX.top],
    [BOX.top + (BASELINE - BOX.top) / 2, (BASELINE - BOX.top) / 2],
  ]);
});
