/*
 * Takes files the whole way from a picker to what the journal keeps: photos made upright, small
 * and free of camera data, PDFs unchanged with a drawn first page. Refusals are checked by their
 * kind, or by the toasts where a picker reports them itself. Worker counts show that work ends
 * once a file is done or given up. The second half runs in a simulated phone, where a lock may
 * fall during a pick; the photos then wait under the name of the screen that asked until it claims
 * them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setLockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { clearPendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { startLockAfterLeave } from '#lib/lock/session/leaving.ts';
import { markUnlocked } from '#lib/lock/session/unlockState.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../../test/device.ts';
import { chooseFiles, holdFileChooser, watchWorkers } from '../../../../../test/picking.ts';
import { addCameraData, drawPicture, pixelAt, writePdf } from '../../../../../test/pictures.ts';
import {
  PICKER_BEHAVIOUR,
  SHARED_FILES,
  type PickerBehaviour,
} from '../../../../phone-shell/photoPickers.ts';
import { encodeJpeg, openSurface } from '../drawingSurface.ts';
import { prepareDocument } from './documents.ts';
import { readImageSize } from './imageHeader.ts';
import { DOCUMENT_MAX_BYTES } from './mediaLimits.ts';
import { createDocumentPicker } from './mediaPickers.ts';
import { normalizePhoto } from './normalizePhoto.ts';
import { capturePhoto, claimPendingPhotos, pickPhotos, takeSharedPhotos } from './photos.ts';

const messages = () => toasts().map(({ message }) => message);
/**
 * Latin-1 takes any byte, so plain text inside a binary file can be searched for.
 */
const asText = (bytes: Uint8Array) => new TextDecoder('latin1').decode(bytes);
const damaged = new TextEncoder().encode('no picture at all');
const heic = new TextEncoder().encode('    ftypheic    ');

beforeEach(() => {
  runSessionResetHooks();
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
});
afterEach(() => {
  setLockedSinceLeave(false);
  clearPendingPhotos();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a photo is stored upright and small, and tells nothing of where it was taken', async () => {
  const lying = await drawPicture(4000, 3000, {
    paint(context) {
      context.fillStyle = 'blue';
      context.fillRect(0, 0, 4000, 3000);
      context.fillStyle = 'red';
      context.fillRect(0, 0, 2000, 1500);
    },
  });
  // The text holds three times; the day of the last is the one expected below.
  const source = addCameraData(
    lying,
    'taken at home, 1970:01:01 00:00:00 2026:01:02 08:00:00 2024:05:17 23:59:00',
  );
  // Without this, the check at the end that the text is gone would prove nothing.
  expect(asText(source)).toContain('taken at home');
  const workers = watchWorkers();
  const { full, thumb, takenOn } = await normalizePhoto(source);
  expect(takenOn).toBe(epochDayOfYmd(2024, 5, 17));

  // Turned upright, 3000 × 4000 is scaled by 2048 / 4000 = 0.512 to 1536 × 2048, and by 320 / 4000
  // = 0.08 for the thumbnail.
  expect([full, thumb].map(readImageSize)).toEqual([
    { width: 1536, height: 2048 },
    { width: 240, height: 320 },
  ]);
  // The corner that began the lying picture is at the top right of the upright one.
  expect(await pixelAt(full, 1500, 30)).toMatchObject({ red: expect.closeTo(254, -1) });
  // A precision of −1 allows a difference of less than 5, room for what JPEG changes in a colour.
  expect(await pixelAt(full, 30, 30)).toMatchObject({ blue: expect.closeTo(254, -1) });
  for (const file of [full, thumb]) expect(asText(file)).not.toMatch(/Exif|taken at home/);
  expect(workers).toEqual({ started: 1, running: 0 });
});

test('no side vanishes, nothing is blown up, and what was transparent turns white', async () => {
  const line = await normalizePhoto(await drawPicture(40_000, 2));
  // The long side stops at eight times the edge: 8 × 2048 = 16,384 and 8 × 320 = 2560. The factor
  // 0.4096 would leave 0.8 of a row, and 0.064 only 0.13, which rounds to 0; one row is kept.
  expect([line.full, line.thumb].map(readImageSize)).toEqual([
    { width: 16_384, height: 1 },
    { width: 2560, height: 1 },
  ]);
  const glass = await drawPicture(100, 80, { paint: () => {}, type: 'image/png' });
  const { full } = await normalizePhoto(glass);
  expect(readImageSize(full)).toEqual({ width: 100, height: 80 });
  expect(await pixelAt(full, 50, 40)).toEqual({ red: 255, green: 255, blue: 255 });
});

