/** The journal as a screen finds it, open and with its vocabulary read, but in memory. */
import { attachJournal, journalIsOpen } from '#lib/data/journal.ts';
import { makeJournalRegistry, type JournalAreas } from '#lib/data/journal/journalRegistry.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { loadReferenceData } from '#lib/data/referenceData.svelte.ts';
import { openTestJournal } from '#lib/data/schema/openTestJournal.ts';

interface Preparation {
  /** Writes what the journal already holds when it opens. */
  readonly hold?: (areas: JournalAreas) => Promise<unknown>;
  /** Gets hold of the areas before the journal is built over them. */
  readonly watch?: (areas: JournalAreas) => void;
}

export const openJournal = async ({ hold, watch }: Preparation = {}) => {
  // What the last journal still had to write goes there.
  runSessionResetHooks();
  const files = makeMemoryPhotoStore();
  const db = await openTestJournal();
  const registry = makeJournalRegistry(db, files);
  await hold?.(registry.areas);
  await loadReferenceData(registry.areas);
  watch?.(registry.areas);
  attachJournal(registry);
  journalIsOpen();
  return { ...registry, db, files };
};
