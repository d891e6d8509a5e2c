/*
 * Runs the file stores in a real browser: first sealing on top of the web files and of the phone
 * shell's, then how the web files cope when a step of their worker fails. The failures come from
 * answerSteps, which stands between the page and its workers and refuses chosen steps. All tests
 * share the folder test-photos, so each removes its files at the end.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { startPhoneShell } from '../../../phone-shell/index.ts';
import { encryptingPhotoStore } from './photoStore.ts';
import { nativePhotoFiles } from './nativeBridge.ts';
import { readPhotoFile, setActivePhotoStore } from './readPhotos.ts';
import { webPhotoFiles } from './webPhotoFiles.ts';

const key = new Uint8Array(32).fill(3);
const bytes = new Uint8Array([1, 2, 3, 4, 5]);

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  ['web', () => webPhotoFiles('test-photos')],
  [
    'phone',
    () => {
      vi.stubGlobal('phoneShell', { plugins: startPhoneShell() });
      return nativePhotoFiles('test-photos');
    },
  ],
] as const)('on the %s a sealed file opens under its own name and key only', async (_, make) => {
  const raw = make();
  const store = encryptingPhotoStore(raw, key);
  await store.write('a.jpg', bytes);
  expect(await store.read('a.jpg')).toEqual(bytes);
  // Sealing adds 28 bytes: the raw file has 33, and the sealing store takes the 28 off again to
  // give 5.
  expect([await store.size('a.jpg'), await raw.size('a.jpg')]).toEqual([5, 33]);
  expect([await store.read('none'), await store.size('none')]).toEqual([undefined, undefined]);

  // The sealed bytes are copied unchanged, but the name sealed into them is still a.jpg, so they
  // don't open as b.jpg.
  await raw.write('b.jpg', (await raw.read('a.jpg'))!);
  await expect(store.read('b.jpg')).rejects.toMatchObject({ name: 'DecryptionFailedError' });
  const other = encryptingPhotoStore(raw, new Uint8Array(32));
  await expect(other.read('a.jpg')).rejects.toMatchObject({ name: 'DecryptionFailedError' });

  // One damaged file doesn't take the others along.
  setActivePhotoStore(store);
  // The three reads form one batch. Its readMany fails because of b.jpg, and each file is then
  // read on its own; a missing one fulfils with undefined.
  const results = await Promise.allSettled(['a.jpg', 'b.jpg', 'none'].map(readPhotoFile));
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled']);
  setActivePhotoStore(undefined);

  expect((await store.list()).sort()).toEqual(['a.jpg', 'b.jpg']);
  await Promise.all(['a.jpg', 'b.jpg', 'none'].map((name) => store.remove(name)));
  expect(await store.list()).toEqual([]);
});

/** Instead of the workers that write files; what it answers has failed. */
const answerSteps = (answer: (worker: Worker, step: string) => DOMException | undefined) => {
  // Kept from before the spy takes its place, so that steps without a failure still reach the real
  // worker.
  const { postMessage } = Worker.prototype;
  vi.spyOn(Worker.prototype, 'postMessage').mockImplementation(function (this: Worker, request) {
    const failure = answer(this, request.step);
    if (!failure) return postMessage.call(this, request);
    const { name, message } = failure;
    const data = { id: request.id, error: { name, message } };
    // Sent later, as a real worker's answer would be, and under the request's id, by which the
    // page can match it.
    queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data })));
  });
};
test('a photo whose file the browser closes meanwhile is written by another worker', async () => {
  const workers = new Set<Worker>();
  answerSteps((worker, step) => {
    workers.add(worker);
    // Holds only while a single worker has been seen, so a second one works normally. The first
    // may still discard what it began.
    const isCutOff = workers.size === 1 && step !== 'discard';
    return isCutOff ? new DOMException('the file was closed', 'InvalidStateError') : undefined;
  });
  const files = webPhotoFiles('test-photos');
  await files.write('a.jpg', bytes);
  expect([workers.size, await files.read('a.jpg')]).toEqual([2, bytes]);
  await files.remove('a.jpg');
});

test('where the browser moves no file into its place, the page writes it', async () => {
  const files = webPhotoFiles('test-photos');
  answerSteps((_, step) =>
    step === 'place' ? new DOMException('not allowed', 'NotAllowedError') : undefined,
  );
  // The second round replaces five bytes with four, which shows that nothing of the longer file is
  // left at its end.
  for (const content of [bytes, bytes.slice(1)]) {
    await files.write('a.jpg', content);
    expect(await files.read('a.jpg')).toEqual(content);
  }
  await files.remove('a.jpg');
});

test('a write that fails leaves the file as it was, and no new one', async () => {
  const files = webPhotoFiles('test-photos');
  await files.write('a.jpg', bytes);
  answerSteps((_, step) =>
    step === 'write' ? new DOMException('disk full', 'QuotaExceededError') : undefined,
  );
  // One name that exists and one that doesn't: the first must keep its old bytes, the second must
  // not show up in the list.
  for (const name of ['a.jpg', 'new.jpg']) {
    await expect(files.write(name, new Uint8Array(9))).rejects.toThrow('disk full');
  }
  expect(await files.list()).toEqual(['a.jpg']);
  expect(await files.read('a.jpg')).toEqual(bytes);
  await files.remove('a.jpg');
});
