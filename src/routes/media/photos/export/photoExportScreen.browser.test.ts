/*
 * Drives the export screen in a real browser, from choosing photos through making a collage or
 * timelapse to previewing and sharing it. Photos are dated by how many days ago they were taken,
 * `open` renders the screen at an address and waits for its status line, and the tests then click,
 * type and poll what the page shows. The journal, the photo store and the route are shared state,
 * so they are set before a screen is rendered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import { drawPicture } from '../../../../../test/pictures.ts';
import PhotoExportScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * A click on a disabled button would do nothing, so this waits until the button is there and
 * enabled.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const cells = () => [...document.querySelectorAll<HTMLElement>('[data-photo-cell]')];
const status = () => find('[role="status"]')?.innerText.trim();
const hint = () => find('[data-journey-status]')?.innerText;
const days = () => ['pj-start', 'pj-end'].map((id) => find(`#${id}`)?.dataset.dateValue);

const open = async (address = '') => {
  route.url = new URL(`https://app.example/media/photos/export${address}`);
  await render(PhotoExportScreen);
  await expect.poll(() => find('[data-journey-status]')).not.toBeNull();
};

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  const { files } = await openJournal();
  setActivePhotoStore(files);
});
afterEach(() => {
  setActivePhotoStore(undefined);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const addPhotos = async (...daysAgo: number[]) => {
  const picture = await drawPicture(300, 400);
  for (const ago of daysAgo) {
    await journal.progressPhotos.addPhoto(today - ago, 'front', { full: picture, thumb: picture });
  }
};

test('a collage of what was chosen is shown first, and leaves only by its button', async () => {
  await addPhotos(800, 3, 0);
  const shared: File[] = [];
  // The share function only collects its files, so the test can tell both what was shared and
  // when.
  vi.stubGlobal('navigator', {
    ...navigator,
    canShare: () => true,
    share: async ({ files }: { files: File[] }) => void shared.push(...files),
  });
  await open();
  // Without a choice of days the range runs from the oldest photo to the newest.
  expect(days()).toEqual([today - 800, today].map(isoDateOfEpochDay));
  await expect.poll(status).toBe('Selected photos: 3');

  cells()[1].click();
  await expect.poll(status).toBe('Selected photos: 2');
  await press('[data-generate]');
  await expect.poll(() => find('[data-journey-preview] img')).not.toBeNull();
  await expect.poll(() => document.activeElement).toBe(find('[data-share]'));
  // Making the file must not share it; that takes a press of its own.
  expect(shared).toEqual([]);
  await press('[data-share]');
  await expect.poll(() => toasts().at(-1)?.message).toBe('Shared.');
  expect(shared.map(({ name, type }) => [name, type])).toEqual([
    ['photo-collage.jpg', 'image/jpeg'],
  ]);

  // Another choice needs another file; the same choice still has its own.
  cells()[1].click();
  await expect.poll(() => find('[data-journey-preview]')).toBeNull();
  cells()[1].click();
  await expect.poll(() => find('[data-journey-preview]')).not.toBeNull();
  // This drops the file even though the choice is unchanged, and focus goes back to the button
  // that makes one.
  await press('[data-again]');
  await expect.poll(() => find('[data-journey-preview]')).toBeNull();
  expect(document.activeElement).toBe(find('[data-generate]'));

  // The middle photo is already left out after its three clicks, so leaving out the first and the
  // last empties the choice.
  cells()[0].click();
  cells()[2].click();
  await expect.poll(hint).toBe('Select at least one photo.');
  expect(find('[data-generate]')!.matches(':disabled')).toBe(true);
});

test('a timelapse can be stopped, and a finished one plays', async () => {
  await addPhotos(2, 1, 0);
  await open('?output=timelapse');
  await press('[data-generate]');
  await press('[data-progress="journey"] [data-progress-stop]');
  await expect.poll(() => find('[data-generate]')!.matches(':disabled')).toBe(false);
  expect(find('[data-journey-preview]')).toBeNull();
  // Stopping is the user's own wish, so no failure message may appear.
  expect(toasts()).toEqual([]);

  await press('[data-generate]');
  await expect.poll(() => find('[data-journey-preview] video')).not.toBeNull();
  const video = find('[data-journey-preview] video') as HTMLVideoElement;
  // A duration above zero shows that the browser could read the recorded file as a video.
  await expect.poll(() => video.duration).toBeGreaterThan(0);
});

test('the keyboard gets past hundreds of photos', async () => {
  await page.viewport(390, 700);
  await addPhotos(...Array.from({ length: 130 }, (_, index) => index));
  await open();
  // Cells may be drawn bit by bit, so the arrow keys wait until there are several rows.
  await expect.poll(() => cells().length).toBeGreaterThan(12);
  cells()[0].focus();
  await userEvent.keyboard('{ArrowRight}{ArrowDown}');
  // One to the right and one row of three down: 0 + 1 + 3 is cell 4.
  expect(document.activeElement).toBe(cells()[1 + 3]);
  // A single Tab leaves the grid, however many photos it holds.
  await userEvent.keyboard('{End}{Tab}');
  expect(document.activeElement).toBe(find('[data-generate]'));
});

test('a finished file comes into sight below hundreds of photos', async () => {
  // With reduced motion off, the scrolling and unfolding run as they normally would.
  delete document.documentElement.dataset.a11yMotion;
  await page.viewport(390, 700);
  await addPhotos(...Array.from({ length: 130 }, (_, index) => index));
  await open();
  await press('[data-generate]');
  const preview = () => find('[data-journey-preview] img')?.getBoundingClientRect();
  await expect.poll(preview, { timeout: 45_000 }).toBeDefined();
  await expect.poll(() => Math.round(preview()!.top)).toBeLessThan(500);
  // The preview must also stay in sight: a second later, late changes of layout may not have
  // pushed it below 500 of the 700 pixels.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(preview()!.top).toBeLessThan(500);
});

test('without photos there is nothing to make', async () => {
  await open();
  await expect.poll(hint).toBe('No photos in this range.');
  expect(status()).toBe('Selected photos: 0');
  // There is no oldest or newest photo to take the days from, so both fields stay empty.
  expect(days()).toEqual(['', '']);
});
