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
import { randomUuid } from '#lib/data/tables/recordIdentity.ts';
import type { DraftState, KeptDraft } from '#lib/data/entries/keptDrafts.ts';
import { copySoon, endCopy, type DraftCopies } from './draftCopies.ts';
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
  readonly copies: DraftCopies;
}

interface OwnDraft {
  readonly slot: string;
  readonly sealed: string;
  readonly state: DraftState | undefined;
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

/**
 * After the app was killed, the browser's storage may hold older words than the journal, or none, or a
 * draft that is over. The journal knows better.
 */
const settleSlots = async (key: Uint8Array, copies: DraftCopies) => {
  // Without an answer, the slots count as they are.
  const kept = await copies.keptDrafts().catch((): KeptDraft[] => []);
  const copied = new Map(kept.map((copy) => [copy.id, copy]));
  for (const slot of draftSlots()) {
    const sealed = readDraftSlot(slot);
    const state = sealed && (await openSnapshot(key, sealed))?.state;
    const copy = state && copied.get(state.id);
    if (!copy) continue;
    copied.delete(state.id);
    if (readDraftSlot(slot) !== sealed) continue;
    if (copy.sealed === null && copy.count >= state.count) emptyDraftSlot(slot);
    if (copy.sealed !== null && copy.count > state.count) fillDraftSlot(slot, copy.sealed);
  }
  for (const { sealed } of copied.values()) {
    if (sealed && (await openSnapshot(key, sealed))) fillDraftSlot(freeDraftSlot(), sealed);
  }
};

export const createLocalEntryDraftStore = ({
  getKey,
  isOver,
  copies,
}: DraftStoreInputs): LocalEntryDraftStore => {
  let sequence = 0;
  let own: OwnDraft | undefined;

  /** Undefined once another editor or tab has written to the slot: this editor must leave that alone. */
  const stillOwn = () => (own && readDraftSlot(own.slot) === own.sealed ? own : undefined);

  const drop = ({ slot, state }: OwnDraft) => {
    emptyDraftSlot(slot);
    if (state) endCopy(copies, state);
  };

  return {
    async read(belongsHere) {
      const key = await getKey();
      await settleSlots(key, copies);
      let found: EntryDraftSnapshot | null = null;
      for (const slot of draftSlots()) {
        const sealed = readDraftSlot(slot);
        const kept = sealed && (await openSnapshot(key, sealed));
        if (!kept) continue;
        const { state } = kept;
        if (await isOver(kept).catch(() => false)) {
          if (readDraftSlot(slot) === sealed) drop({ slot, sealed, state });
        } else if (!found && belongsHere(kept)) {
          found = kept;
          own = { slot, sealed, state };
        }
      }
      return found;
    },

    async write(snapshot) {
      sequence += 1;
      const turn = sequence;
      const before = stillOwn();
      const { id, count } = before?.state ?? { id: randomUuid(), count: 0 };
      const state = { id, count: count + 1 };
      try {
        const key = await getKey();
        const text = new TextEncoder().encode(JSON.stringify({ ...snapshot, state }));
        const sealed = encodeBase64(await sealBytes(key, text, purpose));
        if (turn !== sequence) return;
        // Another editor has taken the slot meanwhile, and the copy with it.
        if (stillOwn() !== before) return await this.write(snapshot);
        const slot = before?.slot ?? freeDraftSlot();
        fillDraftSlot(slot, sealed);
        own = { slot, sealed, state };
        copySoon(copies, { ...state, sealed, entryId: snapshot.id });
      } catch {
        // The version that was kept before stays.
      }
    },

    clear() {
      sequence += 1;
      const current = stillOwn();
      if (current) drop(current);
      own = undefined;
    },
  };
};
