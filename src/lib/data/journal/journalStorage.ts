/**
 * What code outside of `data/` needs to open, lock, erase or survey the journal's files: it may not import
 * `data/sqlite/` itself.
 */
export { createJournalDriver, JOURNAL_FILE_NAME } from '../sqlite/journalDriver.ts';
export { deleteNativeJournal, surveyNativeJournal } from '../sqlite/nativeDriver.ts';
export { migrateToLatest } from '../schema/migrations.ts';
export { openJournalDatabase, runHousekeeping } from './openPipeline.ts';
export { poolDirectoryName } from '../sqlite/poolDirectory.ts';
export { giveUpSpareRoom, keepSpareRoom, withSpareRoom } from '../sqlite/spareRoom.ts';
export {
  assertFilesCanBeMade,
  isNotFound,
  legacyJournalFilesPresent,
  windowCannotKeepFiles,
} from '../sqlite/storageProbes.ts';
export { discardPrewarmedWorker, prewarmDatabaseWorker } from '../sqlite/workerConnection.ts';
export { beginJournalWrite } from '../sqlite/writeActivity.ts';
export { bytesToHex } from '../sqlite/driver.ts';
export type { DatabaseDriver, DatabaseFileOps } from '../sqlite/driver.ts';