test('no pattern that the browser makes up is kept as a picture', async () => {
  // The values climb by 37 and stop at 255; the first six, 0 to 185, lie below the 200 that white
  // must reach.
  const pattern = new ImageData(
    new Uint8ClampedArray(256).map((_, index) => 37 * index),
    8,
    8,
  );
  const { prototype } = OffscreenCanvasRenderingContext2D;
  // Set on the prototype, so that canvases made later by the code under test are covered too.
  vi.spyOn(prototype, 'getImageData').mockReturnValue(pattern);
  const { surface } = openSurface(80, 60, 'test');
  await expect(encodeJpeg(surface, 0.8)).rejects.toMatchObject({ kind: 'scrambled' });
  expect(await prepareDocument(writePdf())).toMatchObject({ thumb: undefined });
});

test('a long screenshot stays wide enough to read', async () => {
  const { full, thumb } = await normalizePhoto(await drawPicture(1170, 16_000));
  // The shorter side keeps half the edge: 1024 / 1170 = 0.8752 turns 16,000 into 14,003, and 160 /
  // 1170 turns it into 2188 for the thumbnail.
  expect([full, thumb].map(readImageSize)).toEqual([
    { width: 1024, height: 14_003 },
    { width: 160, height: 2188 },
  ]);
});

test('what can only be refused needs no worker; a decoder that gives up leaves none', async () => {
  const workers = watchWorkers();
  await expect(normalizePhoto(heic)).rejects.toMatchObject({ kind: 'heic' });
  await expect(normalizePhoto(damaged)).rejects.toMatchObject({ kind: 'unreadable' });
  expect(workers.started).toBe(0);
  // Forty bytes still hold the size, so the file passes the header check and fails only in the
  // worker.
  const torn = (await drawPicture(40, 30, { type: 'image/png' })).slice(0, 40);
  await expect(normalizePhoto(torn)).rejects.toMatchObject({ kind: 'unreadable' });
  expect(workers).toEqual({ started: 1, running: 0 });
});

test('of three files two are photos: they arrive, and one message tells of the third', async () => {
  const picking = pickPhotos();
  await chooseFiles(await drawPicture(40, 30), damaged, await drawPicture(30, 40));
  expect((await picking).map(({ full }) => readImageSize(full)?.width)).toEqual([40, 30]);
  expect(messages()).toEqual(['This file isn’t an image this app can read. Try a JPEG or PNG.']);
});

test('files beyond the limit are never read', async () => {
  const read = vi.spyOn(Blob.prototype, 'arrayBuffer');
  const limited = pickPhotos(1);
  await chooseFiles(heic, damaged, damaged);
  expect(await limited).toEqual([]);
  // With a limit of 1 only the first file is read, and its refusal is the one that is told.
  expect(read).toHaveBeenCalledTimes(1);

  const tooMany = pickPhotos();
  await chooseFiles(...new Array<Uint8Array>(101).fill(damaged));
  expect(await tooMany).toEqual([]);
  // Still one: 101 files are refused as a whole, by their count, before any is opened.
  expect(read).toHaveBeenCalledTimes(1);
  expect(messages()).toEqual([
    expect.stringContaining('HEIC'),
    expect.stringContaining('too many photos'),
  ]);
});

test('a PDF is kept as it is with its first page drawn; an image becomes a photo', async () => {
  const pdf = writePdf();
  const document = await prepareDocument(pdf);
  expect(document).toMatchObject({ pdfBytes: pdf });
  expect(readImageSize(document.thumb!)).toEqual({ width: 226, height: 320 });
  expect(await prepareDocument(await drawPicture(40, 30))).toHaveProperty('full');

  const tooLarge = new Uint8Array(DOCUMENT_MAX_BYTES + 1);
  tooLarge.set(new TextEncoder().encode('%PDF-'));
  await expect(prepareDocument(tooLarge)).rejects.toMatchObject({ kind: 'too-large' });
  // An unreadable image becomes “unsupported” for a document, while HEIC keeps its own kind.
  await expect(prepareDocument(damaged)).rejects.toMatchObject({ kind: 'unsupported' });
  await expect(prepareDocument(heic)).rejects.toMatchObject({ kind: 'heic' });
});

test('a file that only claims to be a PDF is kept without a picture, and leaves no worker', async () => {
  const workers = watchWorkers();
  const claim = new TextEncoder().encode('%PDF-1.7 or so');
  expect(await prepareDocument(claim)).toEqual({ pdfBytes: claim, thumb: undefined });
  expect(workers).toEqual({ started: 1, running: 0 });
});

// In the phone shell

const enterPhoneThat = async (behaviour: PickerBehaviour) => {
  const phone = enterPhone();
  await phone.memory.set(PICKER_BEHAVIOUR, behaviour);
  const photos = phone.plugins.Photos as Record<string, (...parameters: unknown[]) => unknown>;
  // Spied on but not replaced: reopenPicked still runs, and its calls can be counted.
  return { ...phone, photos, reopen: vi.spyOn(photos, 'reopenPicked') };
};
/**
 * The width serves as a mark: pictures this small aren't scaled, so a photo can be told by it at
 * the end.
 */
