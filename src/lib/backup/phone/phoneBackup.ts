/** Hands a backup to the phone, which writes it into the person's folder now or when it is due. */
import { scheduledBackupFileName } from '#lib/data/archive/backupFileNames.ts';
import {
  nativeAutoExport,
  type AutoExportStatus,
} from '#lib/data/archive/nativeAutoExportBridge.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { bytesToHex } from '#lib/data/journal/journalStorage.ts';
import { decodeBase64, encodeBase64 } from '#lib/data/rules/base64.ts';
import { createSha256 } from '#lib/data/rules/sha256.ts';
import { isNative } from '#lib/native/platform.ts';
import type { ByteStream } from '#lib/data/archive/byteStreams.ts';
import { encryptArchive, type ArchiveKeyDeriver } from '../archive/archivePassword.ts';
import { runOnFolderQueue } from '../schedule/folderQueue.ts';
import { piecesUnlessStopped, unlessStopped } from '../schedule/stoppable.ts';
import type { BackupSource, BackupWatch } from '../folder/folderBackup.ts';

export type NativeBackupOutcome =
  | { readonly outcome: 'ok'; readonly writtenAt: number }
  /** The phone holds it ready, and writes it when it is due. */
  | { readonly outcome: 'staged' }
  | { readonly outcome: 'needs-destination' }
  | { readonly outcome: 'cancelled' }
  | { readonly outcome: 'failed'; readonly reason: string };

interface NativeBackupOptions {
  readonly now?: number;
  readonly watch?: BackupWatch;
  /** Nobody waits for it: the phone may write it later. */
  readonly scheduled?: boolean;
  /** Called once the backup is written, with the moment that it holds. */
  recordBackup(at: number): void;
}

const keyFromPhone =
  (raw?: true): ArchiveKeyDeriver =>
  async (salt, kdf) => {
    const { key } = await nativeAutoExport.deriveKey({ salt: encodeBase64(salt), kdf, raw });
    if (!key) throw new Error('no-password');
    return decodeBase64(key);
  };

export const nativeArchiveKey = keyFromPhone();
/** Of the password as it was typed: backups of other devices may have been locked that way. */
export const nativeRawArchiveKey = keyFromPhone(true);

/** The phone counts from its last backup until the next one is due, also when that lies in another folder. */
let isFolderEmpty = false;

/** For a folder that was just picked: the next backup is written at once. */
export const expectFirstBackup = () => void (isFolderEmpty = true);

/**
 * Runs once the folder is free. Only a phone that doesn't tell its status, or doesn't let it be
 * changed, throws.
 */
export const runNativeAutoExport = async (
  source: BackupSource,
  options: NativeBackupOptions,
): Promise<NativeBackupOutcome> =>
  isNative()
    ? runOnFolderQueue((signal) => backUp(source, options, signal), options.watch?.signal, {
        outcome: 'cancelled',
      })
    : { outcome: 'failed', reason: 'not-native' };

const backUp = async (
  { snapshot, snapshotAt, preferences }: BackupSource,
  { now = Date.now(), watch, scheduled = false, recordBackup }: NativeBackupOptions,
  signal: AbortSignal,
): Promise<NativeBackupOutcome> => {
  const status = await nativeAutoExport.status();
  if (!status.destinationUri) return giveUpDestination(status);
  try {
    signal.throwIfAborted();
    const capturedAt = snapshotAt ?? now;
    // One media file at a time: a backup in the background may take longer, but not the memory.
    const { journal, files, readFile } = snapshot;
    const contents = { journal, files, readFile, preferences };
    const archive = encryptArchive(contents, nativeArchiveKey, { ...watch, signal });
    const backup = {
      fileName: scheduledBackupFileName(now),
      snapshotAt: capturedAt,
      scheduled: scheduled && !isFolderEmpty,
    };
    const { staged, writtenAt } = await sendBackup(backup, archive, signal);
    if (staged) return { outcome: 'staged' };
    if (!writtenAt) throw new Error('verification-failed');
    isFolderEmpty = false;
    recordBackup(capturedAt);
    return { outcome: 'ok', writtenAt };
  } catch (error) {
    if (signal.aborted) return { outcome: 'cancelled' };
    const reason = messageOf(error);
    if (reason.includes('destination-revoked')) return giveUpDestination(status);
    return { outcome: 'failed', reason: reason || 'auto-export failed' };
  }
};

/** Switches scheduled backups off, as their folder is lost. The screens ask for another one. */
export const giveUpDestination = async ({
  enabled,
  schedule,
}: AutoExportStatus): Promise<NativeBackupOutcome> => {
  if (enabled) {
    prefs.backupFolderLost = true;
    await nativeAutoExport.configure({ enabled: false, schedule });
  }
  return { outcome: 'needs-destination' };
};

const messageOf = (error: unknown) => ((error as Error | null)?.message ?? '').trim();

const sendBackup = async (
  backup: Parameters<typeof nativeAutoExport.beginBackup>[0],
  archive: ByteStream,
  signal: AbortSignal,
) => {
  const { transferId } = await nativeAutoExport.beginBackup(backup);
  try {
    const sha256 = createSha256();
    let offset = 0;
    for await (const piece of piecesUnlessStopped(archive, signal)) {
      sha256.update(piece);
      await nativeAutoExport.appendBackup({ transferId, offset, base64: encodeBase64(piece) });
      offset += piece.length;
    }
    signal.throwIfAborted();
    const whole = { transferId, byteLength: offset, sha256: bytesToHex(sha256.digest()) };
    const finish = () => unlessStopped(nativeAutoExport.finishBackup(whole), signal);
    return await finish().catch((error: unknown) => {
      // Somebody waits for it, and what went wrong with the folder may be over by now.
      if (backup.scheduled || !MAY_PASS.test(messageOf(error))) throw error;
      return finish();
    });
  } finally {
    // After success, too: the phone keeps what it holds of a backup until it is told to let go.
    await nativeAutoExport.abortBackup({ transferId }).catch(() => undefined);
  }
};

const MAY_PASS = /verification-failed|destination-full|partial-write/;
