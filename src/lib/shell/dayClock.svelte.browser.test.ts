/*
 * Follows the tracked day and time zone inside an effect and collects each value it reads, so an
 * extra entry means a needless rerun.
 */
import { flushSync } from 'svelte';
import { afterEach, expect, test, vi } from 'vitest';
import { epochDayOfDate } from '#lib/data/rules/epochDay.ts';
import { trackTimeZoneSignature, trackTodayEpochDay } from './dayClock.svelte.ts';

afterEach(() => {
  vi.useRealTimers();
});

const follow = <Value>(read: () => Value) => {
  const seen: Value[] = [];
  const stop = $effect.root(() => {
    $effect(() => void seen.push(read()));
  });
  flushSync();
  return { seen, stop };
};

test('a screen left open over midnight moves on, and nothing ticks once it is gone', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  // Two seconds before midnight: the check after five seconds finds the new day, and the twelve
  // checks in the next minute find nothing new.
  const evening = new Date(2026, 2, 1, 23, 59, 58);
  vi.setSystemTime(evening);
  const { seen, stop } = follow(trackTodayEpochDay);
  vi.advanceTimersByTime(5000);
  flushSync();
  vi.advanceTimersByTime(60_000);
  flushSync();
  const day = epochDayOfDate(evening);
  expect(seen).toEqual([day, day + 1]);

  stop();
  // The subscriber ends its watch in a microtask after the last effect has gone, so the interval
  // is still there right after `stop`.
  await Promise.resolve();
  expect(vi.getTimerCount()).toBe(0);
});

test('a phone that wakes up in another time zone shows its times anew', () => {
  const { seen, stop } = follow(trackTimeZoneSignature);
  const offset = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-777);
  document.dispatchEvent(new Event('visibilitychange'));
  flushSync();
  expect(seen).toHaveLength(2);
  expect(seen[1]).toMatch(/\|-777$/);
  stop();
  offset.mockRestore();
});
