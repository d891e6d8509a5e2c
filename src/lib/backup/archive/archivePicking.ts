/** Asks for a backup, and reads the file that was chosen. */
import {
  ALTERNATE_ARCHIVE_EXTENSION,
  ARCHIVE_EXTENSION,
} from '#lib/data/archive/backupFileNames.ts';
import { freeBytes } from '#lib/data/rules/freeBytes.ts';
import { pickFilesWithInput } from '#lib/kit/media/import/pickFilesWithInput.ts';
import type { ByteStream } from '#lib/data/archive/byteStreams.ts';
import type { ArchiveFailure } from './archiveFailures.ts';

export interface PickedArchive {
  readonly name: string;
  /** From the start each time: one pick can be checked, and then restored. */
  bytes(): ByteStream;
}

// Phones know neither ending: they offer such files as plain bytes.
const ACCEPTED = [ARCHIVE_EXTENSION, ALTERNATE_ARCHIVE_EXTENSION, 'application/octet-stream'];

/** Nothing when the person chose no file. */
export const pickArchiveFile = async (): Promise<
  { readonly picked: PickedArchive } | ArchiveFailure | undefined
> => {
  const [file] = await pickFilesWithInput(ACCEPTED.join(','));
  if (!file) return undefined;
  if (file.size === 0) return { ok: false, kind: 'empty-file' };
  return { picked: { name: file.name, bytes: () => fileByteStream(file) } };
};

export const fileByteStream = (file: Blob) => readStream(file.stream());

export async function* readStream(stream: ReadableStream<Uint8Array<ArrayBuffer>>) {
  const reader = stream.getReader();
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return;
      yield value;
      freeBytes(value);
    }
  } finally {
    // Whoever stops early needs the rest no more.
    await reader.cancel().catch(() => undefined);
    reader.releaseLock();
  }
}
