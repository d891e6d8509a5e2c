/**
 * The journal as a whole: everything in it for a backup, and a backup put in its place or merged. Where to
 * read on:
 *
 * - What a journal holds: `archiveSections.ts` lists its collections, `sections/` describes each of them, and
 *   `rows/` reads, checks and writes the records of any.
 * - How a backup comes in: `restoreArchive.ts`, and `merge/mergeJournal.ts` where a journal is here already.
 * - How a file is built: `src/lib/backup/archive/archivePassword.ts` puts it together, from `archiveHeader.ts` in
 *   the clear, `sealedChunks.ts`, and `archiveBody.ts` in them.
 * - How a file reaches the person: `fileDelivery.ts`.
 * - What another diary exports: `daylio/`.
 */
import { archiveFileNames } from '../photos/attachmentClaims.ts';
import { readPrefRow, writePrefRow } from '../tables/prefRows.ts';
import { readJournalSections, type ArchiveJournal } from './archiveSections.ts';
import { readJournalHere } from './daylio/journalHere.ts';
import { importLog } from './sections/importLog.ts';
import { noteSentBackup } from './sentBackups.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';
import type { DaylioBackupPreview } from './daylio/backupImport.ts';
import type { NormalizePhoto } from './daylio/commitImports.ts';
import type { DaylioCsvPreview } from './daylio/csvImport.ts';
import type { MediaFiles } from './mediaFileBatches.ts';
import type { ArchiveInput, OnRestoreProgress } from './restoreArchive.ts';

export interface ArchiveSnapshot extends MediaFiles {
  readonly journal: ArchiveJournal;
}

/** Stored beside the preferences: the password stays on this device, whatever is restored. */
const PASSWORD_KEY = 'webBackupPassword';

let lastImport: Promise<unknown> = Promise.resolve();

/**
 * Restores, merges and imports take turns. Each stores its files before their rows, and removes them again
 * if it fails: another one might have counted on them. All sessions share this queue, since a lock may hold
 * an import up until the next session.
 */
const inTurn = <Result>(run: () => Promise<Result>): Promise<Result> => {
  const running = lastImport.then(run);
  lastImport = running.catch(() => undefined);
  return running;
};

/** The same letter can be typed in several ways, such as "ó" as one sign or as two. */
const asStored = (password: string) => password.normalize('NFC');

export const makeArchiveArea = (db: DatabaseDriver, files: PhotoStore) => {
  // This module is large, and few sessions need it.
  const restore = async (
    mode: 'replace' | 'merge',
    archive: ArchiveInput,
    onProgress?: OnRestoreProgress,
  ) => {
    const { restoreArchive } = await import('./restoreArchive.ts');
    await inTurn(() => restoreArchive({ db, files }, mode, archive, onProgress));
  };

  const readBackupPassword = async () => (await readPrefRow<string>(db, PASSWORD_KEY)) ?? null;

  return {
    /** The rows are of one moment. Files are read later, as they are asked for. */
    async snapshot(): Promise<ArchiveSnapshot> {
      noteSentBackup();
      const journal = await db.readSnapshot(readJournalSections);
      const names = [...archiveFileNames(journal)];
      const sizes = files.sizeMany
        ? await files.sizeMany(names)
        : await Promise.all(names.map((name) => files.size(name)));
      return {
        journal,
        // Files may be missing, or empty after a crash. Their size is below zero then, since the seal is
        // missing, too. The backup leaves them out.
        files: names.flatMap((name, index) => {
          const length = sizes[index] ?? -1;
          return length < 0 ? [] : [{ name, length }];
        }),
        readFile: (name) => files.read(name),
        readFiles: files.readMany && ((wanted) => files.readMany!(wanted)),
      };
    },

    replace: (archive: ArchiveInput, onProgress?: OnRestoreProgress): Promise<void> =>
      restore('replace', archive, onProgress),
    merge: (archive: ArchiveInput, onProgress?: OnRestoreProgress): Promise<void> =>
      restore('merge', archive, onProgress),

    // What another diary has exported

    async previewDaylioImport(csv: string) {
      const { previewDaylioCsv } = await import('./daylio/csvImport.ts');
      return previewDaylioCsv(csv, await readJournalHere(db));
    },

    /** The history of imports lists the import by its `receipt`: a caller that got no answer looks there. */
    async commitDaylioImport(
      preview: DaylioCsvPreview,
      onProgress?: OnRestoreProgress,
      receipt?: string,
    ) {
      const { commitDaylioCsv } = await import('./daylio/commitImports.ts');
      return inTurn(() => commitDaylioCsv({ db, files }, preview, onProgress, receipt));
    },

    async previewDaylioBackupImport(backup: Uint8Array) {
      const { previewDaylioBackup } = await import('./daylio/backupImport.ts');
      return previewDaylioBackup(backup, await readJournalHere(db));
    },

    async commitDaylioBackupImport(
      preview: DaylioBackupPreview,
      normalizePhoto: NormalizePhoto,
      onProgress?: OnRestoreProgress,
      receipt?: string,
    ) {
      const { commitDaylioBackup } = await import('./daylio/commitImports.ts');
      return inTurn(() =>
        commitDaylioBackup({ db, files }, preview, normalizePhoto, onProgress, receipt),
      );
    },

    /** Newest first. */
    importLog: async () => (await importLog.read(db)).reverse(),

    // The password of backups that are written by themselves

    readBackupPassword,
    hasBackupPassword: async () => (await readBackupPassword()) !== null,
    backupPasswordMatches: async (typed: string) =>
      (await readBackupPassword()) === asStored(typed),

    setBackupPassword: (password: string) => writePrefRow(db, PASSWORD_KEY, asStored(password)),
  };
};
