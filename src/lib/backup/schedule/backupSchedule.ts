/** When a backup is due, and when the person hears that one failed. */
import { isOutsideQuietHours, type QuietHours } from '#lib/reminders/quietHours.ts';
import type { AutoExportStatus } from '#lib/data/archive/nativeAutoExportBridge.ts';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;

interface Schedule {
  readonly schedule: Preferences['autoExportSchedule'];
  readonly lastSuccessAt: number | null;
}

export const folderBackupDueAt = ({ schedule, lastSuccessAt }: Schedule): number =>
  (lastSuccessAt ?? 0) + (schedule === 'weekly' ? 7 : 30) * DAY_MS;

/** A success that is still to come was noted by a wrong clock, and puts nothing off. */
export const isBackupDue = (backups: Schedule, now: number): boolean =>
  now >= folderBackupDueAt(backups) || now < (backups.lastSuccessAt ?? 0);

/** Whether a phone could back up by itself at all. */
export const isReady = ({ enabled, destinationUri, hasPassword }: AutoExportStatus): boolean =>
  enabled && Boolean(destinationUri) && hasPassword;

export const isDue = (status: AutoExportStatus, now: number): boolean =>
  isReady(status) && isBackupDue({ ...status, lastSuccessAt: status.lastSuccessAt ?? null }, now);

/** After a failure the next try waits: it would most likely fail, too. */
export const isWaitingToRetry = (failedAt: number | null | undefined, now: number): boolean =>
  typeof failedAt === 'number' && now >= failedAt && now < failedAt + HOUR_MS;

interface FailureNotice {
  /** The person wants to hear of failures. */
  readonly enabled: boolean;
  readonly failedNow: boolean;
  /** One from before waits for the end of the quiet hours. */
  readonly held: boolean;
  readonly quiet: QuietHours;
  readonly at: number;
}

export const decideFailureNotice = ({ enabled, failedNow, held, quiet, at }: FailureNotice) => {
  const isWanted = enabled && (failedNow || held);
  const mayTell = isOutsideQuietHours(at, quiet);
  return { post: isWanted && mayTell, held: isWanted && !mayTell };
};
