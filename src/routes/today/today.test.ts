import { expect, test } from 'vitest';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { formatAnchorLine, formatCountLine, formatHello } from './headerLines.ts';
import { latestMoodOfDay } from './latestMood.ts';
import { listPinnedRows } from './pinnedRows.ts';

const today = epochDayOfYmd(2026, 3, 5)!;

test('greets by name, or only with the date', () => {
  expect(formatHello('', today)).toBe('Thursday 5 March');
  expect(formatHello('Robin', today)).toBe('Hi Robin · Thursday 5 March');
});

test('counts from the anchor once its day has come', () => {
  const anchor = (epochDay: number) => ({ name: 'First dose', epochDay });
  expect(formatAnchorLine(undefined, today)).toBeUndefined();
  expect(formatAnchorLine(anchor(today + 1), today)).toBeUndefined();
  expect(formatAnchorLine(anchor(today), today)).toBe('First dose, today');
  expect(formatAnchorLine(anchor(epochDayOfYmd(2024, 12, 1)!), today)).toBe(
    'First dose, 1 year 3 months ago',
  );
});

test('says how many entries there are since when', () => {
  expect(formatCountLine(1, today)).toBe('1 entry since Mar 2026');
  expect(formatCountLine(12, today)).toBe('12 entries since Mar 2026');
});

test('the latest mood of a day is the one with the latest time, whatever was saved last', () => {
  const entry = (mood: number | null, timestamp: number) => ({ mood, timestamp });
  expect(latestMoodOfDay([])).toBeUndefined();
  expect(latestMoodOfDay([entry(null, 9)])).toBeUndefined();
  expect(latestMoodOfDay([entry(4, 20), entry(2, 10), entry(null, 30)])).toEqual(entry(4, 20));
  expect(latestMoodOfDay([entry(1, 20), entry(5, 20)])).toEqual(entry(1, 20));
});

test('a pinned cycle tracker shows until the person switches it off', () => {
  const reading = { todayEpochDay: today, states: {}, lastWrites: {}, forward: {} };
  const shown = (cycleTrackingChoice: boolean | null) =>
    listPinnedRows(['care', 'cycle-events'], { cycleTrackingChoice }, reading).map(
      ({ spec }) => spec.key,
    );
  expect(shown(null)).toEqual(['care', 'cycle-events']);
  expect(shown(false)).toEqual(['care']);
});
