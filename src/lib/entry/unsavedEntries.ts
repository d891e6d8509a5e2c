/** Finds unsaved work on entries, for the editor and for the start of the app. */
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { nextDataKey } from '#lib/lock/session/openJournal.ts';
import { createLocalEntryDraftStore } from './entryDraftStore.ts';
import { countFeltRegions } from './entrySections.ts';

export const openUnsavedEntries = () =>
  createLocalEntryDraftStore({
    getKey: nextDataKey,
    isOver: ({ id, uuid }) => journal.entries.isDraftOver({ id, uuid }),
    copies: journal.entries,
  });

/**
 * The address of words that were never saved. When the app has ended in the evening, nobody looks for their
 * words on that day the next morning, nor in an entry that shows what it said before. A new entry is
 * missed without words, too, unless it holds only a face.
 */
export const findUnsavedWords = async (): Promise<string | undefined> => {
  const today = todayEpochDay();
  const kept = await openUnsavedEntries().read((draft) => {
    const { id, epochDay, note, begun } = draft;
    const hasWords = note.trim() !== '';
    if (id !== undefined) return hasWords && note !== begun?.note;
    const others = [
      draft.tags.length,
      Object.keys(draft.dims).length,
      countFeltRegions(draft.bodyRegions),
      draft.addedMedia,
      draft.tryoutFeltSense,
      draft.procedureRecovery?.notes,
      draft.doseLogs?.length,
      draft.effectMarkers?.length,
      draft.cycleEvent,
    ];
    return epochDay < today && (hasWords || others.some(Boolean));
  });
  if (kept?.id === undefined) return kept ? `/entry/new/${kept.epochDay}` : undefined;
  const entry = await journal.entries.getEntry(kept.id);
  // The entry may lie in the trash, or have been saved just before the journal closed.
  return entry && entry.note !== kept.note ? `/entry/${kept.id}` : undefined;
};
