/**
 * The folder that backups go to, what this device has written there, and how far it has read what
 * others wrote. Browsers keep a folder only in a database of their own.
 */
import type { FolderMergeResult } from '../archive/foreignArchive.ts';

const DATABASE = 'tavelind-backup-destination';
const STORE = 'destination';

export interface BackupDestination {
  readonly folder: FileSystemDirectoryHandle;
  /** Tells this choice from a later one, also of the same folder. */
  readonly pickedAt: number;
  readonly lastSuccessAt: number | null;
  /** The backups that this device has written there, the newest last. */
  readonly written: readonly string[];
  /** The backup that the app is writing. After a sudden end of the app, it is half a file. */
  readonly unfinished: string | null;
  readonly lastFailure: { readonly at: number; readonly kind: FolderFailureKind } | null;
}

export type FolderFailureKind = 'failed' | 'lost-access';

/** Which backups of other devices were looked at, each by its date and name. */
export interface FolderSyncPosition {
  readonly seen?: readonly string[];
  /** Backups that this device's password didn't open. */
  readonly refused?: readonly string[];
}

export interface FolderSyncRecord {
  readonly enabled: boolean;
  readonly position: FolderSyncPosition;
  /** The last merge that there was something for. */
  readonly last: { readonly outcome: FolderMergeResult; readonly at: number } | null;
  readonly pickedAt: number;
}

interface Records {
  readonly folder: BackupDestination | null;
  readonly sync: FolderSyncRecord;
}

const START: FolderSyncPosition = {};
const NO_SYNC: FolderSyncRecord = { enabled: false, position: START, last: null, pickedAt: 0 };

/** What a full device could not store. It counts until the app ends. */
let unstored: BackupDestination | undefined;

export const loadBackupDestination = async () => {
  const { folder } = await access();
  return folder?.pickedAt === unstored?.pickedAt ? (unstored ?? folder) : folder;
};
export const loadFolderSync = async () => (await access()).sync;

/** The folder that the person has just picked. */
export const saveBackupDestination = async (
  folder: FileSystemDirectoryHandle,
): Promise<BackupDestination> => {
  const pickedAt = Date.now();
  const before = await loadBackupDestination();
  // Whoever picks the same folder again still has this device's backups there.
  const isSame = await before?.folder.isSameEntry(folder).catch(() => false);
  const destination: BackupDestination = {
    folder,
    pickedAt,
    lastSuccessAt: null,
    written: (isSame && before?.written) || [],
    unfinished: (isSame && before?.unfinished) || null,
    lastFailure: null,
  };
  await access(({ sync }) => ({
    folder: destination,
    sync: { ...sync, position: START, pickedAt },
  }));
  return destination;
};

export const setFolderSyncEnabled = async (enabled: boolean) =>
  (await access(({ sync }) => ({ sync: { ...sync, enabled } }))).sync;

/** For a new password: it may open what the old one could not. */
export const retryRefusedMerge = () =>
  access(({ sync }) => ({ sync: { ...sync, position: { seen: sync.position.seen } } }));

/** A folder that was picked during the merge is still to be read from its start. */
export const recordFolderSyncOutcome = async (
  pickedAt: number,
  position: FolderSyncPosition,
  /** Left out where the record keeps its own. */
  last?: FolderSyncRecord['last'],
) => {
  const { sync } = await access(({ sync }) => ({
    sync: {
      ...sync,
      last: last === undefined ? sync.last : last,
      position: sync.pickedAt === pickedAt ? position : sync.position,
    },
  }));
  return sync;
};

const listeners = new Set<() => void>();

/** Runs after every backup and every merge that left something to tell. Answers with its end. */
export const onFolderBackupChange = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

export const tellFolderBackupChange = () => listeners.forEach((listener) => listener());

export const recordBackupSuccess = (
  destination: BackupDestination,
  lastSuccessAt: number,
  written: readonly string[],
) => note(destination, { lastSuccessAt, written, unfinished: null, lastFailure: null });

/** A folder that stays out of reach counts from when it was first missed. */
export const recordBackupFailure = async (
  destination: BackupDestination,
  kind: FolderFailureKind,
  at: number,
) =>
  kind === 'lost-access' && destination.lastFailure?.kind === kind
    ? destination
    : note(destination, { lastFailure: { at, kind } });

const note = async (destination: BackupDestination, changes: Partial<BackupDestination>) => {
  try {
    unstored = undefined;
    return await update(destination, changes);
  } catch (error) {
    console.warn('could not note the backup in the folder record', error);
    unstored = { ...destination, ...changes };
    return unstored;
  } finally {
    tellFolderBackupChange();
  }
};

export const recordUnfinishedBackup = (destination: BackupDestination, unfinished: string) =>
  update(destination, { unfinished });

/** Changes nothing when the person has picked or given up the folder meanwhile. */
const update = async (
  destination: BackupDestination,
  changes: Partial<BackupDestination>,
): Promise<BackupDestination> => {
  const { folder } = await access(({ folder }) =>
    folder?.pickedAt === destination.pickedAt ? { folder: { ...folder, ...changes } } : {},
  );
  return folder ?? destination;
};

export const forgetBackupDestination = () =>
  new Promise<void>((resolve, reject) => {
    if (!globalThis.indexedDB) return resolve();
    const request = indexedDB.deleteDatabase(DATABASE);
    request.onsuccess = () => resolve();
    request.onerror = () =>
      reject(request.error ?? new Error('could not delete the backup destination store'));
  });

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => {
      const database = request.result;
      database.onversionchange = () => database.close();
      resolve(database);
    };
    request.onerror = () =>
      reject(request.error ?? new Error('could not open the backup destination store'));
  });

/** Reads both records and writes what `change` makes of them, as one step. */
const access = async (change?: (stored: Records) => Partial<Records>): Promise<Records> => {
  const database = await openDatabase();
  try {
    return await new Promise((resolve, reject) => {
      const transaction = database.transaction(STORE, change ? 'readwrite' : 'readonly');
      const store = transaction.objectStore(STORE);
      const folder = store.get('folder');
      const sync = store.get('folder-sync');
      let records: Records;
      sync.onsuccess = () => {
        const stored = {
          folder: (folder.result as BackupDestination | undefined) ?? null,
          sync: { ...NO_SYNC, ...(sync.result as FolderSyncRecord | undefined) },
        };
        const changed = change?.(stored) ?? {};
        if (changed.folder) store.put(changed.folder, 'folder');
        if (changed.sync) store.put(changed.sync, 'folder-sync');
        records = { ...stored, ...changed };
      };
      transaction.oncomplete = () => resolve(records);
      transaction.onabort = () =>
        reject(transaction.error ?? new Error('the backup destination store failed'));
    });
  } finally {
    database.close();
  }
};
