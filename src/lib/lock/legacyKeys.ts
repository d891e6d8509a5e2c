/** Moves what older versions kept in the browser's open storage into the encrypted journal. */
import { moveLegacyAcknowledgements } from '#lib/data/prefs/legacyAcknowledgements.ts';
import type { PreferenceStore } from '#lib/data/prefs/preferenceStore.ts';

const RESERVE_PREFIX = 'tavelind-reserve-';
const TALLEST_RESERVE = 4000;

const reachableStorage = () => {
  try {
    // Merely reading this property can throw where the browser blocks storage for the page, hence
    // the try block around a plain return.
    return localStorage;
  } catch {
    return undefined;
  }
};

/**
 * The two moves fail differently: an error from the acknowledgements rejects this call, while one
 * from the reserves is only logged.
 */
export const moveLegacyKeys = async (store: PreferenceStore) => {
  const storage = reachableStorage();
  await moveLegacyAcknowledgements(storage, store.get('acknowledgements'), (folded) =>
    store.set('acknowledgements', folded),
  );
  if (!storage) return;
  try {
    await moveReserves(store, storage);
  } catch (error) {
    console.error('Could not move the screen heights into the journal', error);
  }
};

const moveReserves = async (store: PreferenceStore, storage: Storage) => {
  const keys = Object.keys(storage).filter((key) => key.startsWith(RESERVE_PREFIX));
  if (keys.length === 0) return;
  const reserves = { ...store.get('layoutReserves') };
  for (const key of keys) {
    const name = key.slice(RESERVE_PREFIX.length);
    const height = Math.round(Number(storage.getItem(key)));
    // A height of 312.6 is kept as 313; text that isn't a number gives NaN and fails both
    // comparisons. A height already in the journal wins over the old one.
    if (height > 0 && height <= TALLEST_RESERVE) reserves[name] ??= height;
  }
  // The write has to finish before the old keys go. If it fails they stay in place, and a later
  // call can try again.
  await store.set('layoutReserves', reserves);
  keys.forEach((key) => storage.removeItem(key));
};
