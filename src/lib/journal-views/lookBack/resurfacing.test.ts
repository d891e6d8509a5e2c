import { expect, test } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { epochDayOfYmd, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { listLookBackDays, readResurfacingRules } from './resurfacing.ts';

const day = (year: number, month: number, date: number) => epochDayOfYmd(year, month, date)!;

test('no day of a muted era comes back, nor a span that touches it', async () => {
  await openJournal({
    async hold({ eras, eraMutes }) {
      const add = (startEpochDay: number | null, endEpochDay: number | null) =>
        eras.upsertEra({ name: 'Era', startEpochDay, endEpochDay });
      for (const id of [await add(null, 10), await add(20, 30), await add(50, null)]) {
        await eraMutes.setEraMuted(id, true);
      }
      await add(31, 40);
    },
  });
  const { allowedDays, mayResurface } = await readResurfacingRules(journal);
  const days = [-5, 10, 11, 19, 20, 30, 31, 49, 50, 9999].map((epochDay) => ({ epochDay }));
  expect(allowedDays(days).map(({ epochDay }) => epochDay)).toEqual([11, 19, 31, 49]);
  expect(mayResurface({ start: 11, end: 19 })).toBe(true);
  expect([mayResurface({ start: 11, end: 20 }), mayResurface({ start: 30, end: 49 })]).toEqual([
    false,
    false,
  ]);
});

test('the app looks back on this date of each year that the journal holds, the oldest first', () => {
  const today = day(2028, 2, 29);
  const from = (firstDay?: number) =>
    listLookBackDays(today, firstDay).map(
      ({ key, epochDay }) => `${key} ${isoDateOfEpochDay(epochDay)}`,
    );
  const fixed = ['year 2027-02-28', 'sixMonths 2027-08-29', 'month 2028-01-29'];
  expect(from()).toEqual(fixed);
  expect(from(day(2026, 3, 1))).toEqual(fixed);
  expect(from(day(2024, 2, 29))).toEqual([
    'year-4 2024-02-29',
    'year-3 2025-02-28',
    'year-2 2026-02-28',
    ...fixed,
  ]);
});
