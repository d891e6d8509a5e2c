/** Writes a backup into the person's folder, and counts it only once it was read back whole. */
import {
  isScheduledBackupName,
  scheduledBackupFileName,
} from '#lib/data/archive/backupFileNames.ts';
import { journal } from '#lib/data/journal.ts';
import { bytesToHex } from '#lib/data/journal/journalStorage.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { createSha256 } from '#lib/data/rules/sha256.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import type { ArchiveSnapshot } from '#lib/data/archive/archiveArea.ts';
import type { ByteStream } from '#lib/data/archive/byteStreams.ts';
import { decryptArchive, encryptArchive } from '../archive/archivePassword.ts';
import { fileByteStream } from '../archive/archivePicking.ts';
import {
  loadBackupDestination,
  recordBackupFailure,
  recordBackupSuccess,
  recordUnfinishedBackup,
  type BackupDestination,
} from './backupDestination.ts';
import { isLostAccess, queryFolderPermission } from './folderPicker.ts';
import { runOnFolderQueue } from '../schedule/folderQueue.ts';
import { noteBackup } from '../freshness/lastBackup.ts';
import { piecesUnlessStopped, unlessStopped } from '../schedule/stoppable.ts';

export const SCHEDULED_BACKUPS_KEPT = 5;

export type FolderBackupOutcome =
  | {
      readonly outcome: 'ok';
      readonly writtenAt: number;
      readonly fileName: string;
      readonly written: readonly string[];
    }
  | { readonly outcome: 'cancelled' }
  | { readonly outcome: 'lost-access' }
  | { readonly outcome: 'failed'; readonly reason: string };

export interface BackupWatch {
  readonly signal?: AbortSignal;
  /** In bytes of what is sealed. At `total` the file is complete, and about to be read back. */
  readonly onProgress?: (done: number, total: number) => void;
}

interface BackupOptions {
  readonly now?: number;
  readonly watch?: BackupWatch;
}

export interface BackupSource {
  readonly snapshot: ArchiveSnapshot;
  /** When the journal was as the snapshot has it. */
  readonly snapshotAt?: number;
  readonly preferences: Partial<Preferences>;
}

/**
 * Backs the journal up under its saved password, once the folder is free. Every failure is an
 * outcome; the record of the folder comes back as it is from then on.
 */
export const runFolderBackup = (
  destination: BackupDestination,
  { now, watch = {} }: BackupOptions = {},
): Promise<{ readonly result: FolderBackupOutcome; readonly destination: BackupDestination }> =>
  runOnFolderQueue(
    async (signal) => {
      const current = await takeUpDestination(destination);
      const result = await backUp(current, signal, { now, watch });
      return { result, destination: await noteOutcome(current, result, now) };
    },
    watch.signal,
    { result: { outcome: 'cancelled' }, destination },
  );

/** What ran before may have written there, too, or was broken off in the middle of a file. */
const takeUpDestination = async (given: BackupDestination): Promise<BackupDestination> => {
  const stored = await loadBackupDestination().catch(() => null);
  const current = stored?.pickedAt === given.pickedAt ? stored : given;
  if (current.unfinished) await removeFile(current.folder, current.unfinished);
  return current;
};

const backUp = async (
  destination: BackupDestination,
  signal: AbortSignal,
  { now, watch }: BackupOptions,
): Promise<FolderBackupOutcome> => {
  try {
    signal.throwIfAborted();
    // A locked journal answers only after the next unlock.
    const password = await unlessStopped(journal.archive.readBackupPassword(), signal);
    if (password === null) throw new Error('no-password');
    const snapshotAt = Date.now();
    const snapshot = await unlessStopped(journal.archive.snapshot(), signal);
    return await writeFolderBackup(
      { snapshot, snapshotAt, preferences: prefs },
      {
        ...destination,
        password,
        now,
        signal,
        onProgress: watch?.onProgress,
        beforeFile: (name) =>
          recordUnfinishedBackup(destination, name).catch((error: unknown) => {
            // The device may be full, and the folder on another one.
            console.warn('could not note the backup that is being written', error);
          }),
        recordBackup: (at) => {
          if (!signal.aborted) noteBackup(at);
        },
      },
    );
  } catch (error) {
    return outcomeOf(error, signal, 'web-backup-failed');
  }
};

interface FolderWriting {
  readonly folder: FileSystemDirectoryHandle;
  readonly password: string;
  /** What this device has written there before, the newest last. */
  readonly written: readonly string[];
  readonly now?: number;
  readonly signal: AbortSignal;
  readonly onProgress?: BackupWatch['onProgress'];
  /** Hears of the file before there is one. */
  beforeFile?(fileName: string): Promise<unknown>;
  /** Called once the backup is known to be whole. */
  recordBackup(at: number): void;
}

