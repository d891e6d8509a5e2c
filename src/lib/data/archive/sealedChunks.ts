/**
 * The body of a backup, sealed piece by piece. Each chunk vouches for the header and for its own
 * place, so that none can be changed, swapped or left out.
 */
import { CorruptArchiveError } from '../rules/archiveErrors.ts';
import { freeBytes } from '../rules/freeBytes.ts';
import { openSealedBytes, SEALED_OVERHEAD_BYTES, sealBytes } from '../rules/sealedBytes.ts';
import { MAX_JSON_BYTES } from './archiveBody.ts';
import { encodeArchiveHeader, type ArchiveHeader, type ReadHeader } from './archiveHeader.ts';
import { sliceIntoChunks, type ByteReader, type Bytes, type ByteStream } from './byteStreams.ts';

const chunkAssociatedData = (headerBytes: Uint8Array, index: number): Bytes => {
  const data = new Uint8Array(headerBytes.length + 4);
  data.set(headerBytes);
  new DataView(data.buffer).setUint32(headerBytes.length, index);
  return data;
};

/**
 * Lets the page answer between two chunks. Some browsers seal and open a chunk without a pause, and a long
 * backup would freeze the page (seen in December 2026). A timer would take its time while the page is hidden.
 */
const letPageAnswer = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

/** The header first, then one sealed chunk at a time. Who takes them may free them. */
export async function* sealArchiveChunks(key: Uint8Array, header: ArchiveHeader, body: ByteStream) {
  const headerBytes = encodeArchiveHeader(header);
  yield headerBytes.slice();
  let index = 0;
  for await (const slice of sliceIntoChunks(body, header.chunkSize)) {
    if (index === header.totalChunks) {
      throw new Error('the archive body is longer than its header declares');
    }
    yield await sealBytes(key, slice, chunkAssociatedData(headerBytes, index));
    index += 1;
    await letPageAnswer();
  }
  if (index < header.totalChunks) {
    throw new Error('the archive body is shorter than its header declares');
  }
}

export async function* openArchiveChunks(
  reader: ByteReader,
  { header, headerBytes }: ReadHeader,
  key: Uint8Array,
) {
  const { chunkSize, totalChunks } = header;
  const memory = new Uint8Array(chunkSize + SEALED_OVERHEAD_BYTES);
  for (let index = 0; index < totalChunks; index += 1) {
    const sealed = await readChunk(reader, memory, index === totalChunks - 1);
    const place = `${index + 1} of ${totalChunks}`;
    if (sealed.length <= SEALED_OVERHEAD_BYTES) {
      throw new CorruptArchiveError(`the archive ends before chunk ${place}`);
    }
    const opening = openSealedBytes(key, sealed, chunkAssociatedData(headerBytes, index));
    const plain = await opening.catch(async (error: unknown) => {
      const isDamaged = await chunkLooksDamaged(key, sealed, index);
      throw isDamaged ? new CorruptArchiveError(`chunk ${place} is damaged`) : error;
    });
    yield plain;
    freeBytes(plain);
    await letPageAnswer();
  }
}

const readChunk = async (reader: ByteReader, memory: Bytes, isLast: boolean) => {
  const length = await reader.fill(memory);
  if (isLast) {
    if (await reader.atEnd()) return memory.subarray(0, length);
    throw new CorruptArchiveError('the final archive chunk exceeds its declared size');
  }
  if (length === memory.length) return memory;
  throw new CorruptArchiveError(`the file ends after ${length} of ${memory.length} bytes`);
};

const NONCE_BYTES = 12;
const OPENING_BYTES = 6;

/**
 * Tells damage from a wrong password, which both fail to open. What the right key makes of the first
 * bytes looks like the beginning of a body, even where other bytes of the chunk were changed.
 */
export const chunkLooksDamaged = async (key: Uint8Array, sealed: Uint8Array, index: number) => {
  if (index > 0) return true;
  if (sealed.length < SEALED_OVERHEAD_BYTES + OPENING_BYTES) return false;
  try {
    const opening = new DataView(await decryptOpening(key, sealed));
    const [brace, quote] = [0x7b, 0x22];
    return (
      opening.getUint32(0) <= MAX_JSON_BYTES &&
      opening.getUint8(4) === brace &&
      opening.getUint8(5) === quote
    );
  } catch {
    return false;
  }
};

/** Without its check, AES-GCM is a stream of key bytes that begins at 2 behind the nonce. */
const decryptOpening = async (key: Uint8Array, sealed: Uint8Array) => {
  const counter = new Uint8Array(16);
  counter.set(sealed.subarray(0, NONCE_BYTES));
  counter[15] = 2;
  const algorithm = { name: 'AES-CTR', counter, length: 32 };
  const imported = await crypto.subtle.importKey('raw', key as Bytes, 'AES-CTR', false, [
    'decrypt',
  ]);
  const opening = sealed.slice(NONCE_BYTES, NONCE_BYTES + OPENING_BYTES);
  return crypto.subtle.decrypt(algorithm, imported, opening);
};
