/** The journal as a whole: everything in it for a backup, and a backup put in its place or merged. */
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

/** No preference: it stays on this device, whatever is restored. */
const PASSWORD_KEY = 'webBackupPassword';

let lastImport: Promise<unknown> = Promise.resolve();

/**
 * Imports take turns, whoever begins them: their files are there before their rows, and one that breaks
 * off would take away what another has found in the store. One that a lock has held up goes on with the
 * next session, which has an area of its own.
 */
const inTurn = <Result>(run: () => Promise<Result>): Promise<Result> => {
  const running = lastImport.then(run);
  lastImport = running.catch(() => undefined);
  return running;
};

/** However its letters were typed. */
const asStored = (password: string) => password.normalize('NFC');

export const makeArchiveArea = (db: DatabaseDriver, files: PhotoStore) => {
  // Its module is large, and only needed for what follows a choice of the person.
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
        // A thumbnail may never have been made, and a crash may have emptied a file: then its size is
        // below nothing, since the seal is missing, too. The rest can be saved without them.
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
    /** For whoever got no answer. */
    async hasReceipt(receipt: string): Promise<boolean> {
      const restoring = await import('./restoreArchive.ts');
      return restoring.hasReceipt(db, receipt);
    },

    // What another diary has exported

    async previewDaylioImport(csv: string) {
      const { previewDaylioCsv } = await import('./daylio/csvImport.ts');
      return previewDaylioCsv(csv, await readJournalHere(db));
    },

    /** The history of imports names it by its `receipt`, for whoever got no answer. */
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
