/** The backup that each release leaves to those after it, with a record of every kind. */
import load from '@phi-ag/argon2/node';
import { encryptArchive, type ArchiveKeyDeriver } from '#lib/backup/archive/archivePassword.ts';
import { writeImportLog } from '#lib/data/archive/sections/importLog.ts';
import { makeJournalRegistry } from '#lib/data/journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { openTestJournal } from '#lib/data/schema/openTestJournal.ts';
import { fillJournal } from '../fillJournal.ts';

/** Opened at once: it guards nothing. */
const kdf = { memorySize: 256, iterations: 1, parallelism: 1, hashLength: 32 };

/** Of the password "release". The app's own way needs a browser. */
export const deriveReleaseKey: ArchiveKeyDeriver = async (salt, params) => {
  const { hash } = (await load()).hash('release', {
    salt,
    timeCost: params.iterations,
    memoryCost: params.memorySize,
    parallelism: params.parallelism,
    hashLength: params.hashLength,
  });
  return hash;
};

export const writeReleaseBackup = async () => {
  const db = await openTestJournal();
  const { areas } = makeJournalRegistry(db, makeMemoryPhotoStore());
  await fillJournal(areas, 20_000);
  await areas.comfortItems.addItem('Walk');
  await areas.comfortItems.deleteItem((await areas.comfortItems.getItems())[0].id);
  await writeImportLog(db, 'diary', { entries: 1 });
  const contents = await areas.archive.snapshot();
  const preferences = { ...PREFERENCE_DEFAULTS, name: 'Ola', theme: 'dark' } as const;
  return Array.fromAsync(encryptArchive({ ...contents, preferences }, deriveReleaseKey, { kdf }));
};
