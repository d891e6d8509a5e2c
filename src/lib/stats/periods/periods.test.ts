/*
 * Follows two periods from reading to comparison. The first test reads entries from a test
 * journal; the next ones feed small made-up readings, tag lists and day ranges to the comparison
 * functions, and the last checks how metrics are named. Values are picked so that a wrong
 * weighting, rounding or order would change the result.
 */
import { expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import {
  describeMetricAverage,
  listChartMetrics,
  toNameInSentence,
} from '../readings/chartMetrics.ts';
import {
  buildScaleChangeRows,
  diffPeriods,
  findScaleThatMovedFurthest,
  mergeTopTags,
  orderPeriods,
  sortScalesByChange,
} from './periodComparison.ts';
import { readPeriod } from './periodReading.ts';

const FIRST = 20_000;
/**
 * Both ends belong to the period: ten days, with offsets 0 to 9.
 */
const MARCH = { start: FIRST, end: FIRST + 9 };

test('a mood weighs by entry, a scale by day', async () => {
  const { areas } = await openJournal({
    hold: async ({ entries }) => {
      const write = (after: number, mood: number, femininity?: number, tags: string[] = []) =>
        entries.upsertEntry({
          epochDay: FIRST + after,
          mood,
          tags,
          ...(femininity !== undefined && { dims: { femininity } }),
        });
      // Offsets -1 and 10 lie just outside the period; counted in, they would pull the averages
      // down.
      await write(-1, 1, 0);
      for (const value of [10, 20, 30]) await write(0, 5, value, ['dt-social']);
      await write(9, 1, 80);
      await write(10, 1, 0);
    },
  });
  const read = await readPeriod(areas, MARCH, ['femininity', 'masculinity']);
  expect(read).toMatchObject({ entryCount: 4, tags: [{ id: 'dt-social', count: 3 }] });
  // Mood by entry is (5 + 5 + 5 + 1) / 4 = 4, where by day it would be 3. Femininity by day is (20
  // + 80) / 2 = 50, where by entry it would be 35.
  expect([...read.scales]).toEqual([
    ['mood', 4],
    ['femininity', 50],
    ['masculinity', null],
  ]);
  expect(read.moodDays.map(({ value }) => value)).toEqual([5, 1]);

  // Tags and mood days stay empty although the period has some, as they aren't asked for; the
  // entry count still comes from the recap.
  const scalesOnly = await readPeriod(areas, MARCH, [], { scalesOnly: true });
  expect(scalesOnly).toMatchObject({ entryCount: 4, tags: [], moodDays: [] });
  const empty = await readPeriod(areas, { start: 1, end: 2 }, ['femininity']);
  expect([empty.entryCount, ...empty.scales.values()]).toEqual([0, null, null]);
});

const scale = (key: string) => ({ key, name: key, min: 0, max: 10 });
/**
 * A key left out of a reading counts as null, just like one without a value.
 */
const compare = (a: Record<string, number | null>, b: Record<string, number | null>) =>
  buildScaleChangeRows(
    { scales: new Map(Object.entries(a)) },
    { scales: new Map(Object.entries(b)) },
    ['x', 'y'].map(scale),
    'Mood',
  );

test('scales are ordered by how far their shown values moved', () => {
  // Rounding comes before comparing: the mood goes from 3.3 to 3.7, not by the raw 0.48, and y
  // from 2 to 3. On a tie the sort keeps the order of the rows.
  const rows = compare({ mood: 3.26, x: null, y: 2.4 }, { mood: 3.74, x: 9, y: 3.4 });
  expect(rows.map(({ a, b }) => [a, b])).toEqual([
    [3.3, 3.7],
    [null, 9],
    [2, 3],
  ]);
  // Both moved by a tenth of their scale: the mood comes first.
  expect(sortScalesByChange(rows).map(({ key }) => key)).toEqual(['mood', 'y', 'x']);
  // The mood moves 0.4 of its 4 steps, a tenth, and x moves 5 of 10, a half.
  expect(findScaleThatMovedFurthest(compare({ mood: 2, x: 2 }, { mood: 2.4, x: 7 }))?.key).toBe(
    'x',
  );
  // A fall counts by its size, and y, which has no earlier value, can't win.
  expect(findScaleThatMovedFurthest(compare({ mood: 3.1 }, { mood: 2.7, y: 1 }))?.key).toBe('mood');
  expect(findScaleThatMovedFurthest(compare({ mood: 3 }, { x: 7 }))).toBeNull();
});

test('the top tags of each period are counted in both', () => {
  const tags = (...ids: string[]) => ids.map((id, index) => ({ id, count: 20 - index }));
  // The sixth tag, f, is in the top five of neither list and drops out. The a is only seventh in
  // the second list, but its count of 14 is still found, as the whole list is searched.
  const merged = mergeTopTags(tags(...'abcdef'), tags(...'bghijfa'));
  expect(merged.map(({ id }) => id).join('')).toBe('abcdeghij');
  expect(merged[0]).toEqual({ id: 'a', a: 20, b: 14 });
  expect(merged.at(-1)).toEqual({ id: 'j', a: 0, b: 16 });
});

test('the change runs from the earlier period to the later one', () => {
  const february = { start: FIRST - 28, end: FIRST - 19 };
  const counts = { a: 2, b: 2 };
  expect(diffPeriods({ a: 5, b: 3 }, orderPeriods(MARCH, february), counts)).toBe(2);
  // The same values with the periods swapped: a is now the earlier one, so 3 - 5 gives -2.
  expect(diffPeriods({ a: 5, b: 3 }, orderPeriods(february, MARCH), counts)).toBe(-2);
  expect(diffPeriods({ a: 5, b: null }, orderPeriods(MARCH, february), counts)).toBeNull();
  expect(diffPeriods({ a: 5, b: 3 }, orderPeriods(MARCH, february), { a: 2, b: 0 })).toBeNull();
  // With equal starts, b counts as the earlier period.
  expect(orderPeriods(MARCH, MARCH).first).toBe('b');
});

test('a scale is named as within a sentence', async () => {
  // A second capital marks an abbreviation and keeps the name as it is; a lone X has no second
  // letter and is lowered.
  const names = ['Femininity', 'ADHD focus', 'X', 'Łagodność', ''];
  expect(names.map(toNameInSentence)).toEqual(['femininity', 'ADHD focus', 'x', 'łagodność', '']);
  await openJournal();
  // The mood is listed first and has a text of its own instead of a name set into a sentence.
  expect(describeMetricAverage(listChartMetrics()[0])).toBe('Average mood');
});
