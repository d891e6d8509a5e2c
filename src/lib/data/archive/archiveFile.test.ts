/*
 * Backups are built in memory, read back and broken on purpose. `write` goes the whole way out,
 * from `encodeArchiveBody` through `sealArchiveChunks` to one array of bytes, and `read` goes the
 * way in, from the header through the opened chunks to the decoded body. Where something must be
 * refused that the encoders would not produce, a test lays out the prefix, header or body by hand.
 * The key, header and media files at the top are shared, and the expected chunk numbers follow
 * from their sizes.
 */
import { expect, test, vi } from 'vitest';
import { ARCHIVED_PREFERENCE_KEYS, PREFERENCE_DEFAULTS } from '../prefs/preferenceTables.ts';
import { ArchiveTooLargeError, CorruptArchiveError } from '../rules/archiveErrors.ts';
import { DecryptionFailedError } from '../rules/sealedBytes.ts';
import { decodeArchiveBody, encodeArchiveBody, type ArchiveContents } from './archiveBody.ts';
import { encodeArchiveHeader, parseArchiveHeader, readArchiveHeader } from './archiveHeader.ts';
import { archiveByteReader, type Bytes, type ByteStream } from './byteStreams.ts';
import { migrateArchivePayload } from './formatMigrations.ts';
import { readMediaFiles } from './mediaFileBatches.ts';
import { openArchiveChunks, sealArchiveChunks } from './sealedChunks.ts';

const CHUNK = 65536;
/**
 * A full chunk takes 28 bytes more in the file than it seals: 65536 become 65564. The damage test
 * finds the chunk borders by it.
 */
const SEALED = CHUNK + 28;
const key = new Uint8Array(32).fill(7);
const kdf = { memorySize: 1024, iterations: 1, parallelism: 1, hashLength: 32 };
const header = { formatVersion: 2, kdf, salt: new Uint8Array(16), chunkSize: CHUNK };

/**
 * The files fill 3 + 0 + 1 chunks. The length and the JSON in front push them over the borders and
 * make a fifth chunk, which the messages with "of 5" below count on.
 */
const mediaFiles = new Map([
  ['a.jpg', new Uint8Array(3 * CHUNK).fill(1)],
  ['empty.webm', new Uint8Array()],
  ['b.jpg', new Uint8Array(CHUNK).fill(2)],
]);

const contents = (more: Partial<ArchiveContents> = {}): ArchiveContents => ({
  journal: { entries: [{ note: 'Zażółć' }] },
  preferences: { ...PREFERENCE_DEFAULTS, name: 'Ola', lastBackupAt: 5 },
  files: [...mediaFiles].map(([name, { length }]) => ({ name, length })),
  readFile: async (name) => mediaFiles.get(name),
  ...more,
});

/**
 * Pieces of 50,000 bytes line up with neither the header nor the chunks, so the readers have to
 * join and split them.
 */
async function* inPieces(bytes: Uint8Array, size = 50_000) {
  for (let start = 0; start < bytes.length; start += size)
    yield bytes.subarray(start, start + size);
}

/**
 * The copy has a buffer of its own that starts at its first byte, so offsets into `archive.buffer`
 * hold.
 */
const join = async (parts: ByteStream | readonly Uint8Array[]): Promise<Bytes> =>
  new Uint8Array(await new Blob((await Array.fromAsync(parts)) as Bytes[]).arrayBuffer());

const write = (from = contents()) => {
  const { bodyLength, body } = encodeArchiveBody(from);
  const totalChunks = Math.ceil(bodyLength / CHUNK);
  return join(sealArchiveChunks(key, { ...header, totalChunks }, body));
};

/**
 * The header has to come off the outer reader first, as the chunks begin where it ends. The files
 * are read to the end, since extra bytes are noticed there.
 */
const read = async (archive: Uint8Array, withKey = key) => {
  const reader = archiveByteReader(inPieces(archive));
  const head = await readArchiveHeader(reader);
  const body = archiveByteReader(openArchiveChunks(reader, head, withKey));
  const { payload, files } = await decodeArchiveBody(body, head.header.formatVersion);
  return { payload, files: await Array.fromAsync(files) };
};

