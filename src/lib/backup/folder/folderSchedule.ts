/** In a browser: merges what other devices left in the backup folder, and backs up when it is time. */
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { makeBackupChecks } from '../schedule/backupChecks.ts';
import { loadBackupDestination, recordBackupFailure } from './backupDestination.ts';
import { isBackupDue, isWaitingToRetry } from '../schedule/backupSchedule.ts';
import { tellOrHoldFailure } from '../schedule/failureNotice.ts';
import { runFolderBackup } from './folderBackup.ts';
import { queryFolderPermission } from './folderPicker.ts';
import { runWebFolderSync } from './folderSync.ts';
import { scheduleTexts } from '../schedule/scheduleTexts.ts';
import { unlessStopped } from '../schedule/stoppable.ts';

export const runScheduledFolderCheck = async (signal: AbortSignal, at: number) => {
  try {
    const failedNow = await syncAndBackUp(signal, at);
    signal.throwIfAborted();
    await tellOrHoldFailure(failedNow, at, () => {
      showToast(scheduleTexts.backupFailed, { kind: 'failed' });
    });
  } catch (error) {
    if (!signal.aborted) console.error('scheduled web backup failed', error);
  }
};

/** Whether a backup has failed now, and is the first in a row: the person hears of that one only. */
const syncAndBackUp = async (signal: AbortSignal, at: number): Promise<boolean> => {
  if (!(await loadBackupDestination())) return false;
  // A locked journal answers only after the next unlock.
  if (!(await unlessStopped(journal.archive.hasBackupPassword(), signal))) return false;

  await runWebFolderSync(signal, at).catch((error: unknown) => {
    signal.throwIfAborted();
    console.error('folder sync failed', error);
  });
  signal.throwIfAborted();

  // The merge may have taken long, and the person may have picked another folder since.
  const destination = await loadBackupDestination();
  if (!destination) return false;
  const { folder, lastSuccessAt, lastFailure } = destination;
  const hadFailed = lastFailure?.kind === 'failed';
  const isDue = isBackupDue({ schedule: prefs.autoExportSchedule, lastSuccessAt }, at);
  if (!isDue || (hadFailed && isWaitingToRetry(lastFailure.at, at))) return false;
  if ((await queryFolderPermission(folder)) === 'lost') {
    await recordBackupFailure(destination, 'lost-access', at);
    return false;
  }
  signal.throwIfAborted();
  const { result } = await runFolderBackup(destination, { now: at, watch: { signal } });
  if (result.outcome !== 'failed') return false;
  console.error('scheduled web backup failed', result.reason);
  return !hadFailed;
};

const checks = makeBackupChecks(runScheduledFolderCheck);

export const startFolderBackupSchedule = () => checks.start();
export const stopFolderBackupSchedule = () => checks.stop();

/** For a screen that has just made a backup possible: with a folder, its access or a password. */
export const triggerFolderBackupNow = () => checks.triggerNow();
