/** The journal as a screen finds it, open and with its vocabulary read, but in memory. */
import { attachJournal, journalIsOpen } from '#lib/data/journal.ts';
import { makeJournalRegistry, type JournalAreas } from '#lib/data/journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { loadReferenceData } from '#lib/data/referenceData.svelte.ts';
import { openTestJournal } from '#lib/data/schema/openTestJournal.ts';

/** `watch` gets hold of the areas before the journal is built over them. */
export const openJournal = async (watch = (_: JournalAreas) => {}) => {
  const files = makeMemoryPhotoStore();
  const db = await openTestJournal();
  const registry = makeJournalRegistry(db, files);
  await loadReferenceData(registry.areas);
  watch(registry.areas);
  attachJournal(registry);
  journalIsOpen();
  return { areas: registry.areas, db, files };
};
