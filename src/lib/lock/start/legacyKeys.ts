/** Moves what older versions kept in the browser's open storage into the encrypted journal. */
import { moveLegacyAcknowledgements } from '#lib/data/prefs/legacyAcknowledgements.ts';
import { reachableStorage } from '#lib/data/rules/reachableStorage.ts';
import { collectLegacyLayoutReserves } from '#lib/shell/pageMemory/layoutReserves.ts';
import type { PreferenceStore } from '#lib/data/prefs/preferenceStore.ts';

export const moveLegacyKeys = async (store: PreferenceStore) => {
  const storage = reachableStorage();
  await moveLegacyAcknowledgements(storage, store.get('acknowledgements'), (folded) =>
    store.set('acknowledgements', folded),
  );
  if (!storage) return;
  // The last searches stood there, too. Now nothing stores them.
  storage.removeItem('tavelind-recent-searches');
  try {
    await moveReserves(store, storage);
  } catch (error) {
    console.error('Could not move the screen heights into the journal', error);
  }
};

const moveReserves = async (store: PreferenceStore, storage: Storage) => {
  const { next, keys } = collectLegacyLayoutReserves(storage, store.get('layoutReserves'));
  if (keys.length === 0) return;
  await store.set('layoutReserves', next);
  keys.forEach((key) => storage.removeItem(key));
};
