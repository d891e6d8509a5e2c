/*
 * Checks how a date range is read from an address and how the feelings about a region become
 * points on a line. The second part writes two entries and two milestones into a test journal and
 * reads them back over ranges just below and above the lengths at which the grain changes. Every
 * case ends on the same fixed day, so the results don't depend on the clock.
 */
import { expect, test } from 'vitest';
import { namePoint } from '#lib/charts/grainPoints.ts';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { openTestJournal } from '#lib/data/schema/openTestJournal.ts';
import { makeJournalRegistry } from '#lib/data/journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { readRange, readRegionTrends } from './regionTrends.ts';

const day = (date: string) => epochDayFromIsoDate(date)!;
const TODAY = day('2026-03-30');
const lastDays = { from: day('2026-03-01'), to: TODAY };

// Only a full pair of real dates in the right order counts; anything else gives the 30 days from 1
// to 30 March. The 1970 row guards day 0, which a plain truth test would take for a missing date.
test.each([
  ['from=2025-01-01&to=2025-02-01', { from: day('2025-01-01'), to: day('2025-02-01') }],
  ['from=2025-01-01&to=2025-01-01', { from: day('2025-01-01'), to: day('2025-01-01') }],
  ['from=1970-01-01&to=1970-01-02', { from: 0, to: 1 }],
  ['from=2025-02-01&to=2025-01-01', lastDays],
  ['from=2025-02-01', lastDays],
  ['from=soon&to=2025-02-31', lastDays],
  ['', lastDays],
])('the range of "%s"', (address, range) => {
  expect(readRange(new URLSearchParams(address), TODAY)).toEqual(range);
});

// Up to 60 days the points are days, up to 420 weeks, and from 421 months. A stored 40 reads as
// dysphoria 20 and a stored 20 as 60, so a week or month that holds both shows their mean, 40.
test.each([
  [60, ['Tue 3 Mar: 20', 'Wed 4 Mar: 60']],
  [61, ['2 Mar - 8 Mar: 40']],
  [420, ['2 Mar - 8 Mar: 40']],
  [421, ['March 2026: 40']],
])('over %i days', async (length, expected) => {
  const { areas } = makeJournalRegistry(await openTestJournal(), makeMemoryPhotoStore());
  const write = (date: string, chest: number) =>
    areas.entries.upsertEntry({ epochDay: day(date), mood: 3, bodyRegions: { chest } });
  await write('2026-03-03', 40);
  await write('2026-03-04', 20);
  await areas.milestones.upsertMilestone({ name: 'Before', epochDay: day('2026-02-27') });
  await areas.milestones.upsertMilestone({ name: 'Then', epochDay: day('2026-03-04') });

  // Both ends count, hence the + 1: 60 days up to 30 March begin on 30 January, which leaves the
  // milestone of 27 February inside the range but ahead of the first point.
  const range = { from: TODAY - length + 1, to: TODAY };
  const { trends } = await readRegionTrends(areas, {
    region: 'chest',
    range,
    mode: undefined,
    today: TODAY,
  });
  const [dysphoria, euphoria] = trends;
  const named = dysphoria.points.map(
    ({ x, y }) => `${namePoint(x, dysphoria.grain).replace(',', '')}: ${y}`,
  );
  expect(named).toEqual(expected);
  // The line has no place for what happened before it.
  expect(dysphoria.annotations.map(({ name }) => name)).toEqual(['Then']);
  // Without points there is no line to pin a milestone to, so this side has no annotations either.
  expect([euphoria.points, euphoria.annotations]).toEqual([[], []]);
});
