/*
 * Checks the month model against literal values: the shape of the grid, what a day shows and says,
 * the marks for plans, and the key of eras. The cases share March 2026 with the 20th as today.
 * Readings are written as plain lists of values by day, and averages, counts and spread are all
 * derived from the same lists, so they agree with each other.
 */
import { expect, test } from 'vitest';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import type { BrandRole } from '#lib/theme/brandRoles.ts';
import {
  buildCalendarMonth,
  erasOfMonth,
  type ColouredEra,
  type MonthReadings,
} from './calendarMonth.ts';

/**
 * Months count from 1 here, but from 0 in `settings`: March is 3 in one and 2 in the other.
 */
const march = (day: number) => epochDayOfYmd(2026, 3, day)!;
const settings = {
  year: 2026,
  month: 2,
  metric: 'mood',
  range: { min: 1, max: 5 },
  today: march(20),
};

/** Days of March 2026 with the readings of their entries, in the order in which they were made. */
const readingsOf = (days: Record<number, number[]>, comingUp: number[] = []): MonthReadings => {
  const rows = Object.entries(days).map(([day, values]) => ({
    day: march(Number(day)),
    values,
    count: values.length,
  }));
  // A day needs at least one value, because `reduce` has no starting value and throws on an empty
  // list. Days without entries are left out instead.
  return {
    averages: rows.map(({ day, values, count }) => ({
      day,
      value: values.reduce((sum, value) => sum + value) / count,
    })),
    counts: rows,
    spread: rows.map(({ day, values, count }) => ({
      day,
      low: Math.min(...values),
      high: Math.max(...values),
      first: values[0],
      last: values.at(-1)!,
      count,
    })),
    comingUp: comingUp.map((day) => ({ epochDay: march(day) })),
  };
};

test('months begin under their weekday and have all their days', () => {
  const shape = (year: number, month: number) => {
    const { lead, days } = buildCalendarMonth({ ...settings, year, month });
    return [lead, days.length, days.at(-1)!.diagonal];
  };
  // March 2026 begins on a Sunday, the last column, so the lead is 6. The 31st sits at place 6 +
  // 30 = 36, which is row 5 and column 1: diagonal 6.
  expect(shape(2026, 2)).toEqual([6, 31, 6]);
  expect(shape(2026, 5)).toEqual([0, 30, 5]);
  expect(shape(2024, 1)).toEqual([3, 29, 7]);
});

test('a day shows its average, its first and last mood, and how often something was written', () => {
  const { days } = buildCalendarMonth(
    settings,
    readingsOf({ 1: [4], 2: [2, 4], 3: [2, 4, 2], 4: [2, 3], 5: [3, 3, 3, 3, 3] }),
  );
  // The 3rd has different values but begins and ends with 2, so it isn't split. The 5th has five
  // entries and still only three dots.
  expect(days.slice(0, 6).map(({ step, pip, shape }) => [step, pip, shape])).toEqual([
    [4, 0, { kind: 'one' }],
    [3, 2, { kind: 'split', first: 2, last: 4 }],
    [3, 3, { kind: 'one' }],
    [3, 2, { kind: 'split', first: 2, last: 3 }],
    [3, 3, { kind: 'one' }],
    [0, 0, null],
  ]);
  expect(days[1].label).toBe('2 March, 2 entries, from 2.0 to 4.0');
  expect(days[5].label).toBe('6 March, no entries');
});

test('a scale fills four levels, and its lowest value is one of them', () => {
  const { days } = buildCalendarMonth(
    { ...settings, metric: 'femininity', range: { min: 0, max: 100 } },
    readingsOf({ 1: [0], 2: [26], 3: [100], 4: [3, 7] }),
  );
  // An average of 0 is a reading and takes level 1, since step 0 is kept for days without one. The
  // 4th averages 5, which is level 1 too.
  expect(days.slice(0, 4).map(({ step }) => step)).toEqual([1, 2, 4, 1]);
  expect(days[3].label).toBe('4 March, 2 entries, from 3 to 7');
});

test('only days still to come are marked for what is coming up', () => {
  const { days } = buildCalendarMonth(settings, readingsOf({}, [20, 21]));
  // Plans for the 20th, which is today, leave no mark: the day has to be later than today.
  expect(days.filter(({ hasMark }) => hasMark).map(({ label }) => label)).toEqual([
    '21 March, something coming up',
  ]);
  expect(days.filter(({ isPastOrToday }) => isPastOrToday)).toHaveLength(20);
});

test('the key names each era once, in the order in which the month meets them', () => {
  const era = (
    name: string,
    from: number | null,
    to: number | null,
    mark: string,
  ): ColouredEra => ({
    era: {
      id: name + mark,
      name,
      startEpochDay: from && march(from),
      endEpochDay: to && march(to),
    },
    role: { mark } as BrandRole,
  });
  // The red era stands first in the list but begins on the 21st. The month meets the green one of
  // the same name on the 10th, so green is kept.
  const eras = [
    era('Later', 21, null, 'red'),
    era('Before', null, 5, 'blue'),
    era('Later', 10, 12, 'green'),
  ];
  expect(erasOfMonth(buildCalendarMonth(settings), eras)).toEqual([
    { name: 'Before', colour: 'blue' },
    { name: 'Later', colour: 'green' },
  ]);
});
