/** Writes the copies of unsaved entries into the journal: see `keptDrafts.ts`. */
import type { Journal } from '#lib/data/journal.ts';
import type { DraftState, KeptDraft } from '#lib/data/entries/keptDrafts.ts';

export type DraftCopies = Pick<Journal['entries'], 'keptDrafts' | 'keepDraft' | 'endDraft'>;

const WRITE_EVERY_MS = 1000;

const waiting = new Map<string, () => Promise<void>>();
let timer: ReturnType<typeof setTimeout> | undefined;

const writeNow = () => {
  clearTimeout(timer);
  timer = undefined;
  // A draft that the journal can't take still lies in the browser's storage.
  for (const write of waiting.values()) write().catch(() => undefined);
  waiting.clear();
};
document.addEventListener('visibilitychange', writeNow);

export const copySoon = (copies: DraftCopies, draft: KeptDraft) => {
  waiting.set(draft.id, () => copies.keepDraft(draft));
  timer ??= setTimeout(writeNow, WRITE_EVERY_MS);
};

export const endCopy = (copies: DraftCopies, state: DraftState) => {
  waiting.delete(state.id);
  copies.endDraft(state).catch(() => undefined);
};
