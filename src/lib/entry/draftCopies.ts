/**
 * Unsaved entries lie in the browser's own storage, which it writes late: a forced end takes the last
 * words, and can bring back what was over. Their copies in the journal know better.
 */
import type { Journal } from '#lib/data/journal.ts';
import type { DraftState, KeptDraft } from '#lib/data/entries/keptDrafts.ts';

export type DraftCopies = Pick<Journal['entries'], 'keptDrafts' | 'keepDraft' | 'endDraft'>;

const WRITE_EVERY_MS = 1000;

const waiting = new Map<string, () => Promise<void>>();
let timer: ReturnType<typeof setTimeout> | undefined;

const writeNow = () => {
  clearTimeout(timer);
  timer = undefined;
  // What the journal can't take still lies in its slot.
  for (const write of waiting.values()) write().catch(() => undefined);
  waiting.clear();
};
document.addEventListener('visibilitychange', writeNow);

export const copySoon = (copies: DraftCopies, draft: KeptDraft) => {
  waiting.set(draft.id, () => copies.keepDraft(draft));
  timer ??= setTimeout(writeNow, WRITE_EVERY_MS);
};

/** The journal may have been closing when they ended: it is told when it is read again. */
const over = new Map<string, DraftState>();

export const endCopy = (copies: DraftCopies, state: DraftState, { isSaved = false } = {}) => {
  waiting.delete(state.id);
  over.set(state.id, state);
  // A save has ended it already.
  if (!isSaved) copies.endDraft(state).catch(() => undefined);
};

/** Without an answer, the slots count as they are. */
export const readCopies = async (copies: DraftCopies): Promise<KeptDraft[]> => {
  const kept = await copies.keptDrafts().catch((): KeptDraft[] => []);
  return kept.map((draft) => {
    const ended = over.get(draft.id);
    if (draft.sealed === null || !ended) return draft;
    endCopy(copies, ended);
    return { ...ended, sealed: null };
  });
};
