/** On a phone: merges what other devices left, and keeps a fresh backup ready for when one is due. */
import {
  nativeAutoExport,
  type AutoExportStatus,
} from '#lib/data/archive/nativeAutoExportBridge.ts';
import { journal } from '#lib/data/journal.ts';
import { prefs, setPreferenceDurably } from '#lib/data/prefs/prefs.svelte.ts';
import { nativeFileAddress } from '#lib/native/fileAddress.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { makeBackupChecks } from '../schedule/backupChecks.ts';
import { DAY_MS, isReady, isWaitingToRetry } from '../schedule/backupSchedule.ts';
import { tellOrHoldFailure } from '../schedule/failureNotice.ts';
import { mergeNewestFirst } from '../archive/foreignArchive.ts';
import { tellFolderBackupChange } from '../folder/backupDestination.ts';
import { noteBackup } from '../freshness/lastBackup.ts';
import { giveUpDestination, runNativeAutoExport } from './phoneBackup.ts';
import { localFileBytes, runFolderSync } from './phoneFolderSync.ts';
import { runOnFolderQueue } from '../schedule/folderQueue.ts';
import { scheduleTexts } from '../schedule/scheduleTexts.ts';
import { unlessStopped } from '../schedule/stoppable.ts';

export const runAutoExportCheck = async (signal: AbortSignal, at: number) => {
  try {
    await syncAndBackUp(signal, at);
  } catch (error) {
    if (signal.aborted) return;
    console.error('scheduled auto-export failed', error);
    await reportOwnFailure(at);
  }
};

/** The last try that failed without the phone knowing of it, until one goes well. */
let ownFailureAt: number | null = null;

const syncAndBackUp = async (signal: AbortSignal, at: number) => {
  // The folder may lie with some other app, which may never answer.
  const status = await unlessStopped(nativeAutoExport.status(), signal);
  signal.throwIfAborted();
  const failedAt = status.lastFailureAt ?? null;
  await reportFailure(failedAt !== null, at, failedAt);
  if (failedAt === null && prefs.lastExportFailureNotifiedAt !== null) {
    await setPreferenceDurably('lastExportFailureNotifiedAt', null);
  }
  // The phone may have lost the folder while the app was closed.
  if (status.enabled && !status.destinationUri) {
    await giveUpDestination(status);
    tellFolderBackupChange();
    showToast(scheduleTexts.folderAccessLost);
  }
  await mergeOtherDevices(status, signal);

  // The phone may have written a backup while the app was closed.
  const { lastSnapshotAt } = status;
  if (lastSnapshotAt && lastSnapshotAt > (prefs.lastBackupAt ?? 0)) noteBackup(lastSnapshotAt);

  const isWanted = isReady(status) && needsSnapshot(status, at);
  if (isWanted && isWaitingToRetry(failedAt ?? ownFailureAt, at)) return;
  if (isWanted && !(await backUp(signal, at))) {
    const { lastFailureAt } = await nativeAutoExport.status();
    const isNoted = lastFailureAt && lastFailureAt !== failedAt;
    await (isNoted ? reportFailure(true, at, lastFailureAt) : reportOwnFailure(at));
  } else {
    ownFailureAt = null;
  }
};

const mergeOtherDevices = async (status: AutoExportStatus, signal: AbortSignal) => {
  try {
    await mergeNewestFirst(() =>
      runFolderSync(status, {
        merge: (...archive) => journal.archive.merge(...archive),
        read: (path) => localFileBytes(nativeFileAddress(path)),
        signal,
      }),
    );
  } catch (error) {
    signal.throwIfAborted();
    console.error('folder sync failed', error);
  }
  signal.throwIfAborted();
};

/** What the phone holds ready is renewed once, on the last day before it is due. */
const needsSnapshot = ({ stagedSnapshotAt, nextDueAt }: AutoExportStatus, at: number) => {
  if (!stagedSnapshotAt) return true;
  const lastDay = (nextDueAt ?? 0) - DAY_MS;
  return at >= lastDay && stagedSnapshotAt < lastDay;
};

/** Whether all is well. */
const backUp = async (signal: AbortSignal, at: number): Promise<boolean> => {
  const snapshotAt = Date.now();
  const snapshot = await unlessStopped(journal.archive.snapshot(), signal);
  const backup = await runNativeAutoExport(
    { snapshot, snapshotAt, preferences: prefs },
    {
      now: at,
      scheduled: true,
      watch: { signal },
      recordBackup: (capturedAt) => {
        if (!signal.aborted) noteBackup(capturedAt);
      },
    },
  );
  signal.throwIfAborted();
  tellFolderBackupChange();
  if (backup.outcome === 'failed') console.error('scheduled auto-export failed', backup.reason);
  if (backup.outcome === 'needs-destination') showToast(scheduleTexts.folderAccessLost);
  return backup.outcome === 'ok' || backup.outcome === 'staged';
};

/** Only the first in a row is told. */
const reportOwnFailure = async (at: number) => {
  const isFirst = ownFailureAt === null;
  ownFailureAt = at;
  if (isFirst) await reportFailure(true, at);
};

/** `failedAt` tells one failure of the phone from the next: each is told once. */
const reportFailure = async (failedNow: boolean, at: number, failedAt?: number | null) => {
  const isNew = failedNow && (!failedAt || failedAt !== prefs.lastExportFailureNotifiedAt);
  try {
    const isDone = await tellOrHoldFailure(isNew, at, postNotice);
    if (isDone && isNew && failedAt) {
      await setPreferenceDurably('lastExportFailureNotifiedAt', failedAt);
    }
  } catch (error) {
    console.error('Could not post the backup failure notice', error);
  }
};

const postNotice = () => {
  const { backupsChannel: channelName, backupFailed, nothingSaved } = scheduleTexts;
  const notice = prefs.hideNotificationTitles
    ? { title: channelName, body: '' }
    : { title: backupFailed, body: nothingSaved };
  return nativeAutoExport.notifyFailure({ ...notice, channelName });
};

const checks = makeBackupChecks(runAutoExportCheck);

export const startPhoneBackupSchedule = () => checks.start();
export const stopPhoneBackupSchedule = () => checks.stop();

/**
 * For a change of the password or the folder: first drops the backup that the phone holds ready, which was
 * made for the old one. Call `triggerPhoneBackupNow` afterwards, which prepares another.
 */
export const changeWithoutPreparedBackup = async <Result>(change: () => Promise<Result>) => {
  await checks.interrupt();
  // With the new folder or password, a backup may go well: it needn't wait after the last failure.
  ownFailureAt = null;
  return runOnFolderQueue(async () => {
    await nativeAutoExport.abortPendingTransfers();
    return change();
  });
};

export const triggerPhoneBackupNow = () => checks.triggerNow();
