/** A journal of the measurements' own, opened the way the app opens its. */
import { attachJournal, journal, journalIsClosing, journalIsOpen } from '#lib/data/journal.ts';
import { makeJournalFacade, makeJournalRegistry } from '#lib/data/journal/journalRegistry.ts';
import { openJournalDatabase, prewarmDatabaseWorker } from '#lib/data/journal/journalStorage.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { loadReferenceData } from '#lib/data/referenceData.svelte.ts';
import { SessionGate } from '#lib/data/journal/sessionGate.ts';
import { createWebDriver } from '#lib/data/sqlite/webDriver.ts';
import type { DatabaseDriver } from '#lib/data/journal/journalStorage.ts';
import type { SqlParameters } from '#lib/data/sqlite/driver.ts';
import type { PhotoStore } from '#lib/data/photos/photoStore.ts';

const FILE_NAME = 'measured.sqlite3';
const key = new Uint8Array(32).fill(7);

const connection = new SessionGate<DatabaseDriver>();

/** The app loads the engine while the person still types the PIN. */
export const prewarm = () => prewarmDatabaseWorker(FILE_NAME);

/** The engine has no part in media files: where nobody reads them, their bytes stay in memory. */
export const openJournal = async (files: PhotoStore = makeMemoryPhotoStore()) => {
  const { driver, fileOps } = createWebDriver(FILE_NAME, key);
  const result = await openJournalDatabase({
    createDriver: () => driver,
    fileOps,
    async loadReferenceData() {
      const { areas, commands } = makeJournalRegistry(driver, files);
      await commands.reconcileBuiltIns({ unlessCurrent: true });
      await loadReferenceData(areas);
    },
    // The app does this once its first screen stands.
    scheduleHousekeeping: () => {},
  });
  if (result.phase === 'error') throw result.error;
  attachJournal(makeJournalRegistry(makeJournalFacade(connection), files));
  connection.open(driver);
  journalIsOpen();
};

export const closeJournal = async () => {
  const driver = await connection.next();
  await journalIsClosing();
  await connection.close();
  await driver.close();
};

/** Any statement that may write empties the cache of earlier answers. */
export const forgetAnswers = async () => (await connection.next()).exec('SELECT 1');

export const execute = async (sql: string) => (await connection.next()).exec(sql);

export interface Write {
  readonly sql: string;
  readonly params: SqlParameters;
}

export const writeAgain = async (writes: readonly Write[]) =>
  (await connection.next()).transaction(async (scope) => {
    for (const { sql, params } of writes) await scope.run(sql, params);
  });

export { journal };
