/*
 * Checks how the rail orders its items and spaces them, with plain numbers and no DOM. One small
 * set of records goes through listRailItems for the order and then, with invented text sizes,
 * through placeRail for the pixels. The folding of silences and the weighing of weeks are tried
 * alone, on days of their own. A fixed day number serves as today, so the results don't depend on
 * the clock.
 */
import { expect, test } from 'vitest';
import { placeDays } from './railDays.ts';
import { listRailItems, type RailRecords } from './railItems.ts';
import { placeRail } from './railPlacing.ts';
import { weighWeeks } from './railWriting.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

const today = 20_000;
const milestone = (id: string, epochDay: number) => ({ id, epochDay }) as Milestone;
const era = (id: string, startEpochDay: number | null, endEpochDay: number | null) => {
  return { id, name: id, startEpochDay, endEpochDay };
};
const records: RailRecords = {
  milestones: [
    milestone('past', today - 30),
    milestone('now', today),
    milestone('soon', today + 1),
  ],
  eras: [era('open', null, today - 40), era('running', today, null), era('ahead', today + 5, null)],
  entryCounts: [
    { epochDay: today - 50, count: 2 },
    { epochDay: today, count: 1 },
  ],
};
const sizesOf = (items: readonly { readonly id: string }[], height = 60) =>
  new Map(items.map(({ id }) => [id, { lead: 10, height }]));

test('eras that have begun, milestones and today follow each other in time', () => {
  // The era 'ahead' is missing from the result: its end is capped at today, five days before its
  // start.
  const items = listRailItems(records, today);
  expect(items.map(({ id }) => id)).toEqual([
    'era:open',
    'past',
    'era:running',
    'now',
    'today',
    'soon',
  ]);
  expect(items[0]).toMatchObject({ day: today - 50, era: { end: today - 40, index: 0 } });
  expect(items[2]).toMatchObject({ era: { start: today, end: today, index: 1 } });
  expect(listRailItems({ ...records, milestones: [] }, today)).toEqual([]);
});

// Sixty days at 1.5 px make 90, and folded they make 46. Folding needs an end before today; in the
// last case today itself splits the silence into 40 and 20 days, both under the 45 that fold.
test.each([
  ['that lies in the past', today - 30, 46],
  ['that lasts until today', today, 90],
  ['that reaches into the future', today + 20, 90],
])('a long silence %s takes its own room', (_, end, height) => {
  const first = end - 65;
  const start = end - 60;
  const occupied = new Set([first + 4, today, end]);
  for (let day = first; day < start; day += 1) occupied.add(day);
  const days = placeDays({ first, last: Math.max(end, today) + 6 }, occupied, today);
  expect(days[end - first] - days[start - first]).toBeCloseTo(height);
});

test('texts keep apart, and the days between them stretch', () => {
  const items = listRailItems(records, today);
  const sizes = sizesOf(items);
  const { marks, bands, height, end } = placeRail(items, sizes, records, today);
  const ys = items.map(({ id }) => marks.get(id)!);
  expect(ys[0]).toBeGreaterThanOrEqual(10);
  // With a lead of 10 and a height of 60, a text ends 50 below its mark. The next mark needs the
  // gap of 40 and its own lead on top of that: 100 in all.
  ys.slice(1).forEach((y, index) => expect(y - ys[index]).toBeGreaterThanOrEqual(100 - 1e-6));
  expect(height).toBeCloseTo(ys.at(-1)! + 50);
  expect(end).toBe(ys.at(-1));
  // It began and is still running today, but shares its day with two others.
  expect(bands[1]).toMatchObject({ top: marks.get('era:running'), bottom: marks.get('today') });
});

test('a week of writing fades into its neighbours', () => {
  const first = today - 70;
  const points = weighWeeks([{ epochDay: first + 22, count: 5 }], { first, today });
  // 70 days make 11 weeks, and a zero at either end makes 13 points. Day 22 lies in week 3, which
  // weighs 10/4 against 5/4 for its neighbours, hence 1 and 0.5.
  expect(points.map(({ value }) => value)).toEqual([0, 0, 0, 0.5, 1, 0.5, 0, 0, 0, 0, 0, 0, 0]);
  expect(points.at(-1)!.day).toBe(today);
});
