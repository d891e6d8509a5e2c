/*
 * Runs the session lock against fake hooks and fake time. `makeLock` builds a lock whose hooks
 * succeed at once unless a test replaces them, and records what `release` and `prewarm` were told.
 * The tests then adopt a driver, lock, unlock or leave the page, and look at the key's bytes, the
 * driver's `close` and how queued steps give way to newer ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSessionLock, type SessionLockHooks } from './sessionLock.ts';
import { noCheck, UnlockCancelledError } from '../keys/unlockGuard.ts';
import type { DatabaseDriver } from '#lib/data/journal/journalStorage.ts';

let dataKey: Uint8Array<ArrayBuffer>;
const makeDriver = () => ({ close: vi.fn(async () => {}) }) as unknown as DatabaseDriver;
const never = () => new Promise<never>(() => {});

const makeLock = (hooks: Partial<SessionLockHooks> = {}) => {
  const released: boolean[] = [];
  const prewarm = vi.fn();
  const lock = createSessionLock({
    suspend: async () => {},
    open: async () => makeDriver(),
    release: (kept) => released.push(kept),
    prewarm,
    ...hooks,
  });
  return { lock, released, prewarm };
};

beforeEach(() => {
  // Filled with 7 so that a key overwritten with zeros can be told from one left alone.
  dataKey = new Uint8Array(32).fill(7);
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => void vi.useRealTimers());

test('a lock takes the key away in the same moment and closes the database after it', async () => {
  const { lock, released, prewarm } = makeLock();
  const driver = makeDriver();
  lock.adopt(dataKey, driver);
  const locking = lock.lock();
  expect(lock.key.current).toBeUndefined();
  await locking;
  expect(driver.close).toHaveBeenCalled();
  expect(lock).toMatchObject({ locked: true, driver: null });
  expect(released).toEqual([false]);
  expect(prewarm).toHaveBeenCalledOnce();
  expect(dataKey).toEqual(new Uint8Array(32));

  await lock.unlock(dataKey);
  expect(lock.key.current).toBe(dataKey);
  expect(lock.locked).toBe(false);
});

test('a journal that never settles is closed after five seconds, with one warning', async () => {
  const { lock } = makeLock({ suspend: never });
  const driver = makeDriver();
  lock.adopt(dataKey, driver);
  // Work that doesn't end keeps the connection from draining, so the same five-second limit has to
  // cover both the settling and the draining.
  void lock.connection.run(never);
  const locking = lock.lock();
  await vi.advanceTimersByTimeAsync(4999);
  expect(driver.close).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await locking;
  expect(lock.locked).toBe(true);
  expect(console.warn).toHaveBeenCalledOnce();
});

test('an unlock right behind a lock does not wait for the journal to settle', async () => {
  const { lock } = makeLock({ suspend: never });
  lock.adopt(dataKey, makeDriver());
  void lock.lock();
  // Called before the queued close has started, so the close sees the pending unlock and skips
  // settling. Fake time isn't advanced: waiting for the limit would hang.
  await lock.unlock(dataKey);
  expect(lock.driver).not.toBeNull();
});

test('a newer lock cancels an unlock that is still opening, and closes what it had opened', async () => {
  const opened = makeDriver();
  const { lock } = makeLock({
    async open(_key, _check, onDriver) {
      onDriver(opened);
      return never();
    },
  });
  lock.adopt(dataKey, makeDriver());
  await lock.lock();
  const unlocking = lock.unlock(dataKey);
  const failure = expect(unlocking).rejects.toBeInstanceOf(UnlockCancelledError);
  // Lets the queued reopen reach `open`, so the next lock has a running open to cancel and a
  // driver to close.
  await vi.advanceTimersByTimeAsync(0);
  await lock.lock();
  await failure;
  expect(opened.close).toHaveBeenCalled();
  expect(lock.locked).toBe(true);
});

test('a page that comes back from the cache opens by itself, unless it was locked there', async () => {
  const { lock, released, prewarm } = makeLock();
  lock.adopt(dataKey, makeDriver());
  await lock.suspendForNavigation(true);
  expect(released).toEqual([true]);
  expect(prewarm).not.toHaveBeenCalled();
  await lock.resumeAfterNavigation(noCheck);
  expect(lock.key.current).toEqual(new Uint8Array(32).fill(7));

  await lock.suspendForNavigation(true);
  // A lock drops the retained key, so the resume after it returns without opening anything.
  await lock.lock();
  await lock.resumeAfterNavigation(noCheck);
  expect(lock.key.current).toBeUndefined();
  expect(dataKey).toEqual(new Uint8Array(32));
});
