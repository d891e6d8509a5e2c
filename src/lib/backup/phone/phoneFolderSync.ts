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
  type FolderMergeResult,
  type MergeOptions,
} from '../archive/foreignArchive.ts';
import { runOnFolderQueue } from '../schedule/folderQueue.ts';
import { unlessStopped } from '../schedule/stoppable.ts';
import { nativeArchiveKey, nativeRawArchiveKey } from './phoneBackup.ts';

interface PhoneSync {
  readonly outcome: 'none' | FolderMergeResult;
  readonly modifiedAt: number;
}

interface PhoneSyncOptions extends MergeOptions {
  /** The bytes of a file of the phone. */
  read(path: string): ByteStream;
}

const NOTHING: PhoneSync = { outcome: 'none', modifiedAt: 0 };

export const folderSyncReady = ({ folderSync, destinationUri, hasPassword }: AutoExportStatus) =>
  folderSync === true && Boolean(destinationUri) && hasPassword;

export const runFolderSync = async (
  status: AutoExportStatus,
  { signal, ...options }: PhoneSyncOptions,
): Promise<PhoneSync> =>
  isNative() && folderSyncReady(status)
    ? runOnFolderQueue((stop) => mergeStaged({ ...options, signal: stop }), signal)
    : NOTHING;

const mergeStaged = async ({ merge, read, signal }: PhoneSyncOptions): Promise<PhoneSync> => {
  signal.throwIfAborted();
  const staging = stageArchive();
  const staged = await unlessStopped(staging, signal).catch((error: unknown) => {
    void reportLate(staging);
    throw error;
  });
  if (staged === 'no-space') return report({ outcome: staged, modifiedAt: 0 });
  const { path, modifiedAt } = staged;
  if (!path || !modifiedAt) return NOTHING;
  try {
    const options = { merge, signal };
    const key = nativeArchiveKey;
    const outcome = await mergeForeignArchive(read(path), key, options, nativeRawArchiveKey);
    return await report({ outcome, modifiedAt });
  } catch (error) {
    await report({ outcome: 'cancelled', modifiedAt });
    throw error;
  }
};

/** The phone has made a copy after all, which nobody waits for any more. */
const reportLate = async (staging: ReturnType<typeof stageArchive>) => {
  const late = await staging.catch(() => undefined);
  if (typeof late !== 'object' || !late.modifiedAt) return;
  await report({ outcome: 'cancelled', modifiedAt: late.modifiedAt });
};

const stageArchive = async () => {
  try {
    return await nativeAutoExport.stageFolderArchive();
  } catch (error) {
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
  await nativeAutoExport.finishFolderArchive({ modifiedAt, outcome }).catch((error: unknown) => {
    console.error('folder sync could not record its outcome', error);
  });
  return sync;
};

export async function* localFileBytes(address: string) {
  const { ok, body } = await fetch(address);
  if (!ok || !body) throw new Error('folder-archive-unreadable');
  yield* readStream(body);
}
