/*
 * Pins down how a milestone is placed against a given day, and which one of a list gets
 * celebrated. Dates are written as ISO text and turned into day numbers by small helpers, so that
 * each case reads as a pair of dates. The table covers the days before, on and after a milestone,
 * leap days among them; the last test covers the choice.
 */
import { expect, test } from 'vitest';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { findMilestoneToCelebrate, milestoneTiming } from './milestoneTiming.ts';

/**
 * The `!` takes the missing result out of the type, so only well-formed dates belong here.
 */
const day = (text: string) => epochDayFromIsoDate(text)!;
const milestone = (date: string, celebrate = true) => ({ epochDay: day(date), celebrate });

const anniversary = (years: number, inDays: number) => ({
  type: 'anniversary',
  years,
  inDays,
  isAnnivToday: inDays === 0,
});

// From 10 March to the next 1 December is 266 days, with no whole year behind it yet. A milestone
// of 29 February comes round on the 28th in a common year: one day ahead on the 27th, a full year
// on the 28th. In 2028 it is back on the 29th.
test.each([
  ['2026-03-15', '2026-03-10', { type: 'countdown', days: 5 }],
  ['2026-03-10', '2026-03-10', { type: 'today', days: 0 }],
  ['2025-12-01', '2026-03-10', anniversary(0, 266)],
  ['2023-03-10', '2026-03-10', anniversary(3, 0)],
  ['2024-02-29', '2025-02-27', anniversary(0, 1)],
  ['2024-02-29', '2025-02-28', anniversary(1, 0)],
  ['2024-02-29', '2028-02-29', anniversary(4, 0)],
])('a milestone of %s, seen on %s', (date, today, expected) => {
  expect(milestoneTiming(milestone(date), day(today))).toEqual(expected);
});

test('a muted time holds back anniversaries, and never the day itself', () => {
  const today = day('2026-03-10');
  const quiet = milestone('2022-03-10', false);
  const past = milestone('2024-03-10');
  const now = milestone('2026-03-10');
  const ahead = milestone('2026-03-11');
  const find = (mayResurface: boolean, ...milestones: (typeof now)[]) =>
    findMilestoneToCelebrate(milestones, today, () => mayResurface)?.milestone;
  // The first match in the list wins, so `past` comes before `now` although `now` is today itself.
  // `quiet` has its anniversary too but isn't to be celebrated. `toBe` also shows that the very
  // same object comes back.
  expect(find(true, quiet, past, now, ahead)).toBe(past);
  expect(find(false, quiet, past, now, ahead)).toBe(now);
  // A milestone still ahead is a countdown, and that is no reason to celebrate, even one day
  // before.
  expect(find(true, quiet, ahead)).toBeUndefined();
});
