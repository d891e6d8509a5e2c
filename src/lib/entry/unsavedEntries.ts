/** Where the unsaved work on entries lies, for the editor and for whoever leads back to it. */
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
 * The screen of words that were never saved. Nobody who writes in the evening, and finds the app ended in
 * the morning, looks for their words there; nor in an entry that shows what it said before.
 */
export const findUnsavedWords = async (): Promise<string | undefined> => {
  const today = todayEpochDay();
  const kept = await openUnsavedEntries().read(({ id, epochDay, note, begun }) => {
    const isMissed = id === undefined ? epochDay < today : note !== begun?.note;
    return isMissed && note.trim() !== '';
  });
  if (kept?.id === undefined) return kept ? `/entry/new/${kept.epochDay}` : undefined;
  const isInTrash = !(await journal.entries.getEntry(kept.id));
  return isInTrash ? undefined : `/entry/${kept.id}`;
};
