/*
 * Drives the photo components in a real browser, from taking and picking over deleting and undoing
 * to locking, thumbnails and the viewer. Each test starts with a newly opened journal, whose files
 * also serve as the active photo store, so a test can write a picture there or read back what was
 * stored. The camera is replaced by a canvas or a prepared answer, and the file chooser is held so
 * that the test chooses the files. A lock is played by running the session reset hooks. Most
 * checks poll, because the components answer some time after a click.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../../test/picking.ts';
import { drawPicture } from '../../../../../test/pictures.ts';
import { readImageSize } from '../import/imageHeader.ts';
import PhotoThumbs from './PhotoThumbs.test.svelte';
import PhotoViewer from './PhotoViewer.svelte';
import RecoveryPhotos from './RecoveryPhotos.test.svelte';

const DAY = 20_000;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits until the element is there and enabled, since a missing one gives undefined and not true.
 * Clicking right away could hit a button that is still busy, and nothing would happen.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const gone = (selector: string) => expect.poll(() => find(selector)).toBeNull();
const rows = () => document.querySelectorAll('[data-procedure-photo]');
const messages = () => toasts().map(({ message }) => message);

let files: Awaited<ReturnType<typeof openJournal>>['files'];
let procedure: string;

beforeEach(async () => {
  runSessionResetHooks();
  // Set before each test, because the one about the lock turns motion back on.
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  // The parentheses are needed: a statement that starts with a brace would be read as a block.
  ({ files } = await openJournal());
  setActivePhotoStore(files);
  procedure = await journal.procedures.upsertProcedure({ name: 'Surgery' });
});
afterEach(() => {
  setActivePhotoStore(undefined);
  vi.restoreAllMocks();
});

/** The browser's own test camera has the size that another page has asked for just now. */
const simulateCamera = (width: number, height: number) => {
  const sensor = Object.assign(document.createElement('canvas'), { width, height });
  const context = sensor.getContext('2d')!;
  // A canvas stream gives a new frame only when something is drawn, so the same black picture is
  // painted again every 100 ms. Without it the video could wait for its first frame.
  const see = () => context.fillRect(0, 0, width, height);
  // Each request gets a stream of its own, as a stream whose tracks were stopped can't be used
  // again.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const stream = sensor.captureStream();
    const seeing = setInterval(see, 100);
    onTestFinished(() => clearInterval(seeing));
    return stream;
  });
};

/**
 * Leaves out the thumbnails, so that what remains are the photos themselves.
 */
const photoFiles = () => files.names().filter((name) => !name.includes('thumb'));

test('a new photo is compared with the last, kept, deleted, and brought back', async () => {
  simulateCamera(1920, 1080);
  await render(RecoveryPhotos, { procedure, day: DAY });
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(60, 80));
  await expect.poll(() => rows().length).toBe(1);
  const [first] = photoFiles();

  await press('[data-capture-photo]');
  await press('[data-progress-take]');
  await expect.poll(() => find('[data-use-photo]')).not.toBeNull();
  await gone('[data-progress-camera]');
  const slider = page.getByRole('slider', { name: 'Compare with last photo' });
  await expect.element(slider).toHaveValue('50');
  slider.element().focus();
  // Home moves the slider from 50 to its lowest value, where the new photo is fully transparent
  // and only the last one shows.
  await userEvent.keyboard('{Home}');
  const taken = page.getByRole('dialog').getByRole('img', { name: 'Photo' });
  await expect.element(taken).toHaveStyle({ opacity: '0' });
  await press('[data-use-photo]');
  await expect.poll(() => rows().length).toBe(2);

  // The frame keeps the middle of what the camera sees.
  const second = photoFiles().find((name) => name !== first)!;
  const shot = readImageSize((await files.read(second))!);
  // The full height stays, and the width becomes 1080 × 3 / 4 = 810, so 555 pixels are cut from
  // either side of the 1920.
  expect(shot).toEqual({ width: 810, height: 1080 });

  // Taken before the delete and compared after the undo: the same files must be there under the
  // same names, thumbnails included.
  const before = files.names();
  await press('[data-delete-procedure-photo]');
  await press('[data-confirm-delete-procedure-photo]');
  await expect.poll(() => rows().length).toBe(1);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => rows().length).toBe(2);
  expect(files.names()).toEqual(before);
});

