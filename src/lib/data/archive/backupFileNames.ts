/** What exported files are called: they sort by day, and their names tell nothing of the app. */
import {
  epochDayOfTimestamp,
  isoDateOfEpochDay,
  todayEpochDay,
  type EpochDay,
} from '../rules/epochDay.ts';

export const ARCHIVE_EXTENSION = '.tvl';
/** Backups are never written under this one, but may be found under it. */
export const ALTERNATE_ARCHIVE_EXTENSION = '.vwbackup';

/** For a file that the person asked for. The extension begins with its dot. */
export const backupFileName = (extension: string, day: EpochDay = todayEpochDay()) =>
  `backup-${isoDateOfEpochDay(day)}${extension}`;

/** The local day, for the person; the instant in UTC, so that no clock change repeats a name. */
export const scheduledBackupFileName = (instant: number) => {
  const utc = new Date(instant).toISOString().replace(/\.\d+|[-:]/g, '');
  return `backup-auto-${isoDateOfEpochDay(epochDayOfTimestamp(instant))}-${utc}${ARCHIVE_EXTENSION}`;
};

export const isArchiveFileName = (name: string) =>
  name.endsWith(ARCHIVE_EXTENSION) || name.endsWith(ALTERNATE_ARCHIVE_EXTENSION);

/** The first word may be missing. */
export const isScheduledBackupName = (name: string) =>
  /^(backup-)?auto-/.test(name) && name.endsWith(ARCHIVE_EXTENSION);
