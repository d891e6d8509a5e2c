/** Devices with a journal in memory each, which merge each other's backups. */
import { makeJournalRegistry } from '#lib/data/journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { openTestJournal } from '#lib/data/schema/openTestJournal.ts';

/**
 * The photo store is handed out beside the registry that uses it, so a test can look into it
 * directly.
 */
export const openDevice = async () => {
  const db = await openTestJournal();
  const files = makeMemoryPhotoStore();
  return { db, files, ...makeJournalRegistry(db, files) };
};
export type Device = Awaited<ReturnType<typeof openDevice>>;

/** A backup can be received more than once, and later than something else. */
export const packBackup = async ({ areas }: Device) => {
  const { journal, files, readFile } = await areas.archive.snapshot();
  // Kept as text, the journal stays as it was at this moment, whatever the sender changes later.
  const received = JSON.stringify(journal);
  // The bytes are read now too, so a photo that the sender deletes afterwards still arrives.
  const contents = await Promise.all(
    files.map(async ({ name }) => ({ name, bytes: (await readFile(name))! })),
  );
  return {
    // Each call parses a new object, so one receiver can't alter what the next one gets.
    journal: () => JSON.parse(received) as object,
    async *files() {
      // A copy for each delivery: a receiver may change or transfer it, and the backup can still
      // be sent again.
      for (const { name, bytes } of contents) yield { name, bytes: bytes.slice() };
    },
  };
};
export type Backup = Awaited<ReturnType<typeof packBackup>>;

export const receive = (to: Device, backup: Backup, how: 'replace' | 'merge' = 'merge') =>
  to.areas.archive[how]({ journal: backup.journal(), files: backup.files() });

/**
 * Packs at the moment of sending. For a late or repeated delivery, call `packBackup` and `receive`
 * separately.
 */
export const send = async (from: Device, to: Device, how: 'replace' | 'merge' = 'merge') =>
  receive(to, await packBackup(from), how);

/** Both may have written rows in another order. */
export const inAnyOrder = (value: unknown): unknown => {
  // Inner lists are sorted before their parent turns them into text: [2, [3, 1]] becomes ['2',
  // '["1","3"]'].
  if (Array.isArray(value)) return value.map((one) => JSON.stringify(inAnyOrder(one))).sort();
  if (value === null || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([key, held]) => [key, inAnyOrder(held)]));
};
