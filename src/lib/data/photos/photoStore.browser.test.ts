import { afterEach, expect, test, vi } from 'vitest';
import { startPhoneShell } from '../../../phone-shell/index.ts';
import { encryptingPhotoStore } from './photoStore.ts';
import { nativePhotoFiles } from './nativeBridge.ts';
import { readPhotoFile, setActivePhotoStore } from './readPhotos.ts';
import { webPhotoFiles } from './webPhotoFiles.ts';

const key = new Uint8Array(32).fill(3);
const bytes = new Uint8Array([1, 2, 3, 4, 5]);

afterEach(() => vi.unstubAllGlobals());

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
  expect([await store.size('a.jpg'), await raw.size('a.jpg')]).toEqual([5, 33]);
  expect([await store.read('none'), await store.size('none')]).toEqual([undefined, undefined]);

  await raw.write('b.jpg', (await raw.read('a.jpg'))!);
  await expect(store.read('b.jpg')).rejects.toMatchObject({ name: 'DecryptionFailedError' });
  const other = encryptingPhotoStore(raw, new Uint8Array(32));
  await expect(other.read('a.jpg')).rejects.toMatchObject({ name: 'DecryptionFailedError' });

  // One damaged file doesn't take the others along.
  setActivePhotoStore(store);
  const results = await Promise.allSettled(['a.jpg', 'b.jpg', 'none'].map(readPhotoFile));
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled']);
  setActivePhotoStore(undefined);

  expect((await store.list()).sort()).toEqual(['a.jpg', 'b.jpg']);
  await Promise.all(['a.jpg', 'b.jpg', 'none'].map((name) => store.remove(name)));
  expect(await store.list()).toEqual([]);
});

test('a photo whose file the browser closes meanwhile is written by another worker', async () => {
  const { prototype } = FileSystemFileHandle;
  const createWritable = Object.getOwnPropertyDescriptor(prototype, 'createWritable')!;
  Reflect.deleteProperty(prototype, 'createWritable');
  let workers = 0;
  const closed = { name: 'InvalidStateError', message: 'the file was closed' };
  vi.stubGlobal(
    'Worker',
    class extends Worker {
      readonly #isCutOff = (workers += 1) === 1;
      override postMessage(request: { readonly id: number; readonly step: string }) {
        if (!this.#isCutOff || request.step === 'discard') return super.postMessage(request);
        const data = { id: request.id, error: closed };
        queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data })));
      }
    },
  );
  const files = webPhotoFiles('test-photos');
  await files.write('a.jpg', bytes);
  expect([workers, await files.read('a.jpg')]).toEqual([2, bytes]);
  await files.remove('a.jpg');
  Object.defineProperty(prototype, 'createWritable', createWritable);
});

test('a write that fails leaves the file as it was, and no new one', async () => {
  const files = webPhotoFiles('test-photos');
  await files.write('a.jpg', bytes);
  for (const name of ['a.jpg', 'new.jpg']) {
    const write = vi.spyOn(FileSystemWritableFileStream.prototype, 'write');
    write.mockRejectedValueOnce(new DOMException('disk full', 'QuotaExceededError'));
    await expect(files.write(name, new Uint8Array(9))).rejects.toThrow('disk full');
    write.mockRestore();
  }
  expect(await files.list()).toEqual(['a.jpg']);
  expect(await files.read('a.jpg')).toEqual(bytes);
  await files.remove('a.jpg');
});
