/** Finds unsaved work on entries, for the editor and for the start of the app. */
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { nextDataKey } from '#lib/lock/session/openJournal.ts';
import { createLocalEntryDraftStore } from './entryDraftStore.ts';

export const openUnsavedEntries = () =>
  createLocalEntryDraftStore({
    getKey: nextDataKey,
    isOver: ({ id, uuid }) => journal.entries.isDraftOver({ id, uuid }),
    copies: journal.entries,
  });

/**
 * The address of words that were never saved. When the app has ended in the evening, nobody looks for their
 * words on that day the next morning, nor in an entry that shows what it said before. A new entry may also hold all
 * else but a mere face.
 */
export const findUnsavedWords = async (): Promise<string | undefined> => {
  const today = todayEpochDay();
  const kept = await openUnsavedEntries().read((draft) => {
    const { id, epochDay, note, tags, dims, addedMedia, begun } = draft;
    const hasWords = note.trim() !== '';
    if (id !== undefined) return hasWords && note !== begun?.note;
    const holdsMore = tags.length > 0 || Object.keys(dims).length > 0 || Boolean(addedMedia);
    return epochDay < today && (hasWords || holdsMore);
  });
  if (kept?.id === undefined) return kept ? `/entry/new/${kept.epochDay}` : undefined;
  const entry = await journal.entries.getEntry(kept.id);
  // The entry may lie in the trash, or have been saved just before the journal closed.
  return entry && entry.note !== kept.note ? `/entry/${kept.id}` : undefined;
};
