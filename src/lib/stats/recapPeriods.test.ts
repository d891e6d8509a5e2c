/*
 * Checks which finished period lies before a given day, and which of the three cadences is offered
 * on it. Days are written as ISO dates and turned into epoch days by `day`; `told` turns the
 * resulting bounds back, so that a failure shows readable dates.
 */
import { expect, test } from 'vitest';
import { epochDayFromIsoDate, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import { getRecapPeriod, pickLatestRecapPeriod, type RecapPeriod } from './recapPeriods.ts';

const day = (text: string) => epochDayFromIsoDate(text)!;
const told = ({ start, end, ...period }: RecapPeriod) => ({
  ...period,
  days: `${isoDateOfEpochDay(start)} to ${isoDateOfEpochDay(end)}`,
});

test.each([
  ['month', '2026-01-15', '2025-12-01 to 2025-12-31', 2025, 11],
  ['year', '2026-07-01', '2025-01-01 to 2025-12-31', 2025, null],
  // A Monday, the Sunday before it, and a week that takes its year from its Sunday.
  ['week', '2026-03-16', '2026-03-09 to 2026-03-15', 2026, null],
  ['week', '2026-03-15', '2026-03-02 to 2026-03-08', 2026, null],
  ['week', '2026-01-07', '2025-12-29 to 2026-01-04', 2026, null],
] as const)('the last %s, seen from %s, is %s', (cadence, today, days, year, month) => {
  expect(told(getRecapPeriod(cadence, day(today)))).toEqual({ cadence, days, year, month });
});

// These are the edges of the recency limits: 31 January is 31 days after the year's end, and 14
// February 14 days after the month's. One day later the next cadence takes over.
test.each([
  ['2026-01-31', 'year', '2025-01-01'],
  ['2026-02-01', 'month', '2026-01-01'],
  ['2026-02-14', 'month', '2026-01-01'],
  ['2026-02-15', 'week', '2026-02-02'],
])('on %s the last %s is the one to look back on', (today, cadence, start) => {
  expect(pickLatestRecapPeriod(day(today))).toMatchObject({ cadence, start: day(start) });
});
