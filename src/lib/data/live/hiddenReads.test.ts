/*
 * Checks with fake timers when a gated read reaches the journal: after the 75 ms wait, at an early
 * release, or not at all once it is replaced. The `read` helper gates a small journal with one
 * mocked method, and `shown` plays the part of the tab. The last test covers the activity that
 * `restWhile` lends to what is made inside it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gateHiddenReads, getDoorActivity, releaseHiddenReads, restWhile } from './hiddenReads.ts';

let shown: boolean;
const isShown = () => shown;
const getDay = vi.fn(async (day: number) => day);
const read = (isCurrent = () => true) =>
  gateHiddenReads({ day: { getDay } }, isShown, isCurrent).day.getDay(7);

beforeEach(() => {
  shown = false;
  getDay.mockClear();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

test('a read of a hidden tab waits, but not once the tab is shown', async () => {
  const early = read();
  // Releases nothing, since the tab is still hidden; the read has to wait its full time.
  releaseHiddenReads(isShown);
  await vi.advanceTimersByTimeAsync(74);
  expect(getDay).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(await early).toBe(7);

  const waiting = read();
  shown = true;
  releaseHiddenReads(isShown);
  expect(await waiting).toBe(7);
  // The release must also clear the timer, or one would remain here.
  expect(vi.getTimerCount()).toBe(0);
});

test('a read that a newer one has replaced never reaches the journal', async () => {
  // The expectation is attached before the clock moves, so the rejection finds a handler when it
  // comes.
  const replaced = expect(read(() => false)).rejects.toThrow('superseded hidden read');
  await vi.advanceTimersByTimeAsync(75);
  await replaced;
  expect(getDay).not.toHaveBeenCalled();
});

test('only what is made for a screen that is about to go rests with it', () => {
  let isLeaving = false;
  const isActive = restWhile(() => isLeaving, getDoorActivity);
  expect(isActive()).toBe(true);
  isLeaving = true;
  // The activity made inside `restWhile` now says no, while one asked for afterwards falls back to
  // always active.
  expect([isActive(), getDoorActivity()()]).toEqual([false, true]);
});
