/** What stands in the clear at the front of a backup: how its key is made, and how it is cut. */
import { CorruptArchiveError, UnsupportedArchiveError } from '../rules/archiveErrors.ts';
import { isWithinCeiling, type Argon2idParams } from '../rules/argon2idParams.ts';
import { decodeBase64, encodeBase64 } from '../rules/base64.ts';
import { ARCHIVE_FORMAT_VERSION, MAX_BODY_BYTES } from './archiveBody.ts';
import type { ByteReader, Bytes } from './byteStreams.ts';

const MAGIC = 'TAVLND';
/**
 * `MAGIC` in six bytes, the version in two and the length of the JSON in four, big-endian as
 * `DataView` writes them.
 */
const PREFIX_BYTES = 12;
const MAX_HEADER_BYTES = 65536;

export const ARCHIVE_CHUNK_SIZE = 1024 * 1024;
const MIN_CHUNK_SIZE = 64 * 1024;
const MAX_CHUNK_SIZE = 16 * ARCHIVE_CHUNK_SIZE;

export interface ArchiveHeader {
  readonly formatVersion: number;
  readonly kdf: Argon2idParams;
  readonly salt: Bytes;
  /** How many bytes of the body each chunk but the last one seals. */
  readonly chunkSize: number;
  readonly totalChunks: number;
}

/** The bytes as stored: every chunk vouches for them. */
export interface ReadHeader {
  readonly header: ArchiveHeader;
  readonly headerBytes: Bytes;
}

export const encodeArchiveHeader = ({ formatVersion, salt, ...header }: ArchiveHeader): Bytes => {
  // Picked one by one, so that nothing else a `kdf` object carries gets into the file.
  const { memorySize, iterations, parallelism, hashLength } = header.kdf;
  const json = new TextEncoder().encode(
    JSON.stringify({
      kdf: { memorySize, iterations, parallelism, hashLength },
      salt: encodeBase64(salt),
      chunkSize: header.chunkSize,
      totalChunks: header.totalChunks,
    }),
  );
  const bytes = new Uint8Array(PREFIX_BYTES + json.length);
  bytes.set(new TextEncoder().encode(MAGIC));
  const view = new DataView(bytes.buffer);
  view.setUint16(6, formatVersion);
  view.setUint32(8, json.length);
  bytes.set(json, PREFIX_BYTES);
  return bytes;
};

export const readArchiveHeader = async (reader: ByteReader): Promise<ReadHeader> => {
  // A file of under 12 bytes becomes a prefix of zeros, which then fails the check of `MAGIC`: it
  // counts as no archive, not as a damaged one.
  const prefix = await reader.readExactly(PREFIX_BYTES).catch(() => new Uint8Array(PREFIX_BYTES));
  const view = new DataView(prefix.buffer);
  const formatVersion = view.getUint16(6);
  if (new TextDecoder().decode(prefix.subarray(0, 6)) !== MAGIC || formatVersion === 0) {
    throw new UnsupportedArchiveError('not-an-archive');
  }
  // Judged before the length and the JSON, which a newer format may lay out in another way.
  if (formatVersion > ARCHIVE_FORMAT_VERSION) throw new UnsupportedArchiveError('newer-version');

  const length = view.getUint32(8);
  // Checked before reading, so a damaged length cannot ask for up to 4 GB.
  if (length > MAX_HEADER_BYTES) throw unreadable();
  const json = await reader.readExactly(length);
  // Put together from the bytes read, not encoded anew: JSON written again could differ from what
  // the chunks were sealed with.
  const headerBytes = new Uint8Array(PREFIX_BYTES + length);
  headerBytes.set(prefix);
  headerBytes.set(json, PREFIX_BYTES);
  return { header: { formatVersion, ...parseArchiveHeader(json) }, headerBytes };
};

const unreadable = () => new CorruptArchiveError('the archive header is not readable');

export const parseArchiveHeader = (json: Uint8Array): Omit<ArchiveHeader, 'formatVersion'> => {
  try {
    const { kdf, salt, chunkSize, totalChunks } = JSON.parse(new TextDecoder().decode(json));
    // The sizes are compared once they are known to be whole numbers above zero. Their product is
    // limited too: with chunks of 1 MiB, 8192 pass and 8193 do not. `isWithinCeiling` looks at
    // `kdf` before a key is made from it.
    const isSound =
      typeof salt === 'string' &&
      isWithinCeiling(kdf) &&
      [chunkSize, totalChunks].every((value) => Number.isInteger(value) && value > 0) &&
      chunkSize >= MIN_CHUNK_SIZE &&
      chunkSize <= MAX_CHUNK_SIZE &&
      chunkSize * totalChunks <= MAX_BODY_BYTES;
    // A salt that is no base64 throws in here, within the `try`, and ends as the same error.
    if (isSound) return { kdf, salt: decodeBase64(salt), chunkSize, totalChunks };
  } catch {
    // No JSON, no object, or no base64.
  }
  throw unreadable();
};
