/**
 * What a backup's chunks carry: the length of a JSON text, the text with the journal and the
 * preferences, and then the media files, one after another.
 */
import { ArchiveTooLargeError, CorruptArchiveError } from '../rules/archiveErrors.ts';
import { freeBytes } from '../rules/freeBytes.ts';
import { isStorableFileName } from '../photos/fileNames.ts';
import { ARCHIVED_PREFERENCE_KEYS, type Preferences } from '../prefs/preferenceTables.ts';
import { LATEST_SCHEMA_VERSION } from '../schema/version.ts';
import { migrateArchivePayload } from './formatMigrations.ts';
import { readMediaFiles, type MediaFiles } from './mediaFileBatches.ts';
import type { ByteReader, ByteStream } from './byteStreams.ts';

declare const APP_VERSION: string;

/** Written by this build. Version 1 is still read. */
export const ARCHIVE_FORMAT_VERSION = 2;

export const MAX_JSON_BYTES = 128 * 1024 ** 2;
export const MAX_BODY_BYTES = 8 * 1024 ** 3;

export interface ArchivedFileEntry {
  readonly name: string;
  readonly length: number;
}

export interface ArchivePayload {
  /** Not looked at yet: only a check of every collection makes a journal of it. */
  readonly journal: unknown;
  readonly preferences?: Readonly<Record<string, unknown>>;
  readonly files: readonly ArchivedFileEntry[];
}

export interface ArchiveContents extends MediaFiles {
  readonly journal: object;
  /** Those that don't belong into a backup are left out. */
  readonly preferences: Partial<Preferences>;
}

interface EncodedBody {
  readonly bodyLength: number;
  readonly body: ByteStream;
}

/** Refuses what could be written, but never read again. */
export const encodeArchiveBody = (contents: ArchiveContents): EncodedBody => {
  const { journal, preferences, files } = contents;
  // The first characters stay as they are: by them a damaged backup is told from a wrong password.
  const json = new TextEncoder().encode(
    JSON.stringify({
      writer: { app: APP_VERSION, schema: LATEST_SCHEMA_VERSION },
      journal,
      preferences: Object.fromEntries(
        ARCHIVED_PREFERENCE_KEYS.map((key) => [key, preferences[key]]),
      ),
      files: files.map(({ name, length }) => ({ name, length })),
    }),
  );
  const bodyLength = files.reduce((sum, { length }) => sum + length, 4 + json.length);
  if (json.length > MAX_JSON_BYTES || bodyLength > MAX_BODY_BYTES) throw new ArchiveTooLargeError();
  return { bodyLength, body: bodyOf(json, contents) };
};

async function* bodyOf(json: Uint8Array, files: MediaFiles) {
  const length = new Uint8Array(4);
  new DataView(length.buffer).setUint32(0, json.length);
  yield length;
  yield json;
  yield* readMediaFiles(files);
}

/** Who takes it may free its bytes: nobody else holds them. */
export interface ArchivedFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

export interface DecodedArchive {
  readonly payload: ArchivePayload;
  /** Read as they are asked for. Only who reads them to the end knows that the backup is whole. */
  readonly files: AsyncIterable<ArchivedFile>;
}

export const decodeArchiveBody = async (
  reader: ByteReader,
  formatVersion: number,
): Promise<DecodedArchive> => {
  const length = new DataView((await reader.readExactly(4)).buffer).getUint32(0);
  if (length > MAX_JSON_BYTES) throw unreadable();
  const payload = parseBodyJson(await reader.readExactly(length));
  return {
    payload: migrateArchivePayload(payload, formatVersion),
    files: readFileEntries(reader, payload.files),
  };
};

const unreadable = () => new CorruptArchiveError('the archive contents are not readable');

const parseBodyJson = (json: Uint8Array): ArchivePayload => {
  let payload: ArchivePayload;
  try {
    payload = JSON.parse(new TextDecoder().decode(json));
  } catch {
    throw unreadable();
  } finally {
    freeBytes(json);
  }
  if (!payload?.journal || !Array.isArray(payload.files) || !payload.files.every(isFileEntry)) {
    throw unreadable();
  }
  return payload;
};

const isFileEntry = (entry: Partial<ArchivedFileEntry> | null) =>
  typeof entry?.name === 'string' &&
  isStorableFileName(entry.name) &&
  Number.isInteger(entry.length) &&
  entry.length! >= 0 &&
  entry.length! <= MAX_BODY_BYTES;

async function* readFileEntries(reader: ByteReader, entries: readonly ArchivedFileEntry[]) {
  for (const { name, length } of entries) yield { name, bytes: await reader.readExactly(length) };
  if (!(await reader.atEnd())) {
    throw new CorruptArchiveError('the archive holds more than it declares');
  }
}
