/** Merges the newest backup that another device left in the backup folder of the browser. */
import { isArchiveFileName } from '#lib/data/archive/backupFileNames.ts';
import { journal } from '#lib/data/journal.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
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
  folderSyncMessage,
  mergeForeignArchive,
  type FolderMergeResult,
  type MergeOptions,
} from '../archive/foreignArchive.ts';
import { unlessStopped } from '../schedule/stoppable.ts';

export interface ForeignArchive {
  readonly name: string;
  readonly modifiedAt: number;
  readonly file: File;
}

export type FolderSyncOutcome =
  | { readonly outcome: 'none' | 'lost-access' }
  | {
      readonly outcome: FolderMergeResult;
      readonly name: string;
      readonly modifiedAt: number;
      readonly position: FolderSyncPosition;
    };

/** One step of the schedule, begun `at`. Only a stop and a failing store are thrown on. */
export const runWebFolderSync = async (signal: AbortSignal, at: number) => {
  const { enabled, position, pickedAt } = await loadFolderSync();
  if (!enabled) return;
  // A locked journal answers only after the next unlock.
  const password = await unlessStopped(journal.archive.readBackupPassword(), signal);
  if (password === null) return;
  const merge: MergeOptions['merge'] = (...archive) => journal.archive.merge(...archive);

  const sync = await runOnFolderQueue(async (stop): Promise<FolderSyncOutcome> => {
    const destination = await loadBackupDestination();
    if (!destination) return { outcome: 'none' };
    const { folder, written, unfinished } = destination;
    const own = unfinished ? [...written, unfinished] : written;
    return syncFromBackupFolder(folder, { own, position, password, merge, signal: stop });
  }, signal);

  if (sync.outcome === 'lost-access') tellFolderBackupChange();
  if (!('position' in sync)) return;
  const { outcome } = sync;
  await recordFolderSyncOutcome(pickedAt, sync.position, { outcome, at });
  tellFolderBackupChange();
  showToast(folderSyncMessage(outcome), { kind: 'folder-sync' });
};

interface SyncOptions extends MergeOptions {
  /** What this device has written there. */
  readonly own: readonly string[];
  readonly position: FolderSyncPosition;
  readonly password: string;
}

export const syncFromBackupFolder = async (
  folder: FileSystemDirectoryHandle,
  { own, position: noted, password, merge, signal }: SyncOptions,
): Promise<FolderSyncOutcome> => {
  // A moment that is still to come was noted while the clock was wrong.
  const position = noted.through > Date.now() ? { ...noted, through: 0, tried: [] } : noted;
  if ((await queryFolderPermission(folder)) === 'lost') return { outcome: 'lost-access' };
  signal.throwIfAborted();
  let found: ForeignArchive | undefined;
  try {
    found = await findNewestForeignArchive(folder, own, position);
  } catch (error) {
    if (isLostAccess(error)) return { outcome: 'lost-access' };
    throw error;
  }
  if (!found) return { outcome: 'none' };

  const { name, modifiedAt, file } = found;
  const outcome = await mergeForeignArchive(fileByteStream(file), password, { merge, signal });
  if (outcome === 'failed' && (await queryFolderPermission(folder)) === 'lost') {
    return { outcome: 'lost-access' };
  }
  const next = advanceFolderSyncPosition(position, modifiedAt, name, outcome);
  return { outcome, name, modifiedAt, position: next };
};

/** Only the newest counts: each backup holds all that its device knew. */
export const findNewestForeignArchive = async (
  folder: FileSystemDirectoryHandle,
  own: readonly string[],
  { through, tried, ahead = [] }: FolderSyncPosition,
): Promise<ForeignArchive | undefined> => {
  let newest: ForeignArchive | undefined;
  for await (const [name, entry] of folder.entries()) {
    if (entry.kind !== 'file' || !isArchiveFileName(name) || own.includes(name)) continue;
    const file = await (entry as FileSystemFileHandle).getFile();
    const modifiedAt = file.lastModified;
    const isKnown =
      modifiedAt < through ||
      (modifiedAt === through && tried.includes(name)) ||
      ahead.includes(markOf(name, modifiedAt));
    // An empty one is still being written.
    if (file.size === 0 || isKnown) continue;
    if (!newest || modifiedAt > newest.modifiedAt) newest = { name, modifiedAt, file };
  }
  return newest;
};

const markOf = (name: string, modifiedAt: number) => `${modifiedAt} ${name}`;

/** A backup that there was no room for comes up again; any other is done with, merged or not. */
export const advanceFolderSyncPosition = (
  position: FolderSyncPosition,
  modifiedAt: number,
  name: string,
  result: FolderMergeResult,
): FolderSyncPosition => {
  if (result === 'no-space') return position;
  const { ahead = [] } = position;
  if (modifiedAt > Date.now()) {
    return { ...position, ahead: [...ahead, markOf(name, modifiedAt)] };
  }
  const through = Math.max(modifiedAt, position.through);
  const tried = new Set(through === position.through ? position.tried : []);
  if (modifiedAt === through) tried.add(name);
  return { through, tried: [...tried].sort(), ahead };
};
