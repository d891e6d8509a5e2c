/** Merges the backups that other devices left in the backup folder of the browser. */
import { isArchiveFileName } from '#lib/data/archive/backupFileNames.ts';
import { journal } from '#lib/data/journal.ts';
import { fileByteStream } from '../archive/archivePicking.ts';
import {
  loadBackupDestination,
  loadFolderSync,
  recordFolderSyncOutcome,
  tellFolderBackupChange,
  type FolderSyncPosition,
} from './backupDestination.ts';
import { isLostAccess, queryFolderPermission } from './folderPicker.ts';
import { runOnFolderQueue } from '../schedule/folderQueue.ts';
import {
  mergeForeignArchive,
  mergeNewestFirst,
  type FolderMergeResult,
  type MergeOptions,
} from '../archive/foreignArchive.ts';
import { unlessStopped } from '../schedule/stoppable.ts';

export interface ForeignArchive {
  readonly name: string;
  readonly modifiedAt: number;
  readonly file: File;
}

/**
 * `position` already includes this file, ready to be stored. `mergeNext` tells this shape from the
 * other outcomes by that very field.
 */
interface FolderMerge {
  readonly outcome: FolderMergeResult;
  readonly name: string;
  readonly modifiedAt: number;
  readonly position: FolderSyncPosition;
}

export type FolderSyncOutcome = { readonly outcome: 'none' | 'lost-access' } | FolderMerge;

/** One step of the schedule, begun `at`. Only a stop and a failing store are thrown on. */
export const runWebFolderSync = (signal: AbortSignal, at: number) =>
  mergeNewestFirst((isFirst) => mergeNext(signal, isFirst ? at : undefined));

/** Nothing when no other backup is left. `at`: only where the screens should tell its outcome. */
const mergeNext = async (signal: AbortSignal, at?: number): Promise<FolderMerge | undefined> => {
  // Read anew for each merge: the mark stored after the previous one makes the next search pass
  // over that file and come to an older one.
  const { enabled, position, pickedAt } = await loadFolderSync();
  if (!enabled) return undefined;
  // A locked journal answers only after the next unlock.
  const password = await unlessStopped(journal.archive.readBackupPassword(), signal);
  if (password === null) return undefined;
  const merge: MergeOptions['merge'] = (...archive) => journal.archive.merge(...archive);

  // The destination is loaded inside the queued task, not before it, so that the folder and the
  // list of own files are those that hold when its turn comes.
  const sync = await runOnFolderQueue(async (stop): Promise<FolderSyncOutcome> => {
    const destination = await loadBackupDestination();
    if (!destination) return { outcome: 'none' };
    const { folder, written, unfinished } = destination;
    // The name in `unfinished` counts as own too, or the search could take this device's own file
    // for one from another device.
    const own = unfinished ? [...written, unfinished] : written;
    return syncFromBackupFolder(folder, { own, position, password, merge, signal: stop });
  }, signal);

  if (sync.outcome === 'lost-access') tellFolderBackupChange();
  // Outcomes without a position, 'none' and 'lost-access', end here: no file was tried, so there
  // is nothing to record.
  if (!('position' in sync)) return undefined;
  const last = at === undefined ? undefined : { outcome: sync.outcome, at };
  await recordFolderSyncOutcome(pickedAt, sync.position, last);
  return sync;
};

interface SyncOptions extends MergeOptions {
  /** What this device has written there. */
  readonly own: readonly string[];
  readonly position: FolderSyncPosition;
  readonly password: string;
}

export const syncFromBackupFolder = async (
  folder: FileSystemDirectoryHandle,
  { own, position, password, merge, signal }: SyncOptions,
): Promise<FolderSyncOutcome> => {
  if ((await queryFolderPermission(folder)) === 'lost') return { outcome: 'lost-access' };
  signal.throwIfAborted();
  let found: ForeignArchive | undefined;
  try {
    found = await findNewestForeignArchive(folder, own, position);
  } catch (error) {
    // Access can also go between the query above and the end of the listing, which then throws.
    // Other errors are passed on.
    if (isLostAccess(error)) return { outcome: 'lost-access' };
    throw error;
  }
  if (!found) return { outcome: 'none' };

  const { name, modifiedAt, file } = found;
  const outcome = await mergeForeignArchive(fileByteStream(file), password, { merge, signal });
  // A folder that vanishes during the merge can look like a broken backup. Asking again keeps the
  // file unmarked, so it is found once access is back.
  if (outcome === 'failed' && (await queryFolderPermission(folder)) === 'lost') {
    return { outcome: 'lost-access' };
  }
  const next = advanceFolderSyncPosition(position, modifiedAt, name, outcome);
  return { outcome, name, modifiedAt, position: next };
};

/** The newest backup that wasn't looked at yet. */
export const findNewestForeignArchive = async (
  folder: FileSystemDirectoryHandle,
  own: readonly string[],
  { seen = [], refused = [] }: FolderSyncPosition,
): Promise<ForeignArchive | undefined> => {
  const known = new Set([...seen, ...refused]);
  let newest: ForeignArchive | undefined;
  for await (const [name, entry] of folder.entries()) {
    if (entry.kind !== 'file' || !isArchiveFileName(name) || own.includes(name)) continue;
    // The file has to be opened before the lists are consulted, as its mark needs the time of its
    // last change.
    const file = await (entry as FileSystemFileHandle).getFile();
    const modifiedAt = file.lastModified;
    // An empty one is still being written.
    if (file.size === 0 || known.has(markOf(name, modifiedAt))) continue;
    // Of two files with the same time the first one listed is kept. Once that one is marked, the
    // next search finds the other.
    if (!newest || modifiedAt > newest.modifiedAt) newest = { name, modifiedAt, file };
  }
  return newest;
};

/**
 * A file `x` changed at 1000 gives "1000 x". Written again at 2000 it gives "2000 x", which is in
 * neither list, so it is looked at anew.
 */
const markOf = (name: string, modifiedAt: number) => `${modifiedAt} ${name}`;

/** A backup is tried again when there was no room for it, or when the journal locked. */
export const advanceFolderSyncPosition = (
  position: FolderSyncPosition,
  modifiedAt: number,
  name: string,
  result: FolderMergeResult,
): FolderSyncPosition => {
  if (result === 'no-space' || result === 'locked') return position;
  const { seen = [], refused = [] } = position;
  const mark = markOf(name, modifiedAt);
  // A 'failed' merge lands in `seen` as well: that file isn't tried again unless its time or name
  // changes. Only a wrong password goes to `refused`, which keeps those files apart from the ones
  // that are done with.
  return result === 'wrong-password'
    ? { seen, refused: [...refused, mark] }
    : { seen: [...seen, mark], refused };
};