test('what goes into a backup comes out again, and only what belongs in it', async () => {
  const { payload, files } = await read(await write());
  expect(payload.journal).toEqual({ entries: [{ note: 'Zażółć' }] });
  expect(payload.preferences).toMatchObject({ name: 'Ola', theme: 'system' });
  expect(Object.keys(payload.preferences!).sort()).toEqual(ARCHIVED_PREFERENCE_KEYS.toSorted());
  expect(files.map(({ name, bytes }) => [name, bytes])).toEqual([...mediaFiles]);
});

test('damage is told from a wrong password, wherever it is', async () => {
  const archive = await write();
  const start = 12 + new DataView(archive.buffer).getUint32(8);
  const from = (chunk: number) => archive.subarray(start + chunk * SEALED);
  const chunk = (index: number) => from(index).subarray(0, SEALED);
  // `with` copies the archive, so the flipped bit does not reach the other cases.
  const flipped = (at: number) => archive.with(at, archive[at] ^ 1);
  const otherHeader = encodeArchiveHeader({ ...header, totalChunks: 6 });

  // Chunks count from 0 in the helpers and from 1 in the messages: byte 99 behind two sealed
  // chunks lies in chunk 3. The exchanged header says 6 chunks, and the first chunk no longer
  // opens under it. One byte added at the end counts as part of the short last chunk, while 65564
  // more are too many for it.
  const cases: [string, readonly Uint8Array[]][] = [
    ['chunk 3 of 5 is damaged', [flipped(start + 2 * SEALED + 99)]],
    ['chunk 1 of 5 is damaged', [flipped(start + 5000)]],
    [
      'chunk 2 of 5 is damaged',
      [archive.subarray(0, start), chunk(0), chunk(2), chunk(1), from(3)],
    ],
    ['chunk 1 of 6 is damaged', [otherHeader, from(0)]],
    [`the file ends after 10 of ${SEALED} bytes`, [archive.subarray(0, start + SEALED + 10)]],
    ['the archive ends before chunk 5 of 5', [archive.subarray(0, start + 4 * SEALED)]],
    ['chunk 5 of 5 is damaged', [archive, new Uint8Array(1)]],
    ['the final archive chunk exceeds its declared size', [archive, new Uint8Array(SEALED)]],
  ];
  for (const [message, parts] of cases) {
    await expect(read(await join(parts)), message).rejects.toThrow(message);
  }
  await expect(read(archive, new Uint8Array(32))).rejects.toBeInstanceOf(DecryptionFailedError);
});

test('a header is believed within its limits only', async () => {
  const text = (value: string) => new TextEncoder().encode(value);
  const prefix = (version: number, length: number) => {
    const bytes = new Uint8Array(12);
    bytes.set(text('TAVLND'));
    new DataView(bytes.buffer).setUint16(6, version);
    new DataView(bytes.buffer).setUint32(8, length);
    return bytes;
  };
  const readHeader = async (...parts: Uint8Array[]) =>
    readArchiveHeader(archiveByteReader(inPieces(await join(parts))));

  await expect(readHeader(text('TAVLN'))).rejects.toMatchObject({ kind: 'not-an-archive' });
  await expect(readHeader(new Uint8Array(99))).rejects.toMatchObject({ kind: 'not-an-archive' });
  await expect(readHeader(prefix(0, 0))).rejects.toMatchObject({ kind: 'not-an-archive' });
  // The version is judged before the length: a file of a newer format is called newer, although
  // 1e9 bytes of header would be refused.
  await expect(readHeader(prefix(3, 1e9))).rejects.toMatchObject({ kind: 'newer-version' });
  await expect(readHeader(prefix(2, 65537))).rejects.toThrow('header is not readable');

  const sound = { kdf, salt: 'AAAA', chunkSize: CHUNK, totalChunks: 1 };
  const parse = (more: object) => () =>
    parseArchiveHeader(text(JSON.stringify({ ...sound, ...more })));
  // 1 MiB × 8192 is exactly the 8 GiB that a body may have, and the unknown field `more` is
  // ignored. One chunk more is the first refused case.
  expect(parse({ chunkSize: 1024 ** 2, totalChunks: 8192, more: 1 })().totalChunks).toBe(8192);
  const refused = [
    { chunkSize: 1024 ** 2, totalChunks: 8193 },
    { chunkSize: CHUNK - 1 },
    { chunkSize: 16 * 1024 ** 2 + 1 },
    { totalChunks: 0 },
    { kdf: undefined },
    { kdf: { ...kdf, iterations: 7 } },
    { kdf: { ...kdf, hashLength: 16 } },
    { salt: '%%%' },
    { salt: 5 },
  ];
  for (const more of refused)
    expect(parse(more), JSON.stringify(more)).toThrow(CorruptArchiveError);
});

