/**
 * A phone may close the app while its save dialog stands open. The next run of the app is told here
 * how that ended, once, and as soon as a journal shows.
 */
import type { RestoredResult } from '#lib/native/backNavigation.ts';
import type { FileDeliveryPlugin, PhoneRun } from './nativeFileDeliveryBridge.ts';

export interface RestoredDelivery {
  readonly outcome: 'saved' | 'cancelled' | 'failed' | 'cleanup-pending';
  /** When the file was saved, if it was a backup. */
  readonly backupAt?: number;
}

interface Pending {
  readonly run: PhoneRun;
  readonly delivery: RestoredDelivery;
}

const isSameRun = (one: PhoneRun, other: PhoneRun) =>
  one.processId === other.processId && one.resetEpoch === other.resetEpoch;

/** `showingJournal` answers with the open journal, or with nothing while a lock screen stands. */
export const restoredFileDelivery = (
  plugin: Pick<FileDeliveryPlugin, 'recoveryStatus'>,
  showingJournal: () => unknown,
  report: (delivery: RestoredDelivery) => void,
) => {
  const pending = new Map<string, Pending>();
  const reported = new Set<string>();
  let flushing = false;
  let stopped = false;

  const note = (run: PhoneRun, subject: string, delivery: RestoredDelivery) =>
    pending.set(`${run.processId}:${run.resetEpoch}:${subject}`, { run, delivery });

  const reportOnce = (key: string, delivery: RestoredDelivery) => {
    if (reported.has(key)) return;
    reported.add(key);
    report(delivery);
  };

  const reportPending = async (isStillShowing: () => boolean) => {
    const status = await plugin.recoveryStatus().catch(() => undefined);
    if (!isStillShowing()) return;
    if (!status) {
      reportOnce('status-failure', { outcome: 'failed' });
      return;
    }
    if (status.cleanupPending) note(status, 'cleanup', { outcome: 'cleanup-pending' });
    else if (status.interrupted) note(status, 'interrupted', { outcome: 'failed' });
    const known = [...pending];
    pending.clear();
    for (const [key, { run, delivery }] of known) {
      if (isSameRun(run, status)) reportOnce(key, delivery);
    }
  };

  const flush = async (): Promise<void> => {
    const journal = showingJournal();
    if (flushing || stopped || !journal) return;
    flushing = true;
    try {
      await reportPending(() => !stopped && showingJournal() === journal);
    } finally {
      flushing = false;
    }
    if (showingJournal() !== journal) await flush();
  };

  return {
    flush,

    /** Takes every result that outlived an earlier run, and leaves those of other plugins alone. */
    async accept({ pluginId, methodName, success, data, error }: RestoredResult) {
      if (stopped || pluginId !== 'FileDelivery' || methodName !== 'finishFile') return;
      const answer = (success ? data : error?.data) ?? {};
      const { transferId, processId, resetEpoch, saved, recordBackup, savedAt } = answer;
      if (typeof transferId !== 'string' || typeof processId !== 'string') return;
      if (typeof resetEpoch !== 'number') return;

      const isSaved = success && saved === true;
      const isBackup = isSaved && recordBackup === true && typeof savedAt === 'number';
      const notSaved = success && saved === false ? 'cancelled' : 'failed';
      note({ processId, resetEpoch }, transferId, {
        outcome: isSaved ? 'saved' : notSaved,
        ...(isBackup && { backupAt: savedAt }),
      });
      await flush();
    },

    stop() {
      stopped = true;
      pending.clear();
    },
  };
};
