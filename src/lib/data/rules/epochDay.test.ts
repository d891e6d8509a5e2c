/*
 * Checks day arithmetic where it slips most easily: at clock changes, 29 February, month ends and
 * the limits of the accepted range. Each test starts in Warsaw time, because several conversions
 * read the local clock; the first test then sets its own zones. Expected days come mostly from ISO
 * text through `day`, which counts in UTC and so gives the same number in any zone.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  countWholeYears,
  dateOfEpochDay,
  diffYearsMonthsDays,
  durationParts,
  epochDayFromIsoDate,
  epochDayOfDate,
  epochDayOfTimestamp,
  epochDayOfYmd,
  isoDateOfEpochDay,
  isValidEpochDay,
  monthsBefore,
  nextAnniversaryEpochDay,
  parseEpochDayParam,
  previousMonthRange,
  previousWeekRange,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  weekdayOfEpochDay,
} from './epochDay.ts';

const { TZ } = process.env;
beforeEach(() => {
  process.env.TZ = 'Europe/Warsaw';
});
afterEach(() => {
  process.env.TZ = TZ;
});

/**
 * Write only real dates here: a date such as 30 February isn't refused but rolls over into March.
 */
const day = (text: string) => epochDayFromIsoDate(text)!;

test.each(['Europe/Warsaw', 'America/Los_Angeles', 'Pacific/Auckland'])(
  'in %s a day is the same calendar date all day long, across clock changes',
  (zone) => {
    process.env.TZ = zone;
    // The days on which clocks change in the US, in Europe and in New Zealand; each zone runs
    // through them all.
    for (const date of ['2024-03-10', '2024-03-31', '2024-04-07', '2024-10-27', '2024-11-03']) {
      const start = startOfDayTimestamp(day(date));
      // The last millisecond is found from the next midnight, as these days may last 23 or 25
      // hours.
      const end = startOfDayTimestamp(day(date) + 1) - 1;
      expect([start, end].map(epochDayOfTimestamp)).toEqual([day(date), day(date)]);
      expect(isoDateOfEpochDay(epochDayOfDate(dateOfEpochDay(day(date))))).toBe(date);
    }
  },
);

test('a local time is that time on its day', () => {
  // Warsaw skips an hour that night, so adding 21.5 hours to midnight would show 22:30.
  const evening = new Date(timestampOfDayAndTime(day('2024-03-31'), '21:30'));
  expect([evening.getDate(), evening.getHours(), evening.getMinutes()]).toEqual([31, 21, 30]);
});

test('only real dates and sensible days are taken', () => {
  expect([epochDayOfYmd(2023, 2, 29), epochDayOfYmd(1970, 1, 2)]).toEqual([undefined, 1]);
  // With today as 0, the horizon of 36525 is the last day taken.
  expect(['12a', '-1', '36526', '36525', null].map((text) => parseEpochDayParam(text, 0))).toEqual([
    undefined,
    undefined,
    undefined,
    36525,
    undefined,
  ]);
  expect(isValidEpochDay(1.5)).toBe(false);
});

test('weeks begin on Monday', () => {
  // Day 0 was a Thursday, hence 3; day -1 shows that the remainder stays positive.
  expect([0, -1, 4].map(weekdayOfEpochDay)).toEqual([3, 2, 0]);
  const monday = day('2024-06-10');
  expect(previousWeekRange(monday)).toEqual({ start: monday - 7, end: monday - 1 });
  // Sunday still belongs to the week that began on that Monday.
  expect(previousWeekRange(monday + 6)).toEqual({ start: monday - 7, end: monday - 1 });
});

test('months and years are counted as people do', () => {
  expect(previousMonthRange(day('2025-01-15'))).toEqual({
    start: day('2024-12-01'),
    end: day('2024-12-31'),
    year: 2024,
    month: 11,
  });
  expect(monthsBefore(day('2024-03-31'), 1)).toBe(day('2024-02-29'));
  // The later day is passed first, as order mustn't matter. One month from 31 January is cut to 29
  // February, and one day remains.
  const passed = diffYearsMonthsDays(day('2024-03-01'), day('2024-01-31'));
  expect(passed).toEqual({ years: 0, months: 1, days: 1 });
  expect(durationParts(passed)).toEqual([{ n: 1, unit: 'months' }]);
  expect(durationParts({ years: 0, months: 0, days: 0 })).toEqual([{ n: 0, unit: 'days' }]);
  expect(nextAnniversaryEpochDay(day('2024-02-29'), day('2025-01-01'))).toBe(day('2025-02-28'));
  // One day short of the 24th anniversary.
  expect(countWholeYears(day('2000-05-10'), day('2024-05-09'))).toBe(23);
});
