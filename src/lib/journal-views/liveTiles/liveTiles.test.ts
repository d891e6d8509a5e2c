import { expect, test } from 'vitest';
import { epochDayOfYmd, timestampOfDayAndTime } from '#lib/data/rules/epochDay.ts';
import type { WearSession } from '#lib/data/rules/wearing.ts';
import { foldLiveTiles, sortLiveTiles, type LiveTile } from './liveTiles.ts';
import { buildSurgeryCountdown, buildWearTimer } from './otherTiles.ts';

const today = epochDayOfYmd(2026, 3, 15)!;
const HOUR_MS = 3_600_000;

test('a binder that has been on for eight hours is told so', () => {
  const session: WearSession = {
    id: 'a',
    kind: 'binder',
    startTimestamp: timestampOfDayAndTime(today, '09:00'),
    durationMs: null,
    note: null,
  };
  const after = (ms: number, kind = 'binder') => {
    const time = { now: session.startTimestamp + ms, cueOn: true };
    const { value, note } = buildWearTimer({ ...session, kind }, time, () => undefined);
    return [value, note];
  };
  expect(after(8 * HOUR_MS - 1000)).toEqual(['7h 59m 59s', 'Started at 9:00']);
  expect(after(8 * HOUR_MS)).toEqual(['8h 0m 0s', 'Over 8 hours of binding.']);
  expect(after(25 * HOUR_MS + 184_000, 'tucking')).toEqual(['25h 3m 4s', 'Started at 9:00']);
});

test.each([
  [0, undefined],
  [1, 'Day 1'],
  [90, 'Day 90'],
  [91, undefined],
])('%i days after a surgery', (days, value) => {
  const surgery = { name: 'Surgery', surgeryEpochDay: today - days };
  expect(buildSurgeryCountdown([surgery], today)?.value).toBe(value);
});

test('three tiles are shown beside the notices, what is due today first', () => {
  const tile = (key: LiveTile['key'], tier: LiveTile['tier']): LiveTile => ({
    key,
    tier,
    title: key,
    href: '/',
    attrs: {},
  });
  const sorted = sortLiveTiles([
    tile('ready-letter', 'moment'),
    tile('surgery-countdown', 'moment'),
    tile('safe-space-nudge', 'notice'),
    tile('dose-panel', 'today'),
    tile('wear-timer', 'today'),
  ]);
  const { shown, folded } = foldLiveTiles(sorted);
  const keys = (tiles: readonly LiveTile[]) => tiles.map(({ key }) => key);
  expect(keys(shown)).toEqual([
    'wear-timer',
    'dose-panel',
    'safe-space-nudge',
    'surgery-countdown',
  ]);
  expect(keys(folded)).toEqual(['ready-letter']);
});
