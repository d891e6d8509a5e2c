/** When files without a row were last looked for, and whether that must happen again soon. */
import { reachableStorage } from '../rules/reachableStorage.ts';

const SWEEP_KEY = 'tavelind-orphan-sweep';
const RETRY_KEY = `${SWEEP_KEY}-retry`;
const HANDLED_KEY = `${SWEEP_KEY}-handled`;
const ORPHAN_SWEEP_INTERVAL_MS = 7 * 24 * 60 * 60 * 1000;

let retryRequests = 0;

/** For files that could not be removed: the next opened journal looks for them again. */
export const requestOrphanSweepRetry = (storage = reachableStorage()) => {
  retryRequests += 1;
  try {
    storage?.setItem(RETRY_KEY, `${Date.now()}:${Math.random()}`);
  } catch {
    // The weekly sweep comes all the same.
  }
};

export const shouldSweepOrphans = (now = Date.now(), storage = reachableStorage()): boolean => {
  if (!storage) return true;
  try {
    const retry = storage.getItem(RETRY_KEY);
    if (retry && retry !== storage.getItem(HANDLED_KEY)) return true;
    const last = Number(storage.getItem(SWEEP_KEY) || Number.NaN);
    return !(last <= now && now - last < ORPHAN_SWEEP_INTERVAL_MS);
  } catch {
    return true;
  }
};

/**
 * Called when a sweep begins. The function that this gives marks the sweep as done, unless another sweep
 * was asked for meanwhile.
 */
export const beginSweepRecord = (storage = reachableStorage()) => {
  const requestsBefore = retryRequests;
  const read = () => {
    try {
      return storage?.getItem(RETRY_KEY);
    } catch {
      return undefined;
    }
  };
  const stamp = read();

  return () => {
    if (retryRequests !== requestsBefore) return;
    try {
      if (stamp) storage?.setItem(HANDLED_KEY, stamp);
      storage?.setItem(SWEEP_KEY, String(Date.now()));
    } catch {
      // The next open sweeps again.
    }
  };
};
