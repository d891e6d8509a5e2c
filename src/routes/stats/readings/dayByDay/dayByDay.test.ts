/*
 * Checks the two plain-data renderings of the daily figures: the corners of the small line, and
 * the sentences that tell each day in words.
 */
import { expect, test } from 'vitest';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { sparkline } from './dayAverages.ts';
import { describeDays } from './dayValues.ts';

const MOOD = { key: 'mood', name: 'Mood', min: 1, max: 5 };
const CALM = { key: 'calm', name: 'Calm', min: 0, max: 100 };

test('the small line runs from the bottom of the scale to its top', () => {
  const line = (...values: number[]) =>
    sparkline(
      values.map((y) => ({ y })),
      CALM,
    );
  // Three points lie 50 apart across. The value 50 is half of the scale, so its height is 35 - 0.5
  // * 34 = 18.
  expect(line(0, 50, 100)).toBe('0.0,35.0 50.0,18.0 100.0,1.0');
  expect([line(50), line()]).toEqual(['', '']);
});

test('each day is told with how many entries it has, how far they went, and the other scale', () => {
  const monday = epochDayFromIsoDate('2026-03-02')!;
  const moods = [
    { day: monday, value: 3, count: 3 },
    { day: monday + 1, value: 4, count: 1 },
  ];
  // Out of order on purpose of the check: the result must be sorted by day, not by input.
  const others = [
    { day: monday + 2, value: 70, count: 1 },
    { day: monday, value: 40, count: 1 },
  ];
  const spread = { day: monday, low: 1, high: 5, first: 1, last: 3, count: 3 };
  const days = describeDays({ metric: MOOD, days: moods }, { metric: CALM, days: others }, [
    spread,
  ]);
  // Wednesday has no mood, so only Calm is told. Tuesday has one entry and no spread, so its value
  // stands without notes.
  expect(days).toEqual([
    'Wed 4 Mar: Calm: 70',
    'Tue 3 Mar: 4.0',
    'Mon 2 Mar: 3.0, avg of 3 · from 1.0 to 5.0 · Calm: 40',
  ]);
});
