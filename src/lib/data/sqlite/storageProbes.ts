/** Looks at the browser's private file area before any journal opens. */
import { JOURNAL_FILE_NAME } from './journalDriver.ts';

/** An earlier layout kept these at the root; now the journal lies in a folder of its own. */
const LEGACY_JOURNAL_FILES = [
  JOURNAL_FILE_NAME,
  `${JOURNAL_FILE_NAME}.pre-migration-backup`,
  `${JOURNAL_FILE_NAME}-journal`,
  `${JOURNAL_FILE_NAME}-wal`,
  `${JOURNAL_FILE_NAME}-shm`,
  'conversion.json',
];

export const isNotFound = (error: unknown) =>
  error instanceof Error && error.name === 'NotFoundError';

export const legacyJournalFilesPresent = async (
  directory?: FileSystemDirectoryHandle,
): Promise<boolean> => {
  const root = directory ?? (await navigator.storage.getDirectory());
  for (const name of LEGACY_JOURNAL_FILES) {
    try {
      await root.getFileHandle(name);
      return true;
    } catch (error) {
      if (!isNotFound(error)) throw error;
    }
  }
  return false;
};

/**
 * On a full or failing device a browser may say that there are no files at all (December 2026). It can't
 * make a new file then, either: where this works, there really are none.
 */
export const assertFilesCanBeMade = async () => {
  const root = await navigator.storage.getDirectory();
  await root.getFileHandle('trial', { create: true });
  await root.removeEntry('trial');
};

/** A private window offers the file area, but doesn't open it. */
export const windowCannotKeepFiles = async (): Promise<boolean> => {
  if (!navigator.storage?.getDirectory) return false;
  return navigator.storage.getDirectory().then(
    () => false,
    () => true,
  );
};
