/** Wrong PINs cost time: the more in a row, the longer the pad waits before it takes the next. */
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { isNative } from '#lib/native/platform.ts';
import type { DataKey } from '../keys/keyWrapping.ts';
import { readAndroidPinAccounting } from '../session/lockTimingBridge.ts';
import { pinAttemptStore } from '../session/pinAttemptRecord.ts';

const PIN_RETRY_BASE_MS = 1000;
const PIN_RETRY_MAX_MS = 60_000;

/** The first wrong PIN in a row is free. */
export const wrongTryDelayMs = (wrongTries: number) =>
  wrongTries < 2 ? 0 : Math.min(PIN_RETRY_BASE_MS * 2 ** (wrongTries - 2), PIN_RETRY_MAX_MS);

export const waitEdge = (previousMs: number, nextMs: number): 'start' | 'end' | null => {
  if (previousMs === 0 && nextMs > 0) return 'start';
  return previousMs > 0 && nextMs === 0 ? 'end' : null;
};

/** `now` is the page's monotonic time: setting the device's clock shortens no wait. */
export interface PinThrottle {
  /** 0 when the pad may take a PIN. */
  remainingMs(now?: number): number;
  refresh(): Promise<void>;
  /** After a PIN that was right. */
  reset(): Promise<void>;
}

export type PinAttemptStore = typeof pinAttemptStore;

export const openPinThrottle = async (
  store: PinAttemptStore = pinAttemptStore,
): Promise<PinThrottle> => (isNative() ? openPhoneThrottle(store) : openWebThrottle(store));

/** The wait that this page measures, and the record that it belongs to. All its gates share it. */
let webWait = { acceptingFrom: 0, until: 0 };

export const openWebThrottle = (store: PinAttemptStore = pinAttemptStore) => ({
  remainingMs(now = performance.now()) {
    const stored = store.read();
    const isPending = stored !== null && stored.acceptingFrom !== 0;
    // Begun in another tab or before a reload: nobody knows how much of it has passed.
    if (isPending && stored.acceptingFrom !== webWait.acceptingFrom) {
      const until = now + wrongTryDelayMs(stored.wrongAttempts);
      webWait = { acceptingFrom: stored.acceptingFrom, until };
    }
    const remaining = Math.max(0, webWait.until - now);
    if (remaining === 0 && isPending) store.write({ ...stored, acceptingFrom: 0 });
    return remaining;
  },
  refresh: async () => {},
  recordWrong(now = performance.now()) {
    const wrongAttempts = (store.read()?.wrongAttempts ?? 0) + 1;
    const delay = wrongTryDelayMs(wrongAttempts);
    const acceptingFrom = delay > 0 ? Date.now() + delay : 0;
    webWait = { acceptingFrom, until: now + delay };
    store.write({ wrongAttempts, acceptingFrom });
  },
  async reset() {
    webWait = { acceptingFrom: 0, until: 0 };
    store.clear();
  },
});

export class PinWaitError extends Error {
  override readonly name = 'PinWaitError';

  constructor() {
    super('another tab has just tried a wrong PIN');
  }
}

/**
 * Runs under the credential lock: tabs that are given a PIN at the same moment have one try between
 * them. The wait is read only when the key is there: what one tab has stored, another sees some
 * milliseconds later (seen in Chromium 150).
 */
export const countWebTry = async (open: () => Promise<DataKey>): Promise<DataKey> => {
  const throttle = openWebThrottle();
  const opened = await open().catch((error: unknown) => {
    if (error instanceof DecryptionFailedError) return error;
    throw error;
  });
  const isWrong = opened instanceof DecryptionFailedError;
  if (throttle.remainingMs() > 0) {
    if (!isWrong) opened.fill(0);
    throw new PinWaitError();
  }
  if (isWrong) {
    throttle.recordWrong();
    throw opened;
  }
  await throttle.reset();
  return opened;
};

/** The phone counts by itself, out of the page's reach; the page keeps a copy. */
const openPhoneThrottle = async (store: PinAttemptStore): Promise<PinThrottle> => {
  let until = 0;
  const ask = async () => {
    const { wrongAttempts, remainingMs } = await readAndroidPinAccounting(store.read());
    until = performance.now() + remainingMs;
    store.write({ wrongAttempts, acceptingFrom: remainingMs > 0 ? Date.now() + remainingMs : 0 });
  };
  await ask();
  return {
    remainingMs: (now = performance.now()) => Math.max(0, until - now),
    refresh: ask,
    reset() {
      // The copy counts what has just been forgiven; the phone would take it for news.
      store.clear();
      return ask();
    },
  };
};
