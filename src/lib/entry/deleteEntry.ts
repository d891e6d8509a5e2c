/** Sends an entry to the trash, or away for good, and offers to bring it back. */
import { journal } from '#lib/data/journal.ts';
import { attemptSave } from '#lib/kit/record/saveRunners.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { entryTexts as texts } from './texts.ts';

/** Answers whether the entry has gone. */
export const removeEntry = async (id: number, forever: boolean): Promise<boolean> => {
  try {
    await journal.entries.deleteEntry(id);
    if (forever) await journal.entries.purgeEntry(id);
    return true;
  } catch (error) {
    console.error('could not delete the entry', error);
    showToast(texts.couldNotDelete);
    return false;
  }
};

export const tellEntryRemoved = (id: number, forever: boolean) => {
  if (forever) {
    showToast(kitMessages.deleted, { kind: 'record-deleted' });
    return;
  }
  showToast(texts.movedToTrash, {
    kind: 'trashed',
    actionLabel: texts.restore,
    onAction: () => void restoreEntry(id),
  });
};

/** Answers whether it could be done; an entry that has gone for good meanwhile is told so. */
export const restoreEntry = (id: number) =>
  attemptSave(async () => {
    const answer = await journal.entries.restoreEntry(id);
    const message = answer === 'not-found' ? texts.alreadyRemoved : texts.restored;
    showToast(message, { kind: 'saved' });
  }, texts.couldNotRestore);
