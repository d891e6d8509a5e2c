/*
 * Checks `buildYearGrid` on a leap year, with values on 29 February, on the last day and on the
 * day after it, which must not appear.
 */
import { expect, test } from 'vitest';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { levelInRange, MOOD_RANGE } from '#lib/data/rules/scaleLevels.ts';
import { buildYearGrid } from './yearGrid.ts';

test('each month has its own days, and the worst of them still differs from none', () => {
  const leapDay = epochDayOfYmd(2028, 2, 29)!;
  const newYearsEve = epochDayOfYmd(2028, 12, 31)!;
  const values = [
    { day: leapDay, value: 1 },
    { day: newYearsEve, value: 5 },
    { day: newYearsEve + 1, value: 5 },
  ];
  const months = buildYearGrid(2028, values, (value) => levelInRange(value, MOOD_RANGE));
  expect(months.map(({ length }) => length)).toEqual([
    31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31,
  ]);
  // Mood 1 lands on step 1, which leaves 0 to days without a value; mood 5 reaches step 4.
  expect(months.flat().filter(({ step }) => step > 0)).toEqual([
    { epochDay: leapDay, value: 1, step: 1 },
    { epochDay: newYearsEve, value: 5, step: 4 },
  ]);
});
