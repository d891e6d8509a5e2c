/** Merges what another device left in the phone's backup folder. The phone chooses the backup. */
import {
  nativeAutoExport,
  type AutoExportStatus,
} from '#lib/data/archive/nativeAutoExportBridge.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { isNative } from '#lib/native/platform.ts';
import type { ByteStream } from '#lib/data/archive/byteStreams.ts';
import { readStream } from '../archive/archivePicking.ts';
import {
  mergeForeignArchive,
  type MergedFile,
  type MergeOptions,
} from '../archive/foreignArchive.ts';
import { runOnFolderQueue } from '../schedule/folderQueue.ts';
import { unlessStopped } from '../schedule/stoppable.ts';
import { nativeArchiveKey, nativeRawArchiveKey } from './phoneBackup.ts';

interface PhoneSyncOptions extends MergeOptions {
  /** The bytes of a file of the phone. */
  read(path: string): ByteStream;
}

export const folderSyncReady = ({ folderSync, destinationUri, hasPassword }: AutoExportStatus) =>
  folderSync === true && Boolean(destinationUri) && hasPassword;

/** Nothing when no other backup is left. */
export const runFolderSync = async (
  status: AutoExportStatus,
  { signal, ...options }: PhoneSyncOptions,
): Promise<MergedFile | undefined> =>
  isNative() && folderSyncReady(status)
    ? runOnFolderQueue((stop) => mergeStaged({ ...options, signal: stop }), signal)
    : undefined;

/**
 * Handles one file per call; the caller asks again until it gets undefined. `signal` is the one
 * handed out by the folder queue, not the caller's own.
 */
const mergeStaged = async ({
  merge,
  read,
  signal,
}: PhoneSyncOptions): Promise<MergedFile | undefined> => {
  signal.throwIfAborted();
  // Kept as a promise of its own: stopping ends only the wait, while the phone goes on copying,
  // and `reportLate` needs the answer that comes later.
  const staging = stageArchive();
  const staged = await unlessStopped(staging, signal).catch((error: unknown) => {
    void reportLate(staging);
    throw error;
  });
  // No file was copied, so there is no time to name, and 0 takes its place.
  if (staged === 'no-space') return report<MergedFile>({ outcome: staged, modifiedAt: 0 });
  const { path, modifiedAt } = staged;
  // Without a path or a time no other backup is left, and there is nothing to report.
  if (!path || !modifiedAt) return undefined;
  try {
    const options = { merge, signal };
    const key = nativeArchiveKey;
    const outcome = await mergeForeignArchive(read(path), key, options, nativeRawArchiveKey);
    return await report({ outcome, modifiedAt });
  } catch (error) {
    // The phone hears of the file even when the merge throws. `report` catches a refusal of the
    // phone, so the first error is the one that goes on.
    await report({ outcome: 'cancelled', modifiedAt });
    throw error;
  }
};

/** Tells the phone that nobody needs the copy that it has made after the merge was stopped. */
const reportLate = async (staging: ReturnType<typeof stageArchive>) => {
  const late = await staging.catch(() => undefined);
  // Leaves out a failed copy, which is undefined here, the string `no-space`, and an answer
  // without a file.
  if (typeof late !== 'object' || !late.modifiedAt) return;
  await report({ outcome: 'cancelled', modifiedAt: late.modifiedAt });
};

const stageArchive = async () => {
  try {
    return await nativeAutoExport.stageFolderArchive();
  } catch (error) {
    // Only a full device becomes an outcome; other errors go up to the check, which logs them and
    // still goes on to the backup.
    if (storageFullKind(error) !== 'device') throw error;
    console.error('folder sync could not copy an archive', error);
    return 'no-space';
  }
};

/** By these reports the phone knows what was looked at already. */
const report = async <Sync extends { readonly outcome: string; readonly modifiedAt: number }>(
  sync: Sync,
): Promise<Sync> => {
  const { outcome, modifiedAt } = sync;
  // A report that fails is logged and not thrown, because the merge it speaks of is already done.
  await nativeAutoExport.finishFolderArchive({ modifiedAt, outcome }).catch((error: unknown) => {
    console.error('folder sync could not record its outcome', error);
  });
  return sync;
};

/**
 * As a generator it fetches nothing before the first piece is asked for, so an unreadable file
 * throws during reading, not at the call.
 */
export async function* localFileBytes(address: string) {
  const { ok, body } = await fetch(address);
  if (!ok || !body) throw new Error('folder-archive-unreadable');
  yield* readStream(body);
}
