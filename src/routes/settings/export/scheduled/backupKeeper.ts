/** Who keeps folder, password and schedule of the backups that run by themselves: phone or browser. */
import { archiveTexts } from '#lib/backup/archive/archiveTexts.ts';
import type { BackupWatch } from '#lib/backup/folder/folderBackup.ts';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { ARCHIVE_TOO_LARGE } from '#lib/data/rules/archiveErrors.ts';
import { formatDateAndTime } from '#lib/kit/format/days.ts';
import { exportTexts } from '../texts.ts';
import { texts } from './texts.ts';

export interface KeptBackups {
  /** What it is called. */
  readonly folder: string | null;
  /** The folder is chosen, but the browser asks again before it may be used. */
  readonly accessLost: boolean;
  readonly hasPassword: boolean;
  readonly lastSuccessAt: number | null;
  /** What else there is to say of the last backups, and the next. */
  readonly news: readonly string[];
  /** Taking over what other devices leave in the folder. */
  readonly merging: {
    readonly enabled: boolean;
    readonly last: { readonly outcome: string; readonly at: number } | null;
  };
}

export interface BackupSettings {
  readonly enabled: boolean;
  readonly schedule: Preferences['autoExportSchedule'];
}

export type BackupEnd = 'saved' | 'waiting' | 'cancelled' | 'lost-access' | { failure: string };

export interface BackupKeeper {
  /** Also brings the preferences for the schedule up to date. */
  read(): Promise<KeptBackups>;
  configure(settings: BackupSettings): Promise<unknown>;
  /** False when the person chose none. */
  pickFolder(): Promise<boolean>;
  /** Asks the person again where that is needed. Whether the folder may be used now. */
  regainAccess(): Promise<boolean>;
  readonly accessLostText: string;
  setMerging(enabled: boolean): Promise<unknown>;
  matchesPassword(typed: string): Promise<boolean>;
  savePassword(password: string): Promise<void>;
  /** Something that was missing is there: a backup may be due. */
  runWhatIsDue(): void;
  backUp(watch: BackupWatch): Promise<BackupEnd>;
}

export const formatBackupTime = (at: number | null) =>
  at === null ? exportTexts.noneFromThisDevice : formatDateAndTime(at);

/** `reason`: what the phone or the browser calls it. */
export const describeBackupFailure = (reason: string) => {
  if (reason.includes(ARCHIVE_TOO_LARGE)) return archiveTexts.saveFailures['too-large'];
  return reason.includes('destination-full')
    ? `${texts.backupFailed} ${texts.destinationFull}`
    : texts.backupFailed;
};
