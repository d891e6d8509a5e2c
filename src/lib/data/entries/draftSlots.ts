/**
 * Unsaved entries in the browser's own storage, each sealed in a slot whose name tells nothing of it. Code
 * that empties the journal calls `emptyDraftSlots`, too.
 */
import { reachableStorage } from '../rules/reachableStorage.ts';

const FIRST_SLOT = 'tavelind-entry-draft';

/**
 * Drafts that the browser's storage refuses. They stay for as long as this page does: a lock must not take
 * them.
 */
const refused = new Map<string, string>();

export const draftSlots = (): string[] => {
  const names = [...Object.keys(reachableStorage() ?? {}), ...refused.keys()];
  return [...new Set(names)].filter((name) => name.startsWith(FIRST_SLOT)).sort();
};

export const freeDraftSlot = (): string => {
  const taken = draftSlots();
  let slot = FIRST_SLOT;
  for (let number = 2; taken.includes(slot); number += 1) slot = `${FIRST_SLOT}-${number}`;
  return slot;
};

export const readDraftSlot = (slot: string) =>
  refused.get(slot) ?? reachableStorage()?.getItem(slot);

export const fillDraftSlot = (slot: string, sealed: string) => {
  try {
    localStorage.setItem(slot, sealed);
    refused.delete(slot);
  } catch {
    refused.set(slot, sealed);
  }
};

export const emptyDraftSlot = (slot: string) => {
  refused.delete(slot);
  reachableStorage()?.removeItem(slot);
};

export const emptyDraftSlots = () => draftSlots().forEach(emptyDraftSlot);
