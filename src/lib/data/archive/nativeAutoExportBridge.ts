/**
 * The phone's own backups: the shell keeps the folder, the password and the schedule, and writes
 * what the app hands to it. It also fetches what other devices left in the folder.
 */
import { registerNativePlugin } from '#lib/native/registry.ts';
import type { Preferences } from '../prefs/preferenceTables.ts';
import type { Argon2idParams } from '../rules/argon2idParams.ts';

/** Times in ms; what never was is null or missing. */
export interface AutoExportStatus {
  readonly enabled: boolean;
  readonly schedule: Preferences['autoExportSchedule'];
  /** Empty without a folder, and once the system has taken the leave to use it back. */
  readonly destinationUri?: string | null;
  readonly destinationLabel?: string | null;
  readonly hasPassword: boolean;
  readonly lastSuccessAt?: number | null;
  readonly nextDueAt?: number | null;
  /** When the journal was as the last backup in the folder has it. */
  readonly lastSnapshotAt?: number | null;
  /** The same of one that the shell holds ready until it is due. */
  readonly stagedSnapshotAt?: number | null;
  /** A backup was due, but has to wait for the app to be unlocked. */
  readonly deferredAt?: number | null;
  /** Until the next success. */
  readonly lastFailureAt?: number | null;
  readonly lastFailureReason?: string | null;
  readonly folderSync?: boolean;
  readonly folderLastOutcome?: string | null;
  readonly folderLastAt?: number | null;
}

interface Transfer {
  readonly transferId: string;
}

export interface AutoExportPlugin {
  status(): Promise<AutoExportStatus>;
  /** Stays off without a folder. */
  configure(settings: Pick<AutoExportStatus, 'enabled' | 'schedule'>): Promise<AutoExportStatus>;
  configureFolderSync(settings: { enabled: boolean }): Promise<AutoExportStatus>;
  /** Asks the person for a folder. */
  pickDestination(): Promise<{ readonly picked: boolean }>;

  checkPassword(typed: { password: string }): Promise<{ readonly matches: boolean }>;
  setPassword(chosen: { password: string }): Promise<void>;
  /** No key without a password. `raw`: of the password as it was typed, not as it is normalised. */
  deriveKey(wanted: {
    salt: string;
    kdf: Argon2idParams;
    raw?: boolean;
  }): Promise<{ readonly key?: string | null }>;

  beginBackup(backup: {
    fileName: string;
    snapshotAt: number;
    scheduled: boolean;
  }): Promise<Transfer>;
  /** `offset` counts the bytes that were sent before. */
  appendBackup(piece: Transfer & { offset: number; base64: string }): Promise<void>;
  /** Written and read back, or held ready until it is due. */
  finishBackup(
    whole: Transfer & { byteLength: number; sha256: string },
  ): Promise<{ readonly staged?: boolean; readonly writtenAt?: number | null }>;
  abortBackup(transfer: Transfer): Promise<void>;
  abortPendingTransfers(): Promise<void>;

  /** Fails where the system lets the app post nothing. */
  notifyFailure(notice: { title: string; body: string; channelName: string }): Promise<void>;

  /** A copy of the newest backup of another device that wasn't reported as done with yet. */
  stageFolderArchive(): Promise<{
    readonly path?: string | null;
    readonly modifiedAt?: number | null;
  }>;
  finishFolderArchive(report: { modifiedAt: number; outcome: string }): Promise<void>;
}

export const nativeAutoExport = registerNativePlugin<AutoExportPlugin>(
  'data/archive/nativeAutoExportBridge',
);
