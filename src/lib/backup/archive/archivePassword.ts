/** Locks a backup with a password, and opens it again. */
import {
  ARCHIVE_FORMAT_VERSION,
  decodeArchiveBody,
  encodeArchiveBody,
  type ArchiveContents,
  type DecodedArchive,
} from '#lib/data/archive/archiveBody.ts';
import { ARCHIVE_CHUNK_SIZE, readArchiveHeader } from '#lib/data/archive/archiveHeader.ts';
import { archiveByteReader, type ByteStream } from '#lib/data/archive/byteStreams.ts';
import { openArchiveChunks, sealArchiveChunks } from '#lib/data/archive/sealedChunks.ts';
import { keepFilesForBackup } from '#lib/data/photos/photoStore.ts';
import { freeBytes } from '#lib/data/rules/freeBytes.ts';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { kdfParamsFor, type Argon2idParams } from '#lib/lock/keys/credentialConsumers.ts';
import { deriveArgon2idKey, randomSalt } from '#lib/lock/keys/keyDerivation.ts';

/** Stands in for a password that the phone keeps: it must give the key that the password would. */
export type ArchiveKeyDeriver = (salt: Uint8Array, kdf: Argon2idParams) => Promise<Uint8Array>;

/** Part of the file format: it lets a backup without a password be opened by any device. */
const EMPTY_PASSWORD_PHRASE = 'jumbo quill vortex hush cobalt inks';

/** The same letters can be typed in several ways; the key must not depend on the keyboard. */
export const normalizeArchivePassword = (password: string) =>
  password === '' ? EMPTY_PASSWORD_PHRASE : password.normalize('NFC');

interface WriteOptions {
  readonly kdf?: Argon2idParams;
  readonly signal?: AbortSignal;
  /** In bytes of what is sealed. */
  readonly onProgress?: (done: number, total: number) => void;
}

/** The pieces of the file, each made when it is asked for. */
export async function* encryptArchive(
  contents: ArchiveContents,
  secret: string | ArchiveKeyDeriver,
  options?: WriteOptions,
) {
  const letFilesGo = keepFilesForBackup(contents.files.map(({ name }) => name));
  try {
    yield* sealContents(contents, secret, options);
  } finally {
    letFilesGo();
  }
}

async function* sealContents(
  contents: ArchiveContents,
  secret: string | ArchiveKeyDeriver,
  { kdf = kdfParamsFor('archive-export'), signal, onProgress }: WriteOptions = {},
) {
  signal?.throwIfAborted();
  const { bodyLength, body } = encodeArchiveBody(contents);
  const salt = randomSalt();
  const deriveKey = typeof secret === 'string' ? keyOf(normalizeArchivePassword(secret)) : secret;
  const key = await deriveKey(salt, kdf);
  const header = {
    formatVersion: ARCHIVE_FORMAT_VERSION,
    kdf,
    salt,
    chunkSize: ARCHIVE_CHUNK_SIZE,
    totalChunks: Math.ceil(bodyLength / ARCHIVE_CHUNK_SIZE),
  };
  try {
    yield* sealArchiveChunks(key, header, watched(body, bodyLength, { signal, onProgress }));
  } finally {
    key.fill(0);
  }
}

const keyOf =
  (password: string, mainThread = true): ArchiveKeyDeriver =>
  (salt, kdf) =>
    deriveArgon2idKey(password, salt, kdf, { mainThread });

async function* watched(body: ByteStream, total: number, { signal, onProgress }: WriteOptions) {
  let done = 0;
  onProgress?.(done, total);
  for await (const piece of body) {
    signal?.throwIfAborted();
    done += piece.length;
    onProgress?.(done, total);
    yield piece;
    freeBytes(piece);
  }
}

/** `fallback` goes with a deriver: a second one, or a password to take as it was typed. */
export const decryptArchive = async (
  bytes: ByteStream,
  secret: string | ArchiveKeyDeriver,
  fallback?: string | ArchiveKeyDeriver,
): Promise<DecodedArchive> => {
  const [first, second] = keysToTry(secret, fallback);
  const source = makeReplay(bytes);
  try {
    if (!second) return await openArchive(source.read(), first);
    return await openArchive(source.record(), first).catch((error: unknown) => {
      if (!(error instanceof DecryptionFailedError)) throw error;
      return openArchive(source.readAgain(), second);
    });
  } catch (error) {
    await source.close();
    throw error;
  } finally {
    source.forget();
  }
};

const keysToTry = (
  secret: string | ArchiveKeyDeriver,
  fallback?: string | ArchiveKeyDeriver,
): [ArchiveKeyDeriver, ArchiveKeyDeriver?] => {
  // The page must stay responsive while it opens a backup.
  const typed = (password: string) => keyOf(password, false);
  if (typeof secret !== 'string') {
    return [secret, typeof fallback === 'string' ? typed(fallback) : fallback];
  }
  const normalized = normalizeArchivePassword(secret);
  const wasChanged = secret !== '' && secret !== normalized;
  return [typed(normalized), wasChanged ? typed(secret) : undefined];
};

/** Keeps what was read, so that a second key can be tried on a stream that flows only once. */
const makeReplay = (bytes: ByteStream) => {
  const pieces = bytes[Symbol.asyncIterator]();
  let recorded: Uint8Array[] | undefined;
  async function* read(before: readonly Uint8Array[] = []) {
    yield* before;
    for (;;) {
      const { done, value } = await pieces.next();
      if (done) return;
      recorded?.push(value.slice());
      yield value;
    }
  }
  const forget = () => void (recorded = undefined);

  return {
    read: () => read(),
    record() {
      recorded = [];
      return read();
    },
    readAgain() {
      const before = recorded;
      forget();
      return read(before);
    },
    forget,
    close: () => pieces.return?.(),
  };
};

const openArchive = async (bytes: ByteStream, deriveKey: ArchiveKeyDeriver) => {
  const reader = archiveByteReader(bytes);
  const read = await readArchiveHeader(reader);
  const { salt, kdf, formatVersion } = read.header;
  const persistedParams = kdfParamsFor('archive-import', { persistedParams: kdf });
  const key = await deriveKey(salt, persistedParams);
  const body = archiveByteReader(clearingKey(key, openArchiveChunks(reader, read, key)));
  return decodeArchiveBody(body, formatVersion);
};

async function* clearingKey(key: Uint8Array, chunks: ByteStream) {
  try {
    yield* chunks;
  } finally {
    key.fill(0);
  }
}