test('a body names only files that can be stored, and holds no more than it declares', async () => {
  const bodyOf = async (payload: unknown, ...more: Uint8Array[]) => {
    const json = new TextEncoder().encode(JSON.stringify(payload));
    const length = new Uint8Array(4);
    new DataView(length.buffer).setUint32(0, json.length);
    return archiveByteReader(inPieces(await join([length, json, ...more])));
  };
  const file = { name: 'a.jpg', length: 2 };

  const refused = [
    null,
    { files: [] },
    { journal: {} },
    ...[{ name: '../a' }, { name: 5 }, { length: -1 }, { length: 1.5 }].map((more) => ({
      journal: {},
      files: [{ ...file, ...more }],
    })),
  ];
  for (const payload of refused) {
    const decoded = decodeArchiveBody(await bodyOf(payload), 2);
    await expect(decoded, JSON.stringify(payload)).rejects.toThrow('contents are not readable');
  }
  // Three bytes follow where two are declared. Decoding still succeeds, and the error comes once
  // the declared files have been read.
  const { files } = await decodeArchiveBody(
    await bodyOf({ journal: {}, files: [file] }, new Uint8Array(3)),
    2,
  );
  await expect(Array.fromAsync(files)).rejects.toThrow('holds more than it declares');
});

test('a journal that no backup could bring back is not written', () => {
  // The file alone reaches the limit of 8 GiB, so the length bytes and the JSON exceed it. Nothing
  // of this size is read: the declared lengths are added up first.
  const tooMuch = { name: 'a.jpg', length: 8 * 1024 ** 3 };
  expect(() => encodeArchiveBody(contents({ files: [tooMuch] }))).toThrow(ArchiveTooLargeError);
});

test('media files are read in batches; one that changed meanwhile ends the backup', async () => {
  const MB = 1024 ** 2;
  const listed = (...lengths: number[]) =>
    lengths.map((length, index) => ({ name: `${index}`, length }));
  const batchesOf = async (files: ReturnType<typeof listed>) => {
    const readFiles = vi.fn(async (names: readonly string[]) =>
      names.map((name) => new Uint8Array(files[Number(name)].length)),
    );
    await Array.fromAsync(readMediaFiles({ files, readFile: vi.fn(), readFiles }));
    return readFiles.mock.calls.map(([names]) => names.length);
  };
  expect(await batchesOf(listed(...Array<number>(20).fill(1)))).toEqual([16, 4]);
  // By size, 3 MB and 3 MB do not share a batch, but 3 MB and 1 MB do. The file of 6 MB goes
  // alone.
  expect(await batchesOf(listed(3 * MB, 3 * MB, MB, 6 * MB, 1))).toEqual([1, 2, 1, 1]);

  const writeWith = (bytes?: Uint8Array) => write(contents({ readFile: async () => bytes }));
  await expect(writeWith(new Uint8Array(1))).rejects.toThrow('a.jpg changed length');
  await expect(writeWith(undefined)).rejects.toThrow('missing while exporting: a.jpg');
});

test('a backup of the first version keeps the scales that its person chose', () => {
  const scalesOf = (activePreset: string, version = 1) =>
    migrateArchivePayload(
      {
        journal: { presets: [{ id: 'mine', dims: ['calm'] }, { id: 'p-nb' }] },
        preferences: { activePreset, name: 'Ola' },
        files: [],
      },
      version,
    ).preferences;
  // The chosen preset gives way to the scales in its `dims`. 'p-agender' is not among the presets
  // of this journal and still yields its two scales, while an unknown id falls back to the
  // defaults. Version 2 passes through unchanged.
  expect(scalesOf('mine')).toEqual({ name: 'Ola', activeScales: ['calm'] });
  expect(scalesOf('p-agender')?.activeScales).toEqual(['euphoria_dysphoria', 'agender_gendered']);
  expect(scalesOf('gone')?.activeScales).toEqual(PREFERENCE_DEFAULTS.activeScales);
  expect(scalesOf('mine', 2)).toEqual({ name: 'Ola', activePreset: 'mine' });
});