/** Whatever fails, no file stays behind. */
export const writeFolderBackup = async (
  { snapshot, snapshotAt, preferences }: BackupSource,
  options: FolderWriting,
): Promise<FolderBackupOutcome> => {
  const { folder, password, written, now = Date.now(), signal, onProgress } = options;
  if ((await queryFolderPermission(folder)) === 'lost') return { outcome: 'lost-access' };
  let fileName: string | undefined;
  try {
    signal.throwIfAborted();
    // One media file at a time: a backup in the background may take longer, but not the memory.
    const { journal, files, readFile } = snapshot;
    const contents = { journal, files, readFile, preferences };
    const archive = encryptArchive(contents, password, { signal, onProgress });

    const freeName = await findFreeName(folder, now);
    await options.beforeFile?.(freeName);
    const handle = await folder.getFileHandle((fileName = freeName), { create: true });
    const sent = await writePieces(handle, archive, signal);
    await verifyFile(await handle.getFile(), sent, password);

    options.recordBackup(snapshotAt ?? now);
    const kept = await pruneScheduledBackups(folder, [...written, fileName]);
    return { outcome: 'ok', writtenAt: now, fileName, written: kept };
  } catch (error) {
    if (fileName) await removeFile(folder, fileName);
    return outcomeOf(error, signal, 'web-folder-backup-failed');
  }
};

/** Two backups may begin in one second, and the folder may be another device's, too. */
const findFreeName = async (folder: FileSystemDirectoryHandle, now: number) => {
  let instant = now;
  while (await isInFolder(folder, scheduledBackupFileName(instant))) instant += 1000;
  return scheduledBackupFileName(instant);
};

const isInFolder = async (folder: FileSystemDirectoryHandle, name: string) => {
  try {
    await folder.getFileHandle(name);
    return true;
  } catch (error) {
    if ((error as Error).name === 'NotFoundError') return false;
    throw error;
  }
};

interface SentBytes {
  readonly byteLength: number;
  readonly digest: string;
}

const writePieces = async (
  handle: FileSystemFileHandle,
  pieces: ByteStream,
  signal: AbortSignal,
): Promise<SentBytes> => {
  const stream = await handle.createWritable();
  const sha256 = createSha256();
  let byteLength = 0;
  try {
    for await (const piece of piecesUnlessStopped(pieces, signal)) {
      sha256.update(piece);
      await stream.write(piece as Uint8Array<ArrayBuffer>);
      byteLength += piece.length;
    }
  } catch (error) {
    await stream.abort().catch(() => undefined);
    throw error;
  }
  await stream.close();
  return { byteLength, digest: bytesToHex(sha256.digest()) };
};

/** The disk must hold what was sent, and that must open with the password and be read to its end. */
const verifyFile = async (file: File, sent: SentBytes, password: string) => {
  const sha256 = createSha256();
  for await (const piece of fileByteStream(file)) sha256.update(piece);
  if (file.size !== sent.byteLength || bytesToHex(sha256.digest()) !== sent.digest) {
    throw new Error('verification-failed');
  }
  const { verifyArchive } = await import('#lib/data/archive/restoreArchive.ts');
  await verifyArchive(await decryptArchive(fileByteStream(file), password));
};

const outcomeOf = (error: unknown, signal: AbortSignal, reason: string): FolderBackupOutcome => {
  // A browser that refuses a file calls that an abort, too. Only the app's own stop is a cancel.
  if (signal.aborted) return { outcome: 'cancelled' };
  if (isLostAccess(error)) return { outcome: 'lost-access' };
  // Browsers say this in words of their own. The screens know the phone's word.
  if (storageFullKind(error)) return { outcome: 'failed', reason: 'destination-full' };
  return { outcome: 'failed', reason: (error as Error | null)?.message || reason };
};

const removeFile = (folder: FileSystemDirectoryHandle, name: string) =>
  folder.removeEntry(name).then(
    () => true,
    () => false,
  );

/** Keeps the newest of those that this device has written, and touches no other file. */
export const pruneScheduledBackups = async (
  folder: FileSystemDirectoryHandle,
  written: readonly string[],
): Promise<readonly string[]> => {
  const kept: string[] = [];
  let found = 0;
  for (const name of written.toReversed()) {
    const isThere = isScheduledBackupName(name)
      ? await isInFolder(folder, name).catch(() => undefined)
      : undefined;
    if (isThere === false) continue;
    if (isThere) found += 1;
    const isSuperfluous = isThere && found > SCHEDULED_BACKUPS_KEPT;
    if (!isSuperfluous || !(await removeFile(folder, name))) kept.push(name);
  }
  return kept.reverse();
};

const noteOutcome = async (
  destination: BackupDestination,
  result: FolderBackupOutcome,
  now = Date.now(),
) => {
  if (result.outcome === 'cancelled') return destination;
  return result.outcome === 'ok'
    ? recordBackupSuccess(destination, result.writtenAt, result.written)
    : recordBackupFailure(destination, result.outcome, now);
};
