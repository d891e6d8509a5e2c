/** How old the last backup is, and when the person should hear about it. */
import { epochDayOfTimestamp, todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDaysAgo } from '#lib/kit/format/spans.ts';
import type { SafariInstallation } from './safariInstallation.ts';
import { backupTexts } from './backupTexts.ts';

export const BACKUP_STALE_DAYS = 30;

export type BackupFreshness = 'never' | 'stale' | 'recent';

/** In whole days of the calendar; negative after the clock was set back. */
export const daysSinceBackup = (
  lastBackupAt: number | null,
  today: EpochDay = todayEpochDay(),
): number | null => (lastBackupAt === null ? null : today - epochDayOfTimestamp(lastBackupAt));

export const isBackupStale = (lastBackupAt: number | null, today?: EpochDay): boolean =>
  (daysSinceBackup(lastBackupAt, today) ?? 0) > BACKUP_STALE_DAYS;

export const backupFreshness = (lastBackupAt: number | null, today?: EpochDay): BackupFreshness => {
  if (lastBackupAt === null) return 'never';
  return isBackupStale(lastBackupAt, today) ? 'stale' : 'recent';
};

/** As every screen says it that leads to the backups. */
export const describeLastBackup = (lastBackupAt: number | null): string => {
  const days = daysSinceBackup(lastBackupAt);
  return days === null ? backupTexts.noBackupYet : backupTexts.lastBackup(formatDaysAgo(days));
};

interface BackupNudge {
  /** The browser may delete the journal when it needs room. */
  readonly persistDenied: boolean;
  readonly safariInstallation: SafariInstallation | undefined;
  readonly dismissed: boolean;
  readonly lastBackupAt: number | null;
}

/**
 * Where the browser may delete the journal, the first backup can't wait. In Safari the reminder stays after
 * it: the journal still has to move into the installed app.
 */
export const shouldNudgeBackup = ({
  persistDenied,
  safariInstallation,
  dismissed,
  lastBackupAt,
}: BackupNudge): boolean =>
  !dismissed && (safariInstallation !== undefined || (persistDenied && lastBackupAt === null));
