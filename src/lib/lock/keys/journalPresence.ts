/** Whether this device holds a journal already: a first setup must never write over one. */
import {
  isNotFound,
  JOURNAL_FILE_NAME,
  legacyJournalFilesPresent,
  poolDirectoryName,
  surveyNativeJournal,
} from '#lib/data/journal/journalStorage.ts';
import { photoFileNames } from '#lib/data/photos/photoStore.ts';
import { bootMirrorExists } from '#lib/data/prefs/bootCache.ts';
import { isNative } from '#lib/native/platform.ts';
import { queueCredentialOperation } from './credentialLock.ts';
import { deviceBoundFileExists } from './deviceKeyFile.ts';
import { nativeKeystore } from './keystoreBridge.ts';
import { keystoreExists } from './keystoreFile.ts';
import { recoveryFiles } from './recoveryFiles.ts';

export class JournalAlreadyExistsError extends Error {
  override readonly name = 'JournalAlreadyExistsError';

  constructor() {
    super('a journal already exists; setup must return to its unlock flow');
  }
}

export const journalPoolPresent = async () => {
  try {
    const root = await navigator.storage.getDirectory();
    await root.getDirectoryHandle(poolDirectoryName(JOURNAL_FILE_NAME));
    return true;
  } catch (error) {
    if (isNotFound(error)) return false;
    throw error;
  }
};

export const journalExists = async (): Promise<boolean> => {
  if (await keystoreExists()) return true;
  if (isNative()) {
    const { hasKey } = await nativeKeystore.status();
    return hasKey || (await surveyNativeJournal(JOURNAL_FILE_NAME)).exists;
  }
  return (
    (await deviceBoundFileExists()) ||
    (await legacyJournalFilesPresent()) ||
    (await journalPoolPresent())
  );
};

/** From a setup on this page until its journal has opened: that one starts empty. */
let beginning = false;

export const journalHasBegun = () => {
  beginning = false;
};

/**
 * Whether a journal has been open here: only then are there a mirror of its preferences, files of
 * its entries or a recovery key. A setup that was cut short has left none of them.
 */
export const journalWasHere = async (): Promise<boolean> =>
  !beginning &&
  (bootMirrorExists() ||
    (await recoveryFiles.active.readText()) !== null ||
    (await photoFileNames()).length > 0);

/** Looks under the lock, so that of two tabs only one sets up. */
export const setUpNewJournal = <Result>(setUp: () => Promise<Result>): Promise<Result> =>
  queueCredentialOperation(async () => {
    if (await journalExists()) throw new JournalAlreadyExistsError();
    // An erase that was cut short may have left recovery keys, which would seem to belong to this journal.
    await recoveryFiles.pending.remove();
    await recoveryFiles.active.remove();
    beginning = true;
    return setUp();
  });
