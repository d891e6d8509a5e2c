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

/** Nobody who writes in the evening, and finds the app ended in the morning, looks for their words there. */
export const findUnsavedEarlierDay = async () => {
  const today = todayEpochDay();
  const kept = await openUnsavedEntries().read(
    ({ id, epochDay, note }) => id === undefined && epochDay < today && note.trim() !== '',
  );
  return kept?.epochDay;
};
