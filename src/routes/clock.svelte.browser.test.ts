import { flushSync } from 'svelte';
import { afterEach, expect, test, vi } from 'vitest';
import { trackClock } from './clock.svelte.ts';

afterEach(() => vi.useRealTimers());

test('ticks every minute, every second where seconds show, and not behind another tab', () => {
  vi.useFakeTimers({ now: 0 });
  let isActive = $state(true);
  let showsSeconds = $state(false);
  let clock!: ReturnType<typeof trackClock>;
  const stop = $effect.root(() => {
    clock = trackClock(
      () => isActive,
      () => showsSeconds,
    );
  });
  const after = (ms: number) => {
    flushSync();
    vi.advanceTimersByTime(ms);
    return clock.now;
  };
  expect([after(59_000), after(1000)]).toEqual([0, 60_000]);
  showsSeconds = true;
  expect(after(2000)).toBe(62_000);
  isActive = false;
  expect(after(120_000)).toBe(62_000);
  isActive = true;
  expect(after(0)).toBe(182_000);
  // The device has slept.
  vi.setSystemTime(3_600_000);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(clock.now).toBe(3_600_000);
  stop();
});
