/*
 * Encrypts small made-up contents and opens them again, without a journal or a file chooser. The
 * tests cover which passwords fit, photos deleted during the writing, buffers that are freed by
 * whoever takes them, progress and stopping, and whether the page gets a turn during long work.
 */
import { expect, test, vi } from 'vitest';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { encryptingPhotoStore } from '#lib/data/photos/photoStore.ts';
import { beginSweepRecord, shouldSweepOrphans } from '#lib/data/photos/sweepStamps.ts';
import { webPhotoFiles } from '#lib/data/photos/webPhotoFiles.ts';
import { freeBytes } from '#lib/data/rules/freeBytes.ts';
import { decryptArchive, encryptArchive } from './archivePassword.ts';

const kdf = { memorySize: 256, iterations: 1, parallelism: 1, hashLength: 32 };
/**
 * Both look the same on screen, but this has four characters and the next has five, so without
 * normalizing they would derive different keys.
 */
const composed = 'caf\u00e9';
const decomposed = 'cafe\u0301';

const contents = {
  journal: { entries: [] },
  preferences: PREFERENCE_DEFAULTS,
  files: [{ name: 'a.jpg', length: 3 }],
  // The length must agree with the one declared in `files`.
  readFile: async () => new Uint8Array(3),
};

const lock = (secret: Parameters<typeof encryptArchive>[1]) =>
  Array.fromAsync(encryptArchive(contents, secret, { kdf }));

/**
 * Gives the pieces once, as a file stream would, so a second key can only work if the reader kept
 * what it had read.
 */
async function* stream(pieces: readonly Uint8Array[]) {
  yield* pieces;
}

test('a password opens a backup however its letters are typed', async () => {
  const { deriveArgon2idKey } = await import('#lib/lock/keys/keyDerivation.ts');
  // This deriver skips normalizing and uses the letters as typed. Opening such a backup fails with
  // the normalized key first, and succeeds with the second try that `decryptArchive` makes for a
  // password that normalizing changed.
  const asTyped = await lock((salt, params) => deriveArgon2idKey(decomposed, salt, params));
  const cases: [Uint8Array[], string][] = [
    [await lock(composed), decomposed],
    [await lock(decomposed), composed],
    [asTyped, decomposed],
    [await lock(''), ''],
    [await lock(''), 'jumbo quill vortex hush cobalt inks'],
  ];
  for (const [archive, password] of cases) {
    const { payload, files } = await decryptArchive(stream(archive), password);
    expect(payload.journal).toEqual({ entries: [] });
    expect(await Array.fromAsync(files)).toEqual([{ name: 'a.jpg', bytes: new Uint8Array(3) }]);
  }
  // Only the spelling of the accent may vary: a missing accent or capitals still give a wrong
  // password.
  for (const wrong of ['cafe', decomposed.toUpperCase(), '']) {
    const opened = decryptArchive(stream(cases[0][0]), wrong);
    await expect(opened).rejects.toThrow('wrong password');
  }
});

test('a photo that is deleted while a backup is written stays until that has read it', async () => {
  const store = encryptingPhotoStore(webPhotoFiles(crypto.randomUUID()), new Uint8Array(32));
  for (const name of ['a.jpg', 'b.jpg']) await store.write(name, new Uint8Array(3));
  beginSweepRecord()();
  // Collected rather than awaited on the spot, since the progress callback can't wait for them.
  const removals: Promise<void>[] = [];
  const archive = encryptArchive({ ...contents, readFile: store.read }, composed, {
    kdf,
    onProgress(done) {
      // Progress is reported as 0 once, before the body is read. Both photos are thus deleted at a
      // moment when the backup still has to read 'a.jpg'.
      if (done === 0) removals.push(...['a.jpg', 'b.jpg'].map(store.remove));
    },
  });
  expect(await Array.fromAsync(archive)).not.toEqual([]);
  await Promise.all(removals);
  // Only 'a.jpg' is listed in the backup, so only that one is kept. It remains even after the
  // writing has ended, is left to a later sweep, and can then be removed as usual.
  expect(await store.list()).toEqual(['a.jpg']);
  expect(shouldSweepOrphans()).toBe(true);
  await store.remove('a.jpg');
  expect(await store.list()).toEqual([]);
});

test('whoever takes the pieces of a backup may free them', async () => {
  const archive: Uint8Array[] = [];
  for await (const piece of encryptArchive(contents, decomposed, { kdf })) {
    // The copy has to come before the freeing, which takes the bytes away from the piece.
    archive.push(piece.slice());
    freeBytes(piece);
  }
  async function* freeingStream() {
    for (const { buffer } of archive) {
      // Smaller pieces than the chunks, each freed as soon as the next is asked for.
      for (let start = 0; start < buffer.byteLength; start += 100) {
        // `slice` copies, so freeing this piece leaves the stored archive whole.
        const piece = new Uint8Array(buffer.slice(start, start + 100));
        yield piece;
        freeBytes(piece);
      }
    }
  }
  // The first of two keys doesn't fit: what was read is read again.
  const wrong = async () => new Uint8Array(32);
  // The deriver's key fails after some pieces have been read and freed. The password can only
  // succeed because `decryptArchive` kept copies of them to read again.
  const { payload, files } = await decryptArchive(freeingStream(), wrong, composed);
  expect(payload.journal).toEqual({ entries: [] });
  expect(await Array.fromAsync(files)).toEqual([{ name: 'a.jpg', bytes: new Uint8Array(3) }]);
});

test('writing tells how far it is, and can be stopped', async () => {
  const onProgress = vi.fn();
  const stop = new AbortController();
  const pieces = encryptArchive(contents, 'secret', { kdf, onProgress, signal: stop.signal });
  await pieces.next();
  await pieces.next();
  const [[first, total]] = onProgress.mock.calls;
  // The first report is 0 of the total, and the last one reaches the total exactly.
  expect([first, onProgress.mock.lastCall]).toEqual([0, [total, total]]);

  stop.abort();
  const derive = vi.fn();
  // A generator does nothing until its first `next`, so the abort shows there, and before the
  // costly key derivation.
  const stopped = encryptArchive(contents, derive, { signal: stop.signal });
  await expect(stopped.next()).rejects.toMatchObject({ name: 'AbortError' });
  expect(derive).not.toHaveBeenCalled();
});

test('the page can answer while a long backup is written and read', async () => {
  const length = 3 * 1024 ** 2;
  const file = { files: [{ name: 'a.jpg', length }], readFile: async () => new Uint8Array(length) };
  // The message is posted before the work starts, but its handler needs a turn of the event loop.
  // Work that only awaited settled promises would finish first and give 0; the single message
  // makes 1 the highest count.
  const answersDuring = async (work: AsyncIterable<unknown>) => {
    const { port1, port2 } = new MessageChannel();
    const onAnswer = vi.fn();
    port1.onmessage = onAnswer;
    port2.postMessage('');
    await Array.fromAsync(work);
    port1.close();
    return onAnswer.mock.calls.length;
  };
  // A fixed key leaves out the derivation, so that only sealing and opening are measured.
  const key = async () => new Uint8Array(32).fill(7);
  const archive = await Array.fromAsync(encryptArchive({ ...contents, ...file }, key));
  expect(await answersDuring(encryptArchive({ ...contents, ...file }, key))).toBe(1);
  const { files } = await decryptArchive(stream(archive), key);
  // The files are read while they are iterated, so the check has to span this and not just the
  // call to `decryptArchive`.
  expect(await answersDuring(files)).toBe(1);
});