const pictures = async (...widths: readonly number[]) =>
  Promise.all(widths.map(async (width) => new Blob([await drawPicture(width, 20)])));
const widthsOf = (photos: readonly { full: Uint8Array }[]) =>
  photos.map(({ full }) => readImageSize(full)?.width);

test('photos picked while the journal locked wait for the screen that asked, and no other', async () => {
  const stayed = { files: await pictures(40, 50), awayMs: 600_000 };
  const { reopen } = await enterPhoneThat(stayed);
  prefs.lockAfter = 'immediately';
  const stopWatching = startLockAfterLeave(() => {});
  // The pick keeps the phone away for 600,000 ms, ten minutes, with the lock set to fall
  // immediately, so nothing comes back to the caller.
  expect(await pickPhotos(undefined, 'entry')).toEqual([]);
  expect(reopen).not.toHaveBeenCalled();
  markUnlocked();

  // Neither a claim whose check says no nor one by another screen uses the photos up; the right
  // claim gets them once.
  expect(await claimPendingPhotos('entry', () => false)).toEqual([]);
  expect(await claimPendingPhotos('photos')).toEqual([]);
  expect(widthsOf(await claimPendingPhotos('entry'))).toEqual([40, 50]);
  expect(await claimPendingPhotos('entry')).toEqual([]);
  expect(messages()).toEqual(['That came back while the app was locked. It’s ready here.']);

  // Asked for without a screen's name, photos have nowhere to wait, so the person is told they
  // weren't kept.
  expect(await pickPhotos()).toEqual([]);
  expect(messages().at(-1)).toMatch(/it wasn’t kept/);
  stopWatching();
});

test.each([
  { step: 'the first of three photos is made small', worker: 1, reopened: 2 },
  { step: 'the last is', worker: 3, reopened: 3 },
])('a lock while $step gives all of them back later', async ({ worker, reopened }) => {
  const { reopen } = await enterPhoneThat({ files: await pictures(40, 50, 60) });
  watchWorkers(({ started }) => {
    // Each photo starts one worker, so the worker's number says how far the pick had come when the
    // lock fell.
    if (started === worker) setLockedSinceLeave(true);
  });
  expect(await pickPhotos(undefined, 'entry')).toEqual([]);
  expect(reopen).toHaveBeenCalledTimes(reopened);
  setLockedSinceLeave(false);
  expect(widthsOf(await claimPendingPhotos('entry'))).toEqual([40, 50, 60]);
});

test('a phone that refuses, or cannot give a file again, is told of in plain words', async () => {
  const { memory } = await enterPhoneThat({});
  for (const refusal of ['camera permission denied', 'selection-too-large', 'file-too-large']) {
    await memory.set(PICKER_BEHAVIOUR, { refusal });
    expect(await capturePhoto()).toBeUndefined();
  }
  // The last refusal is still set. The document picker throws it instead of showing a toast, so
  // the list below has no entry for it.
  await expect(createDocumentPicker().pick()).rejects.toMatchObject({ kind: 'too-large' });

  await memory.set(PICKER_BEHAVIOUR, { files: await pictures(40), forgetful: true });
  watchWorkers(() => setLockedSinceLeave(true));
  expect(await capturePhoto('entry')).toBeUndefined();
  expect(messages()).toEqual([
    expect.stringContaining('camera is off'),
    expect.stringContaining('too many photos'),
    expect.stringContaining('too large'),
    'Couldn’t open the photo picker.',
  ]);
});

test('a phone that fails to give files again loses the whole pick, and is told of once', async () => {
  const { reopen } = await enterPhoneThat({ files: await pictures(40, 50, 60) });
  // Each reopening fails, yet the person gets one message for the pick.
  reopen.mockRejectedValue(new Error('the picker has gone'));
  watchWorkers(() => setLockedSinceLeave(true));
  expect(await pickPhotos(undefined, 'entry')).toEqual([]);
  expect(messages()).toEqual(['Couldn’t open the photo picker.']);
});

test('photos shared from another app wait for the photo library', async () => {
  const { memory } = await enterPhoneThat({});
  expect(await takeSharedPhotos()).toBe(false);
  await memory.set(SHARED_FILES, await pictures(40));
  expect(await takeSharedPhotos()).toBe(true);
  // Nothing is handed out while the page stands at another path, and the photos stay waiting;
  // changing the path without loading a page makes the next claim succeed.
  expect(await claimPendingPhotos('photos')).toEqual([]);
  const here = location.pathname;
  history.replaceState(history.state, '', '/media/photos');
  expect(widthsOf(await claimPendingPhotos('photos'))).toEqual([40]);
  history.replaceState(history.state, '', here);
  expect(messages()).toEqual([]);
});
