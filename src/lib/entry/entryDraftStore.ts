/**
 * Keeps unsaved work on the device, so that a lock, a crash or a reload doesn't take it. It lies
 * outside the journal, sealed under the journal's own key.
 */
import { decodeBase64, encodeBase64 } from '#lib/data/rules/base64.ts';
import { openSealedBytes, sealBytes } from '#lib/data/rules/sealedBytes.ts';
import { isEntryDraftSnapshot, type EntryDraftSnapshot } from './entryDraftSnapshot.ts';

const ENTRY_DRAFT_STORAGE_KEY = 'tavelind-entry-draft';

export interface LocalEntryDraftStore {
  read(): Promise<EntryDraftSnapshot | null>;
  write(snapshot: EntryDraftSnapshot): Promise<void>;
  clear(): void;
}

/** The editor that opened last is the only one that may change the slot. */
let newestGeneration = 0;

const purpose = new TextEncoder().encode(ENTRY_DRAFT_STORAGE_KEY);

/** `getKey` waits while the journal is locked. */
export const createLocalEntryDraftStore = (
  getKey: () => Promise<Uint8Array>,
): LocalEntryDraftStore => {
  newestGeneration += 1;
  const generation = newestGeneration;
  let sequence = 0;
  const isNewest = () => generation === newestGeneration;

  return {
    async read() {
      try {
        const key = await getKey();
        const stored = localStorage.getItem(ENTRY_DRAFT_STORAGE_KEY);
        if (!stored) return null;
        const plaintext = await openSealedBytes(key, decodeBase64(stored), purpose);
        const snapshot: unknown = JSON.parse(new TextDecoder().decode(plaintext));
        return isEntryDraftSnapshot(snapshot) ? snapshot : null;
      } catch {
        return null;
      }
    },

    async write(snapshot) {
      if (!isNewest()) return;
      sequence += 1;
      const turn = sequence;
      const isOvertaken = () => !isNewest() || turn !== sequence;
      try {
        const key = await getKey();
        if (isOvertaken()) return;
        const text = new TextEncoder().encode(JSON.stringify(snapshot));
        const sealed = await sealBytes(key, text, purpose);
        if (!isOvertaken()) localStorage.setItem(ENTRY_DRAFT_STORAGE_KEY, encodeBase64(sealed));
      } catch {
        // What was kept before stays.
      }
    },

    clear() {
      if (!isNewest()) return;
      sequence += 1;
      try {
        localStorage.removeItem(ENTRY_DRAFT_STORAGE_KEY);
      } catch {
        // There is nothing to remove, either.
      }
    },
  };
};
