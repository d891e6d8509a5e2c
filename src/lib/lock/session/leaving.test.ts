/*
 * Checks when an absence locks the journal, in the phone shell and in a browser, and that a
 * journal without a lock is left alone. The first tests move two made-up clocks between leaving
 * and coming back; the browser test sends visibility events instead.
 */
import { expect, test, vi } from 'vitest';
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { dispatchBootEvent } from '../start/boot.svelte.ts';
import { lockOnLeave, watchLeaving } from './leaving.ts';
import type { LockAfter } from '#lib/data/prefs/preferenceTables.ts';

interface Away {
  readonly after: LockAfter;
  readonly seconds: number;
  readonly grace?: boolean;
  /** How far the clock on the wall moved, when it differs. */
  readonly wallSeconds?: number;
}

/**
 * The wall clock and the steady clock move separately, so a case can set the wall clock back. With
 * a native object given, the page's events aren't used, and an empty page will do.
 */
const locksAfter = ({ after, seconds, grace, wallSeconds = seconds }: Away) => {
  const lock = vi.fn();
  const clock = { wall: 1_000_000, steady: 0 };
  const phone: Record<string, (...parameters: unknown[]) => void> = {};
  watchLeaving({
    page: {} as Document,
    native: phone,
    lockAfter: () => after,
    lock,
    now: () => clock.wall,
    monotonic: () => clock.steady,
  });
  phone.__lockOnLeaveFromNative(grace);
  clock.wall += wallSeconds * 1000;
  clock.steady += seconds * 1000;
  phone.__lockOnReturnFromNative();
  return lock.mock.calls.length > 0;
};

// A wall clock that went back an hour locks after only 10 seconds. One that shows 10 seconds
// doesn't hide the 400 of the steady clock, which exceed the 300 allowed.
test.each<[Away, boolean]>([
  [{ after: 'one-minute', seconds: 59 }, false],
  [{ after: 'one-minute', seconds: 60 }, true],
  [{ after: 'immediately', seconds: 0 }, true],
  [{ after: 'immediately', seconds: 30, grace: true }, false],
  [{ after: 'immediately', seconds: 60, grace: true }, true],
  [{ after: 'restart', seconds: 1_000_000 }, false],
  [{ after: 'five-minutes', seconds: 10, wallSeconds: -3600 }, true],
  [{ after: 'five-minutes', seconds: 400, wallSeconds: 10 }, true],
])('%o locks: %s', (away, locks) => {
  expect(locksAfter(away)).toBe(locks);
});

test('a browser locks at once, but not while a file is chosen for the app', () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  const lock = vi.fn();
  let errand = true;
  watchLeaving({
    page: page as unknown as Document,
    lockAfter: () => 'immediately',
    lock,
    onErrand: () => errand,
  });
  const turn = (visibilityState: string) => {
    Object.assign(page, { visibilityState }).dispatchEvent(new Event('visibilitychange'));
  };
  // Leaving on an errand starts the grace time instead of locking, and the return comes well
  // within it.
  turn('hidden');
  turn('visible');
  expect(lock).not.toHaveBeenCalled();
  errand = false;
  turn('hidden');
  expect(lock).toHaveBeenCalledOnce();
});

test('a journal that opens by itself never counts as locked, though it may be set to lock', async () => {
  dispatchBootEvent({ type: 'access-mode-changed', accessMode: 'unlocked' });
  const close = vi.fn();
  // Neither the lock mark nor the closing may happen, since no unlock would follow to undo them.
  await lockOnLeave(close);
  expect([lockedSinceLeave(), close.mock.calls]).toEqual([false, []]);
});
