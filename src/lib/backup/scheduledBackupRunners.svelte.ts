/** Keeps the backups going while the journal is open, and ends them before it is erased. */
import { nativeAutoExport } from '#lib/data/archive/nativeAutoExportBridge.ts';
import { onErase } from '#lib/lock/eraseJournal.ts';
import { isNative } from '#lib/native/platform.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { folderPickerAvailable } from './folder/folderPicker.ts';
import { stopFolderWork } from './schedule/folderQueue.ts';

const load = () => import('./scheduledBackups.ts');
let loading: ReturnType<typeof load> | undefined;

/** Answers with its end. Nothing is loaded before the first screen has settled. */
export const startScheduledBackupRunners = () => {
  let isOver = false;
  const start = async () => {
    try {
      const { startScheduledBackups } = await (loading ??= load());
      if (!isOver) startScheduledBackups();
    } catch (error) {
      // The next unlock tries again.
      loading = undefined;
      console.warn('could not load the scheduled backups', error);
    }
  };
  const cancel = runWhenIdle(() => void start());
  return () => {
    isOver = true;
    cancel();
    void stopRunners();
  };
};

const stopRunners = async () => (await loading?.catch(() => undefined))?.stopScheduledBackups();

/** For the setup of the root layout. */
export const followScheduledBackups = (journalShowing: () => boolean) => {
  if (!isNative() && !folderPickerAvailable()) return;
  onErase({
    async stop() {
      await stopRunners();
      // Also what the person has started by hand.
      await stopFolderWork();
      if (isNative()) await nativeAutoExport.abortPendingTransfers();
    },
    forget: {
      async run() {
        const { forgetBackupDestination } = await import('./folder/backupDestination.ts');
        await forgetBackupDestination();
      },
      warning: 'could not forget the backup folder during the reset',
    },
  });

  const isShowing = $derived(journalShowing());
  $effect(() => {
    if (isShowing) return startScheduledBackupRunners();
  });
};
