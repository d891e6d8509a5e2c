/** Wrong PINs cost time: the more in a row, the longer the pad waits before it takes the next. */
import { isNative } from '#lib/native/platform.ts';
import { readAndroidPinAccounting } from '../session/lock-timing-bridge.ts';
import { pinAttemptStore } from '../ways-in/pinAttemptRecord.ts';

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
  recordWrong(now?: number): Promise<void>;
  /** After a PIN that was right. */
  reset(): Promise<void>;
}

export type PinAttemptStore = typeof pinAttemptStore;

export const openPinThrottle = async (
  store: PinAttemptStore = pinAttemptStore,
): Promise<PinThrottle> => (isNative() ? openPhoneThrottle(store) : openWebThrottle(store));

/** When the wait of this page ends, if there was one: a gate that is drawn anew continues it. */
let webPinDeadline: number | undefined;

const openWebThrottle = (store: PinAttemptStore): PinThrottle => {
  const record = store.read();
  let wrongAttempts = record?.wrongAttempts ?? 0;
  let isPending = record !== null && record.acceptingFrom !== 0;
  let until: number | undefined;

  const write = (delay: number) =>
    store.write({ wrongAttempts, acceptingFrom: delay > 0 ? Date.now() + delay : 0 });

  /** The page may be new; then nobody knows how much of a stored wait has passed. */
  const begin = (now: number) => {
    webPinDeadline ??= now + (isPending ? wrongTryDelayMs(wrongAttempts) : 0);
    return webPinDeadline;
  };

  return {
    remainingMs(now = performance.now()) {
      until ??= begin(now);
      const remaining = Math.max(0, until - now);
      if (remaining === 0 && isPending) {
        isPending = false;
        write(0);
      }
      return remaining;
    },
    refresh: async () => {},
    async recordWrong(now = performance.now()) {
      wrongAttempts += 1;
      const delay = wrongTryDelayMs(wrongAttempts);
      until = webPinDeadline = now + delay;
      isPending = delay > 0;
      write(delay);
    },
    async reset() {
      wrongAttempts = 0;
      isPending = false;
      until = 0;
      webPinDeadline = undefined;
      store.clear();
    },
  };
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
    recordWrong: ask,
    reset() {
      // The copy counts what has just been forgiven; the phone would take it for news.
      store.clear();
      return ask();
    },
  };
};
