/** Merges a backup that another device of the same person wrote, and tells what came of it. */
import type { ByteStream } from '#lib/data/archive/byteStreams.ts';
import type { ArchiveInput, OnRestoreProgress } from '#lib/data/archive/restoreArchive.ts';
import { preparePreferencePublication } from '#lib/data/prefs/prefs.svelte.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { archiveErrorKind, type ArchiveErrorKind } from './archiveFailures.ts';
import { decryptArchive, type ArchiveKeyDeriver } from './archivePassword.ts';
import { tellFolderBackupChange } from '../folder/backupDestination.ts';
import { scheduleTexts } from '../schedule/scheduleTexts.ts';
import { piecesUnlessStopped } from '../schedule/stoppable.ts';

export type FolderMergeResult = 'merged' | ArchiveErrorKind;

export interface MergeOptions {
  merge(archive: ArchiveInput, onProgress?: OnRestoreProgress): Promise<void>;
  readonly signal: AbortSignal;
}

/** A stop is thrown on, and takes back what the merge has done so far. */
export const mergeForeignArchive = async (
  bytes: ByteStream,
  secret: string | ArchiveKeyDeriver,
  { merge, signal }: MergeOptions,
  fallback?: ArchiveKeyDeriver,
): Promise<FolderMergeResult> => {
  try {
    const { payload, files } = await decryptArchive(
      piecesUnlessStopped(bytes, signal),
      secret,
      fallback,
    );
    const { capture: onPreferencesPrepared, publish } = preparePreferencePublication();
    const fileCount = payload.files.length;
    await merge({ ...payload, files, fileCount, onPreferencesPrepared }, ({ stage }) => {
      if (stage === 'rows') signal.throwIfAborted();
    });
    await publish();
    return 'merged';
  } catch (error) {
    signal.throwIfAborted();
    console.error('folder sync could not merge an archive', error);
    return archiveErrorKind(error);
  }
};

export interface MergedFile {
  readonly outcome: FolderMergeResult;
  readonly modifiedAt: number;
}

/**
 * The newest backup goes first, and the person hears of that one. The older ones follow: they may be of
 * another device. `mergeNext` answers with nothing when no other is left.
 */
export const mergeNewestFirst = async (
  mergeNext: (isFirst: boolean) => Promise<MergedFile | undefined>,
) => {
  let last = Infinity;
  for (;;) {
    const isFirst = last === Infinity;
    const merged = await mergeNext(isFirst);
    if (!merged) return;
    const { outcome, modifiedAt } = merged;
    if (isFirst) {
      tellFolderBackupChange();
      showToast(folderSyncMessage(outcome), { kind: 'folder-sync' });
    }
    // What comes up again, or is still being written, can wait for the next check.
    if (outcome === 'no-space' || modifiedAt >= last) return;
    last = modifiedAt;
  }
};

export const folderSyncMessage = (result: FolderMergeResult): string => {
  const { merged, otherPassword, noSpaceToMerge, couldNotMerge } = scheduleTexts;
  if (result === 'merged') return merged;
  if (result === 'wrong-password') return otherPassword;
  return result === 'no-space' ? noSpaceToMerge : couldNotMerge;
};
