/** The phone's save dialog, and the files that were saved through it. */
import type { FileDeliveryPlugin } from '#lib/data/archive/nativeFileDeliveryBridge.ts';
import { decodeBase64 } from '#lib/data/rules/base64.ts';
import { bytesToHex } from '#lib/data/sqlite/driver.ts';
import type { RestoredResult } from '#lib/native/backNavigation.ts';
import type { ShellMemory } from './memory.ts';

/**
 * What the person does in the save dialogs to come: "saved" unless a test sets "cancelled", "failed"
 * for a place that takes no file, or "open" for a dialog that still stands there when the app ends.
 */
export const SAVE_OUTCOME = 'file-delivery-outcome';
/** Where a saved file lies in the phone's memory, as a `File`. */
export const savedFileKey = (fileName: string) => `saved-file-${fileName}`;

const TRANSFER = 'file-delivery-transfer';

interface Transfer {
  readonly transferId: string;
  /** The run of the app that began it. */
  readonly run: string;
  readonly recordBackup: boolean;
  /** Whole, once the save dialog has come up. */
  readonly file?: File;
}

/** Answers with nothing while the dialog is open. */
const answerDialog = async (memory: ShellMemory, file: File) => {
  const outcome = (await memory.get<string>(SAVE_OUTCOME)) ?? 'saved';
  if (outcome === 'open') return undefined;
  await memory.delete(TRANSFER);
  if (outcome === 'failed') throw new Error('The emulated phone could not write the file');
  if (outcome === 'saved') await memory.set(savedFileKey(file.name), file);
  return { saved: outcome === 'saved' };
};

/** The dialog outlives the app: its answer waits for the next run. */
export const takeRestoredSave = async (
  memory: ShellMemory,
): Promise<RestoredResult | undefined> => {
  const transfer = await memory.get<Transfer>(TRANSFER);
  if (!transfer?.file || transfer.run === memory.run) return undefined;
  const { transferId, recordBackup, file } = transfer;
  const data = { transferId, processId: memory.run, resetEpoch: 0, recordBackup };
  const call = { pluginId: 'FileDelivery', methodName: 'finishFile' };
  try {
    const answer = await answerDialog(memory, file);
    return answer && { ...call, success: true, data: { ...data, ...answer, savedAt: Date.now() } };
  } catch {
    return { ...call, success: false, error: { data } };
  }
};

export const makeFileDelivery = (memory: ShellMemory): FileDeliveryPlugin => {
  let pieces: Uint8Array<ArrayBuffer>[] = [];
  let named = { fileName: '', type: '' };
  let interrupted = false;

  const current = async (transferId: string) => {
    const transfer = await memory.get<Transfer>(TRANSFER);
    if (transfer?.transferId !== transferId) throw new Error('no such transfer');
    return transfer;
  };
  const received = () => pieces.reduce((sum, piece) => sum + piece.length, 0);

  return {
    async beginFile({ recordBackup, ...file }) {
      pieces = [];
      named = file;
      const transfer = { transferId: crypto.randomUUID(), run: memory.run, recordBackup };
      await memory.set(TRANSFER, transfer);
      return transfer;
    },

    async appendFile({ transferId, offset, base64 }) {
      await current(transferId);
      if (offset !== received()) throw new Error(`byte ${offset} came where ${received()} was due`);
      pieces.push(decodeBase64(base64));
    },

    async finishFile({ transferId, byteLength, sha256 }) {
      const transfer = await current(transferId);
      const file = new File(pieces, named.fileName, { type: named.type });
      const digest = await crypto.subtle.digest('SHA-256', await file.arrayBuffer());
      if (file.size !== byteLength || bytesToHex(new Uint8Array(digest)) !== sha256) {
        throw new Error('the file did not arrive whole');
      }
      await memory.set(TRANSFER, { ...transfer, file });
      return (await answerDialog(memory, file)) ?? new Promise(() => {});
    },

    async abortFile({ transferId }) {
      pieces = [];
      const transfer = await memory.get<Transfer>(TRANSFER);
      if (transfer?.transferId === transferId) await memory.delete(TRANSFER);
    },

    async recoveryStatus() {
      const left = await memory.get<Transfer>(TRANSFER);
      if (left && !left.file && left.run !== memory.run) {
        await memory.delete(TRANSFER);
        interrupted = true;
      }
      return { processId: memory.run, resetEpoch: 0, cleanupPending: false, interrupted };
    },

    abortPendingTransfers: () => memory.delete(TRANSFER),
  };
};
