import { afterEach, expect, test, vi } from 'vitest';
import { drawPicture } from '../../../../test/pictures.ts';
import { composeCollage, layoutCollage } from './collage.ts';
import { fitWholePhoto, type ExportItem } from './exportRun.ts';
import { recordTimelapse } from './timelapse.ts';

// The spies sit on shared browser objects, so one left in place would reach into later tests.
afterEach(() => vi.restoreAllMocks());

const itemsOf = (...names: string[]): ExportItem[] =>
  names.map((fileName) => ({ fileName, caption: '3 Mar 2024' }));

/**
 * Covers the three outcomes that `readPhotoBitmap` tells apart: no bytes, bytes that can't be
 * decoded, and a picture. It's drawn once and returned for every other name.
 */
const readerOf = async () => {
  const red = await drawPicture(400, 200);
  return async (name: string) =>
    name === 'damaged' ? new Uint8Array([1, 2, 3]) : name === 'missing' ? undefined : red;
};

/** As #rrggbb, read back from the finished picture. */
const colourAt = async (picture: Blob, x: number, y: number) => {
  const bitmap = await createImageBitmap(picture);
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  // A pixel has four values. The slice drops the opacity and leaves red, green and blue.
  return [...context.getImageData(x, y, 1, 1).data.slice(0, 3)];
};

test('the sheet grows with the photos, and shrinks as a whole beyond its limit', () => {
  // 72 photos are the most that fit at full size. One more opens a ninth row, which passes the
  // limit, so every measure shrinks.
  for (const [count, columns, rows, cell, width, height] of [
    [1, 1, 1, 360, 400, 444],
    [2, 2, 1, 360, 772, 444],
    [5, 3, 2, 360, 1144, 860],
    [72, 9, 8, 360, 3376, 3356],
    [73, 9, 9, 349, 3267, 3645],
    [100, 10, 10, 314, 3264, 3644],
  ]) {
    expect(layoutCollage(count)).toMatchObject({ columns, rows, cell, width, height });
  }
  // The longer side sets the scale: 360 / 400 = 0.9 makes the height 180, and the 180 left over is
  // split into 90 above and below.
  expect(fitWholePhoto(400, 200, 360)).toEqual({ x: 0, y: 90, width: 360, height: 180 });
});

test('a collage shows whole photos, and a plain cell for one that can’t be read', async () => {
  const done: number[] = [];
  const collage = await composeCollage(itemsOf('a', 'missing', 'damaged'), await readerOf(), {
    onProgress: (count) => done.push(count),
  });
  expect(done).toEqual([1, 2, 3]);
  expect(collage.type).toBe('image/jpeg');
  // Three photos give two columns. The first cell spans 20 to 380, so this point is in its middle,
  // on the photo.
  const [red] = await colourAt(collage, 200, 200);
  expect(red).toBeGreaterThan(240);
  // The second cell starts at x = 392. Its blue is compared with that of the plain cell, with some
  // room for JPEG's losses but too little to accept the background.
  const [, , missing] = await colourAt(collage, 600, 200);
  expect(Math.abs(missing - 0x30)).toBeLessThan(6);

  const stop = new AbortController();
  const stopped = composeCollage(itemsOf('a', 'a'), await readerOf(), {
    signal: stop.signal,
    // Stops after the first photo, so the check before the second one has to throw.
    onProgress: () => stop.abort(),
  });
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });
});

test('a timelapse plays and knows its length', async () => {
  // Takes over two seconds, since each of the three photos is held for 800 ms in real time.
  const video = await recordTimelapse(itemsOf('a', 'missing', 'a'), await readerOf());
  const element = document.createElement('video');
  element.src = URL.createObjectURL(video);
  await new Promise((resolve) => element.addEventListener('loadedmetadata', resolve));
  expect(element.videoWidth).toBe(element.videoHeight);
  // A busy machine drops the first frames, and a file without its length says Infinity.
  expect(element.duration).toBeGreaterThan(0);
  expect(element.duration).toBeLessThan(60);
});

test('whoever stops a timelapse half-way leaves no recorder running, and lets the phone sleep', async () => {
  const recorders: MediaRecorder[] = [];
  const start = MediaRecorder.prototype.start;
  // A plain function, because the mock needs the recorder as its `this`, to note it and pass it
  // on.
  vi.spyOn(MediaRecorder.prototype, 'start').mockImplementation(function (this: MediaRecorder) {
    recorders.push(this);
    start.call(this);
  });
  const release = vi.fn(async () => {});
  const screenLock = { release } as unknown as WakeLockSentinel;
  // The fake lock shows whether it's given back, and needs no permission from the browser.
  vi.spyOn(navigator.wakeLock, 'request').mockResolvedValue(screenLock);
  const stop = new AbortController();
  const stopped = recordTimelapse(itemsOf('a', 'a', 'a'), await readerOf(), {
    signal: stop.signal,
    onProgress: () => stop.abort(),
  });
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });
  // Recorder, track and lock are three separate things to release, so each is checked.
  expect(recorders.map(({ state }) => state)).toEqual(['inactive']);
  expect(recorders[0].stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
  expect(release).toHaveBeenCalledOnce();

  // One that ends by itself ends the run at once.
  const broken = recordTimelapse(itemsOf('a', 'a', 'a'), await readerOf(), {
    // Stops the newest recorder from outside. The run didn't ask for that, so its next wait must
    // fail instead of handing out a short video.
    onProgress: () => recorders.at(-1)!.stop(),
  });
  await expect(broken).rejects.toThrow('stopped early');
});
