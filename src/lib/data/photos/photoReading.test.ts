/*
 * Checks two kinds of waiting: reads that are gathered into one call to the store, and picked or
 * shared photos that are held for a screen. Both keep their state in their modules, so the store
 * and the held photos are cleared after each test. The clock is fake, which lets the hold time
 * pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeMemoryPhotoStore } from './memoryPhotoStore.ts';
import { clearPendingPhotos, holdPendingPhotos, takePendingPhotos } from './pendingPhotos.ts';
import { readPhotoFile, readPhotoThumbnail, setActivePhotoStore } from './readPhotos.ts';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
  setActivePhotoStore(undefined);
  clearPendingPhotos();
});

test('pictures asked for together are read in one go, each once', async () => {
  const files = makeMemoryPhotoStore();
  await files.write('a.jpg', new Uint8Array([1]));
  await files.write('a-thumb.jpg', new Uint8Array([2]));
  const readMany = vi.fn((names: readonly string[]) => Promise.all(names.map(files.read)));
  setActivePhotoStore({ ...files, readMany });

  const reads = [readPhotoFile('a.jpg'), readPhotoThumbnail('a.jpg'), readPhotoFile('a.jpg')];
  expect(await Promise.all(reads)).toEqual([[1], [2], [1]].map((list) => new Uint8Array(list)));
  // Three requests make one call with two names: the second caller of a.jpg joins the first.
  expect(readMany.mock.calls).toEqual([[['a.jpg', 'a-thumb.jpg']]]);

  // Only queued at this point. The flush runs as a microtask, after the next line has taken the
  // store away, and so answers undefined.
  const afterLock = readPhotoFile('a.jpg');
  setActivePhotoStore(undefined);
  expect(await afterLock).toBeUndefined();
});

test('picked photos wait for their screen, once and not for long', () => {
  const hold = () => holdPendingPhotos('entry', '/entry/new/today', ['one', 'two']);
  hold();
  expect(takePendingPhotos('milestone', '/entry/new/today')).toBeUndefined();
  expect(takePendingPhotos('entry', '/entry/5')).toBeUndefined();
  const taken = { tokens: ['one', 'two'], shared: false };
  expect(takePendingPhotos('entry', '/entry/new/today')).toEqual(taken);
  expect(takePendingPhotos('entry', '/entry/new/today')).toBeUndefined();

  hold();
  // One millisecond past the hold, but before the timer that clears it a second later, so it is
  // takePendingPhotos that has to refuse by age.
  vi.advanceTimersByTime(10 * 60 * 1000 + 1);
  expect(takePendingPhotos('entry', '/entry/new/today')).toBeUndefined();
});

test('photos shared one after another wait together, as long as it takes, beside a pick', () => {
  const share = (token: string) =>
    holdPendingPhotos('photos', '/media/photos', [token], Date.now(), true);
  holdPendingPhotos('entry', '/entry/5', ['picked']);
  share('one');
  share('two');
  expect(takePendingPhotos('entry', '/entry/5')?.tokens).toEqual(['picked']);
  vi.advanceTimersByTime(60 * 60 * 1000);
  expect(takePendingPhotos('photos', '/media/photos')?.tokens).toEqual(['one', 'two']);
});
