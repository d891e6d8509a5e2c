/** Hands a finished file to the person: by the phone's save dialog, the share sheet or a download. */
import { isNative } from '#lib/native/platform.ts';
import { freeBytes } from '../rules/freeBytes.ts';
import { deliverNativeFile, PIECE_BYTES, type DeliveryFile } from './nativeFileDeliveryBridge.ts';

/** "downloaded" stands for saved on a phone, too. */
export type DeliveryResult = 'shared' | 'cancelled' | 'downloaded';

export const deliverFile = async (fileName: string, file: Blob): Promise<DeliveryResult> => {
  if (isNative()) return deliverNativeFile({ fileName, type: file.type, body: piecesOf(file) });
  const named = new File([file], fileName, { type: file.type });
  return (await share(named)) ?? download(named);
};

/** For a file that is still being written while it is handed over. */
export const deliverStreamedFile = async (file: DeliveryFile): Promise<DeliveryResult> => {
  if (isNative()) return deliverNativeFile(file);
  const pieces: Blob[] = [];
  // With a blob for each piece, the browser may keep the pieces on the disk, and the memory is free.
  for await (const bytes of file.body) {
    pieces.push(new Blob([bytes]));
    freeBytes(bytes);
  }
  return deliverFile(file.fileName, new Blob(pieces, { type: file.type }));
};

async function* piecesOf(file: Blob) {
  for (let start = 0; start < file.size; start += PIECE_BYTES) {
    yield new Uint8Array(await file.slice(start, start + PIECE_BYTES).arrayBuffer());
  }
}

/** Answers with nothing where no share sheet takes the file. */
const share = async (file: File): Promise<DeliveryResult | undefined> => {
  try {
    if (!navigator.canShare?.({ files: [file] })) return undefined;
    await navigator.share({ files: [file], title: file.name });
    return 'shared';
  } catch (error) {
    return (error as Error).name === 'AbortError' ? 'cancelled' : undefined;
  }
};

/** Some browsers fetch the file only after the click, and a large one takes a while (December 2026). */
const ADDRESS_LASTS_MS = 60_000;

const download = (file: File): DeliveryResult => {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = file.name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LASTS_MS);
  return 'downloaded';
};
