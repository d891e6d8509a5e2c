import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PinAttemptRecord } from '../session/pinAttemptRecord.ts';
import type { PinAttemptStore } from './pinThrottle.ts';

const memoryStore = (stored: PinAttemptRecord | null = null): PinAttemptStore => ({
  read: () => stored,
  write: (record) => void (stored = record),
  clear: () => void (stored = null),
});

/** Each load of the module is a page of its own. */
const loadPage = async () => {
  vi.resetModules();
  return import('./pinThrottle.ts');
};

beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => {
  vi.useRealTimers();
  delete (globalThis as { phoneShell?: object }).phoneShell;
});

test('each wrong PIN after the first doubles the wait, up to a minute', async () => {
  const { openWebThrottle, wrongTryDelayMs } = await loadPage();
  const delays = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 40].map(wrongTryDelayMs);
  expect(delays).toEqual([0, 0, 1000, 2000, 4000, 8000, 16000, 32000, 60000, 60000, 60000]);

  const store = memoryStore();
  const throttle = openWebThrottle(store);
  expect(throttle.remainingMs(0)).toBe(0);
  throttle.recordWrong(0);
  expect(throttle.remainingMs(0)).toBe(0);
  throttle.recordWrong(100);
  expect(store.read()).toEqual({ wrongAttempts: 2, acceptingFrom: 1_001_000 });
  expect([throttle.remainingMs(100), throttle.remainingMs(850)]).toEqual([1000, 250]);
  expect(throttle.remainingMs(1200)).toBe(0);
  expect(store.read()).toEqual({ wrongAttempts: 2, acceptingFrom: 0 });

  await throttle.reset();
  expect(store.read()).toBeNull();
  throttle.recordWrong(2000);
  expect(throttle.remainingMs(2000)).toBe(0);
});

test('another gate of the page goes on with the wait; a new page starts it again in full', async () => {
  const store = memoryStore({ wrongAttempts: 5, acceptingFrom: 0 });
  const page = await loadPage();
  page.openWebThrottle(store).recordWrong(1000);
  const nextGate = page.openWebThrottle(store);
  expect(nextGate.remainingMs(13_000)).toBe(4000);

  // Setting the device's clock forward doesn't help either.
  vi.setSystemTime(9_000_000);
  const reloaded = (await loadPage()).openWebThrottle(store);
  expect(reloaded.remainingMs(50)).toBe(16_000);
  expect(reloaded.remainingMs(15_050)).toBe(1000);
});

test('tabs count on from one another, and the wait of one holds in all', async () => {
  const store = memoryStore();
  const throttles = [];
  for (let tab = 0; tab < 2; tab += 1) {
    throttles.push((await loadPage()).openWebThrottle(store));
  }
  const [first, second] = throttles;
  expect(second.remainingMs(0)).toBe(0);
  for (let tries = 0; tries < 5; tries += 1) first.recordWrong(0);
  expect(second.remainingMs(100)).toBe(8000);
  expect(second.remainingMs(8100)).toBe(0);

  second.recordWrong(9000);
  expect(first.remainingMs(9000)).toBe(16_000);
  const reloaded = (await loadPage()).openWebThrottle(store);
  expect(reloaded.remainingMs(0)).toBe(16_000);
});

test('the phone keeps the count, and is not told again of what it has forgiven', async () => {
  const asked: object[] = [];
  let answer = { wrongAttempts: 3, remainingMs: 2000 };
  const getPinWait = async (question: object) => {
    asked.push(question);
    return answer;
  };
  Object.assign(globalThis, { phoneShell: { plugins: { LockTiming: { getPinWait } } } });
  const { openPinThrottle } = await loadPage();
  const store = memoryStore();
  const throttle = await openPinThrottle(store);
  expect(throttle.remainingMs(performance.now() + 500)).toBe(1500);
  expect(store.read()).toEqual({ wrongAttempts: 3, acceptingFrom: 1_002_000 });

  answer = { wrongAttempts: 0, remainingMs: 0 };
  await throttle.reset();
  expect(asked.at(-1)).toMatchObject({ legacyWrongAttempts: 0, legacyPending: false });
  expect(throttle.remainingMs()).toBe(0);
});