test('where the camera is refused, a file does; one that cannot be stored stays to be tried again', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('denied'));
  // Only the first write fails. The photo must then still be under review, because `accept` clears
  // it only once it was stored.
  const write = vi.spyOn(files, 'write').mockRejectedValueOnce(new Error('no'));
  await render(RecoveryPhotos, { procedure, day: DAY });
  await press('[data-capture-photo]');
  await expect.element(page.getByRole('status')).toHaveTextContent("Couldn't open the camera.");
  // Outside the app it would lie over the navigation and the messages, or under another sheet.
  expect(find('[data-app-root]')!.contains(find('[data-progress-camera]'))).toBe(true);
  await press('[data-progress-file]');
  await chooseFiles(await drawPicture(60, 80));

  await press('[data-use-photo]');
  await expect.poll(messages).toEqual(['Could not save the photo. It is still here. Try again.']);
  // There is no earlier photo to compare with, so no slider may appear.
  expect(document.querySelector('[role="slider"]')).toBeNull();
  write.mockRestore();
  await press('[data-use-photo]');
  await expect.poll(() => rows().length).toBe(1);
  await gone('[data-use-photo]');
});

test('a camera that comes when nobody waits any more is switched off at once', async () => {
  // Keeps the browser's question open, so that the test decides when the camera answers: here,
  // after the lock.
  const answer = Promise.withResolvers<MediaStream>();
  const ask = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(answer.promise);
  await render(RecoveryPhotos, { procedure, day: DAY });
  await press('[data-capture-photo]');
  await expect.poll(() => ask.mock.calls.length).toBe(1);
  // The journal locks behind the browser's question.
  runSessionResetHooks();
  await gone('[data-progress-camera]');
  const stream = document.createElement('canvas').captureStream();
  answer.resolve(stream);
  // A track ends only when it is stopped, so this shows that the late stream was switched off and
  // not just ignored.
  await expect.poll(() => stream.getTracks()[0].readyState).toBe('ended');
});

test('a lock takes the camera away at once, and switches it off', async () => {
  // With motion on, a closing animation could keep the camera on the screen. The lock must not
  // wait for one.
  document.documentElement.dataset.a11yMotion = 'normal';
  simulateCamera(1920, 1080);
  await render(RecoveryPhotos, { procedure, day: DAY });
  await press('[data-capture-photo]');
  await expect.poll(() => find('[data-progress-camera]')?.dataset.mode).toBe('live');
  const seen = find('[data-progress-video]') as HTMLVideoElement;
  await expect.poll(() => seen.srcObject).not.toBeNull();
  // Kept before the lock, because the video element is gone afterwards.
  const stream = seen.srcObject as MediaStream;

  runSessionResetHooks();
  // Waits one turn of the event loop and doesn't poll: polling would also accept a camera that
  // leaves slowly.
  await new Promise((resolve) => setTimeout(resolve));
  expect([find('[data-progress-camera]'), stream.active]).toEqual([null, false]);
});

test('a thumbnail holds its picture only while it is near, and one observer serves them all', async () => {
  const observe = vi.spyOn(IntersectionObserver.prototype, 'observe');
  const disconnect = vi.spyOn(IntersectionObserver.prototype, 'disconnect');
  await files.write('a-thumb.jpg', await drawPicture(32, 32));
  const list = await render(PhotoThumbs, { count: 40 });
  const pictures = () => document.querySelectorAll('.photo-thumb img').length;
  await expect.poll(pictures).toBeGreaterThan(0);
  // Of the 40 thumbnails, only those in or near the visible part of the list may hold a picture.
  expect(pictures()).toBeLessThan(20);
  const firstPicture = () => document.querySelector('.photo-thumb img');
  const firstThumb = document.querySelector('.photo-thumb')!;
  expect(firstThumb.contains(firstPicture())).toBe(true);
  document.querySelector('[data-thumbs]')!.scrollTo(0, 2000);
  await expect.poll(() => firstThumb.contains(firstPicture())).toBe(false);

  // The contexts are the observers on which `observe` was called. A set of size 1 means that all
  // thumbnails shared one.
  expect(new Set(observe.mock.contexts).size).toBe(1);
  await list.unmount();
  // The observer is disconnected when the last thumbnail stops its watch, and not once for each of
  // them.
  expect(disconnect).toHaveBeenCalledTimes(1);
});

test('the viewer shows a photo, and says so when its file is gone or broken', async () => {
  await files.write('here.jpg', await drawPicture(60, 80));
  await files.write('broken.jpg', new Uint8Array(9));
  const onClose = vi.fn();
  const viewer = await render(PhotoViewer, {
    photo: { fileName: 'here.jpg' },
    ownerHref: '/today',
    onClose,
  });
  await expect.poll(() => find('[data-photo-viewer] img')).not.toBeNull();
  // Three ways to have no picture: bytes that are no image, a name without a file, and no name at
  // all. In each the viewer gives way to the message, while the link to the owner stays.
  for (const fileName of ['broken.jpg', 'gone.jpg', null]) {
    await viewer.rerender({ photo: { fileName } });
    await expect.element(page.getByText('That photo couldn’t be read.')).toBeVisible();
    expect(find('[data-photo-viewer]')).toBeNull();
    expect(find('[data-photo-owner]')).not.toBeNull();
  }
});
