/**
 * Keeps unsaved work on the device, so that a lock, a crash or a reload doesn't take it. It lies
 * outside the journal, sealed under the journal's own key, until its own editor has saved or
 * discarded it.
 */
import { decodeBase64, encodeBase64 } from '#lib/data/rules/base64.ts';
import {
  draftSlots,
  emptyDraftSlot,
  fillDraftSlot,
  freeDraftSlot,
  readDraftSlot,
} from '#lib/data/entries/draftSlots.ts';
import { openSealedBytes, sealBytes } from '#lib/data/rules/sealedBytes.ts';
import { isEntryDraftSnapshot, type EntryDraftSnapshot } from './entryDraftSnapshot.ts';

export interface LocalEntryDraftStore {
  /** Gives the work that belongs to this editor; from then on the editor may change or drop it. */
  read(belongsHere: (kept: EntryDraftSnapshot) => boolean): Promise<EntryDraftSnapshot | null>;
  write(snapshot: EntryDraftSnapshot): Promise<void>;
  clear(): void;
}

interface DraftStoreInputs {
  /** Waits while the journal is locked. */
  getKey(): Promise<Uint8Array>;
  /** The work was saved after all, or its entry is gone for good. */
  isOver(kept: EntryDraftSnapshot): Promise<boolean>;
}

const purpose = new TextEncoder().encode('tavelind-entry-draft');

const openSnapshot = async (key: Uint8Array, sealed: string) => {
  try {
    const plaintext = await openSealedBytes(key, decodeBase64(sealed), purpose);
    const snapshot: unknown = JSON.parse(new TextDecoder().decode(plaintext));
    return isEntryDraftSnapshot(snapshot) ? snapshot : null;
  } catch {
    return null;
  }
};

export const createLocalEntryDraftStore = ({
  getKey,
  isOver,
}: DraftStoreInputs): LocalEntryDraftStore => {
  let sequence = 0;
  let own: { readonly slot: string; readonly sealed: string } | undefined;

  /** What another editor or tab has put there since isn't this one's to change. */
  const ownSlot = () => (own && readDraftSlot(own.slot) === own.sealed ? own.slot : undefined);

  return {
    async read(belongsHere) {
      const key = await getKey();
      let found: EntryDraftSnapshot | null = null;
      for (const slot of draftSlots()) {
        const sealed = readDraftSlot(slot);
        const kept = sealed && (await openSnapshot(key, sealed));
        if (!kept) continue;
        if (await isOver(kept).catch(() => false)) {
          if (readDraftSlot(slot) === sealed) emptyDraftSlot(slot);
        } else if (!found && belongsHere(kept)) {
          found = kept;
          own = { slot, sealed };
        }
      }
      return found;
    },

    async write(snapshot) {
      sequence += 1;
      const turn = sequence;
      try {
        const key = await getKey();
        const text = new TextEncoder().encode(JSON.stringify(snapshot));
        const sealed = encodeBase64(await sealBytes(key, text, purpose));
        if (turn !== sequence) return;
        const slot = ownSlot() ?? freeDraftSlot();
        fillDraftSlot(slot, sealed);
        own = { slot, sealed };
      } catch {
        // What was kept before stays.
      }
    },

    clear() {
      sequence += 1;
      const slot = ownSlot();
      if (slot) emptyDraftSlot(slot);
      own = undefined;
    },
  };
};
