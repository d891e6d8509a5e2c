/*
 * Drives the progress camera through its buttons in a real browser and checks what it saves, says
 * and leaves running. The helpers find parts by their data attributes and wait until a button can
 * be pressed, since opening and encoding take time. The later tests set the lock flag at different
 * moments, because what a toast may say depends on whether a photo was chosen, taken or saved when
 * the lock came. The flag, the photo store and the toasts outlive a test, so hooks reset them
 * around each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { setLockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { chooseFiles, holdFileChooser, watchWorkers } from '../../../../../test/picking.ts';
import { drawPicture } from '../../../../../test/pictures.ts';
import { centreCrop } from './cameraFrame.ts';
import ProgressCamera from './ProgressCamera.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  // A missing element gives undefined here and a disabled one false, so the wait covers both; a
  // click on a disabled button would do nothing.
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const mode = () => find('[data-progress-camera]')?.dataset.mode;

beforeEach(() => {
  // What the test before has said would go meanwhile.
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
});
afterEach(() => {
  setActivePhotoStore(undefined);
  setLockedSinceLeave(false);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// For 1920 × 1080 the height limits the crop: 1080 × 3/4 = 810 wide, with (1920 − 810) / 2 = 555
// cut from each side. The upright frame is limited by its width, so 240 goes from top and bottom
// instead.
test.each([
  [1920, 1080, { x: 555, y: 0, width: 810, height: 1080 }],
  [1080, 1920, { x: 0, y: 240, width: 1080, height: 1440 }],
  [1920, 1920, { x: 240, y: 0, width: 1440, height: 1920 }],
])('a frame of %i × %i keeps its middle', (width, height, crop) => {
  expect(centreCrop(width, height, 3 / 4)).toEqual(crop);
});

test('a shot can be taken again, waits until it is saved, and the camera goes off with the sheet', async () => {
  const files = makeMemoryPhotoStore();
  await files.write('last.jpg', await drawPicture(60, 80));
  setActivePhotoStore(files);
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // The first save is answered with false, so the shot must stay on screen and the camera open.
  const onSave = vi.fn(async () => false);
  const onClose = vi.fn();
  const props = { open: true, title: 'Front', ghost: { fileName: 'last.jpg' }, onSave, onClose };
  const camera = await render(ProgressCamera, props);

  await expect.poll(() => find('[data-progress-ghost]')).not.toBeNull();
  const workers = watchWorkers();
  await press('[data-progress-take]');
  // This click follows at once, while the first shot is still in work; the single worker counted
  // below shows that it starts no second one.
  find('[data-progress-take]')!.click();
  await press('[data-progress-retake]');
  expect(workers.started).toBe(1);
  await expect.poll(mode).toBe('live');

  await press('[data-progress-flip]');
  find('[data-progress-flip]')!.click();
  await expect.poll(() => open.mock.calls.length).toBe(2);
  expect(open.mock.calls.map(([request]) => request?.video)).toMatchObject([
    { facingMode: { ideal: 'user' } },
    { facingMode: { ideal: 'environment' } },
  ]);

  await press('[data-progress-take]');
  // The buttons of the first shot may still be fading.
  await expect.poll(mode).toBe('shot');
  await press('[data-progress-save]');
  await expect.poll(() => onSave.mock.calls.length).toBe(1);
  expect([mode(), onClose.mock.calls.length]).toEqual(['shot', 0]);
  onSave.mockResolvedValue(true);
  await press('[data-progress-save]');
  await expect.poll(() => onClose.mock.calls.length).toBe(1);

  await camera.rerender({ open: false });
  // Audio isn't asked for, so each of the two streams has one track, and both must have ended, the
  // one from before the switch included.
  const streams = await Promise.all(open.mock.results.map(({ value }) => value as MediaStream));
  const states = () => streams.flatMap((s) => s.getTracks().map((track) => track.readyState));
  await expect.poll(states).toEqual(['ended', 'ended']);
  await camera.rerender({ open: true });
  await expect.poll(mode).toBe('live');
});

test('where no camera comes, the keyboard goes on with a file', async () => {
  // A request left open shows where the focus rests while the camera is awaited; the rejection
  // then moves it on to the file button.
  const { promise, reject } = Promise.withResolvers<MediaStream>();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(promise);
  await render(ProgressCamera, { open: true, title: 'Front', onClose() {} });
  await expect.poll(() => document.activeElement?.matches('[data-progress-flip]')).toBe(true);
  reject(new Error('denied'));
  await expect.poll(() => document.activeElement?.matches('[data-progress-file]')).toBe(true);
});

test('a photo that was chosen while the journal locked isn’t said to be still here', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('denied'));
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  const onSave = vi.fn();
  await render(ProgressCamera, { open: true, title: 'Front', onSave, onClose() {} });
  await press('[data-progress-file]');
  setLockedSinceLeave(true);
  await chooseFiles(await drawPicture(60, 80));
  await expect.poll(() => toasts().at(-1)?.message).toMatch(/wasn’t kept/);
  expect(onSave).not.toHaveBeenCalled();
});

test('a shot that a lock takes before it is saved is said to be lost', async () => {
  const props = { open: true, title: 'Front', onClose() {} };
  const camera = await render(ProgressCamera, props);
  await press('[data-progress-take]');
  await expect.poll(mode).toBe('shot');
  setLockedSinceLeave(true);
  await camera.unmount();
  expect(toasts().at(-1)?.message).toMatch(/before your photo was saved/);
});

test('a shot that was saved, or is being saved, right before a lock isn’t said to be lost', async () => {
  const saving = Promise.withResolvers<boolean>();
  // In the first round the save is done and closes the camera; in the second it is still pending
  // when the lock comes, and onClose isn't called.
  for (const onSave of [async () => true, () => saving.promise]) {
    const onClose = () => void camera.rerender({ open: false });
    const camera = await render(ProgressCamera, { open: true, title: 'Front', onSave, onClose });
    await press('[data-progress-take]');
    await press('[data-progress-save]');
    // One microtask lets the first round's save settle before the flag is set.
    await Promise.resolve();
    setLockedSinceLeave(true);
    await camera.unmount();
    setLockedSinceLeave(false);
  }
  saving.resolve(true);
  expect(toasts()).toEqual([]);
});
