/** Hands files to the phone's save dialog, piece by piece, so that none is ever held whole. */
import { registerNativePlugin } from '#lib/native/registry.ts';
import { encodeBase64 } from '../rules/base64.ts';
import { createSha256 } from '../rules/sha256.ts';
import { bytesToHex } from '../sqlite/driver.ts';

/** Names one run of the app, between two resets of all that the phone keeps for it. */
export interface PhoneRun {
  readonly processId: string;
  readonly resetEpoch: number;
}

export interface RecoveryStatus extends PhoneRun {
  /** Part of an unfinished file still lies where it was to be saved. */
  readonly cleanupPending: boolean;
  /** The app ended in the middle of a file. */
  readonly interrupted: boolean;
}

interface Transfer {
  readonly transferId: string;
}

export interface FileDeliveryPlugin {
  beginFile(file: { fileName: string; type: string; recordBackup: boolean }): Promise<Transfer>;
  /** `offset` counts the bytes that were sent before. */
  appendFile(piece: Transfer & { offset: number; base64: string }): Promise<void>;
  /** Asks the person where to save it; not saved means that they changed their mind. */
  finishFile(
    whole: Transfer & { byteLength: number; sha256: string },
  ): Promise<{ readonly saved: boolean }>;
  abortFile(transfer: Transfer): Promise<void>;
  recoveryStatus(): Promise<RecoveryStatus>;
  abortPendingTransfers(): Promise<void>;
}

export const nativeFileDelivery = registerNativePlugin<FileDeliveryPlugin>(
  'data/archive/nativeFileDeliveryBridge',
);

export interface DeliveryFile {
  readonly fileName: string;
  /** The media type. */
  readonly type: string;
  readonly body: AsyncIterable<Uint8Array<ArrayBuffer>>;
  /** Once it is saved, it counts as the last backup. */
  readonly recordBackup?: boolean;
}

/** The most that the phone takes at once. */
export const PIECE_BYTES = 1_048_576;

export const deliverNativeFile = async ({
  fileName,
  type,
  body,
  recordBackup = false,
}: DeliveryFile): Promise<'downloaded' | 'cancelled'> => {
  const sha256 = createSha256();
  const { transferId } = await nativeFileDelivery.beginFile({ fileName, type, recordBackup });
  try {
    let offset = 0;
    for await (const bytes of body) {
      sha256.update(bytes);
      for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
        const piece = bytes.subarray(start, start + PIECE_BYTES);
        await nativeFileDelivery.appendFile({ transferId, offset, base64: encodeBase64(piece) });
        offset += piece.length;
      }
    }
    const { saved } = await nativeFileDelivery.finishFile({
      transferId,
      byteLength: offset,
      sha256: bytesToHex(sha256.digest()),
    });
    return saved ? 'downloaded' : 'cancelled';
  } finally {
    // After success, too: the phone keeps what it holds of a file until it is told to let go.
    await nativeFileDelivery.abortFile({ transferId }).catch(() => undefined);
  }
};
