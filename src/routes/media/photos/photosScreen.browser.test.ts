/*
 * Renders the photo library in a real browser and takes it through filtering, viewing, deleting,
 * moving to another day, adding, sharing and locking. The mocked router only notes an address in
 * `visited`, so a test calls `follow` to go there, and `goTo` to set an address itself. Results
 * are checked both on the page, by the keys of the drawn photos, and in the journal, by their
 * days. Journal, session key, photo store, picked files and pending photos outlast a screen, so
 * they are set up before each test or cleared after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { clearPendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { epochDayOfYmd, isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { takeSharedPhotos } from '#lib/kit/media/import/photos.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { sessionLock } from '#lib/lock/session/openJournal.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { addCameraData, drawPicture } from '../../../../test/pictures.ts';
import { blueVideo } from '../../../../test/recordings.ts';
import { SHARED_FILES } from '../../../phone-shell/photoPickers.ts';
import PhotosScreen from './+page.svelte';

// Both imports lead to the module that also exports `route` and `visited`, so the screen and the
// tests share one route.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const LIBRARY = '/media/photos';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const goTo = (path: string) => (route.url = new URL(path, 'https://app.example'));
/** The router of these tests only notes where it should go. */
const follow = async () => {
  // Exactly one address may be waiting. It is taken out, so that the next call counts from zero
  // again.
  await expect.poll(() => visited).toHaveLength(1);
  goTo(visited.pop()!);
};
/**
 * The keys of the photos that are drawn right now, in page order. In a long library these are
 * fewer than all.
 */
const keys = () =>
  [...document.querySelectorAll<HTMLElement>('[data-photo-key]')].map(
    ({ dataset }) => dataset.photoKey,
  );
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
const daysOf = async () => (await journal.photoLibrary.inJournal()).map(({ epochDay }) => epochDay);

let db: Awaited<ReturnType<typeof openJournal>>['db'];
let files: Awaited<ReturnType<typeof openJournal>>['files'];
let picture: Uint8Array;
const photo = () => ({ full: picture, thumb: picture });

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  // Emptied in place, because the mocked router holds this same array.
  visited.length = 0;
  goTo(LIBRARY);
  ({ db, files } = await openJournal());
  // Photos that wait for their day are held under the session's next data key, so the session
  // needs a key before a screen is rendered.
  sessionLock.adopt(new Uint8Array(32).fill(7), db);
  setActivePhotoStore(files);
  picture = await drawPicture(30, 40);
});
afterEach(() => {
  setActivePhotoStore(undefined);
  // Photos left pending would be offered to the next test's screen.
  clearPendingPhotos();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** A photo of a surgery, one of an entry and its video note, from the oldest to the newest. */
const addThreeKinds = async () => {
  const surgery = await journal.procedures.upsertProcedure({ name: 'Surgery' });
  await journal.procedures.addPhoto(surgery, 100, photo());
  await journal.entries.upsertEntry({
    ...{ epochDay: 200, timestamp: 0, mood: 4 },
    attachPhotos: [photo()],
    attachVideos: [blueVideo()],
  });
  // The ids come by day, 100 before 200, and the tests rely on this order when they take them
  // apart.
  return (await journal.photoLibrary.inJournal()).map(({ id }) => id);
};

test('photos are narrowed to one kind, and opened with a way to their record and back', async () => {
  const [surgery, entry, video] = await addThreeKinds();
  await render(PhotosScreen);
  await expect.poll(keys).toEqual([surgery, entry, video]);
  // This chip leaves the entry's photo and hides its video note, although both belong to the same
  // entry.
  await press('[data-photo-chip="body"]');
  await follow();
  await expect.poll(keys).toEqual([entry]);
  await expect.poll(() => find('[data-photo-count]')!.innerText).toBe('1 photo');

  await press(`[data-photo-view="${entry}"]`);
  await follow();
  await expect.poll(() => find('[data-sheet] p')?.innerText).toBe('Entry, 20 July 1970');
  const owner = new URL(find('[data-photo-owner]')!.getAttribute('href')!, route.url);
  // The way back keeps both the filter and the open photo.
  expect(owner.searchParams.get('returnTo')).toBe(`${LIBRARY}?source=body&photo=${entry}`);

  // A link leads to what the filter hides, too.
  goTo(`${LIBRARY}?source=body&photo=${video}`);
  await expect.poll(() => find('[data-sheet] video')).not.toBeNull();
  // An id that no photo has gives a message instead of a sheet.
  goTo(`${LIBRARY}?photo=gone`);
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
  await sheetIsGone();
});

test('photos of several records are deleted at once and come back at once; videos stay', async () => {
  const ids = await addThreeKinds();
  await render(PhotosScreen);
  await press('[data-hold-select-start]');
  // All three are pressed, but only two are counted: the video can't be selected.
  for (const id of ids) await press(`[data-photo-view="${id}"]`);
  await expect.poll(() => find('[data-hold-select-count]')?.innerText).toBe('Selected photos: 2');
  await press('[data-hold-select-delete]');
  await press('[data-hold-select-confirm]');
  await expect.poll(keys).toEqual([ids[2]]);
  await sheetIsGone();
  // The toast's action takes the deletion back, and the photos return to their old places.
  toasts().at(-1)!.onAction!();
  await expect.poll(keys).toEqual(ids);
  // While selecting, a press on a photo must not open it, so the router was never called.
  expect(visited).toEqual([]);
});

test('a photo moves to another day, and its entry stays where it is', async () => {
  const [surgery, entry] = await addThreeKinds();
  await render(PhotosScreen);
  await expect.poll(keys).toHaveLength(3);
  // The surgery's photo offers no change of day here.
  expect(find(`[data-photo-key="${surgery}"] [data-photo-edit-day]`)).toBeNull();
  await press(`[data-photo-edit-day="${entry}"]`);
  await page.getByLabelText('Day', { exact: true }).click();
  await page.getByLabelText('Date (YYYY-MM-DD)').fill('1970-01-11');
  await page.getByRole('button', { name: 'Use date' }).click();
  // The trigger makes the database refuse the update, which stands for a failed save. The sheet
  // stays open, so the same day can be saved again once the trigger is gone.
  await db.exec(`CREATE TRIGGER stuck BEFORE UPDATE ON photo BEGIN SELECT RAISE(ABORT, 'no'); END`);
  await press('[data-photo-day-edit-save]');
  await expect.poll(messages).toEqual(['Could not save that. Try again.']);
  await db.exec('DROP TRIGGER stuck');
  await press('[data-photo-day-edit-save]');
  await sheetIsGone();
  // 11 January 1970 is epoch day 10, so the entry's photo now comes before the surgery's at day
  // 100.
  await expect.poll(() => keys().slice(0, 2)).toEqual([entry, surgery]);
  // Day 200 is still there because the video note stayed with its entry.
  expect(await daysOf()).toEqual([10, 100, 200]);
});

test('picked photos wait for their day, through a failure, and then show', async () => {
  await addThreeKinds();
  // The filter would hide the new photos, so saving has to lead away from it.
  goTo(`${LIBRARY}?source=surgery`);
  await render(PhotosScreen);
  await press('[data-add]');
  // The day that only one of them names isn't the other's.
  await chooseFiles(addCameraData(picture, '2020:05:17 08:00:00'), picture);
  await expect.element(page.getByText('When were these photos taken?')).toBeVisible();
  // One photo names a day in 2020 and the other none. These are two different answers, so today is
  // proposed.
  expect(find('[name="photos-add-day"]')!.dataset.dateValue).toBe(isoDateOfEpochDay(today));
  // Nothing more can be picked while photos wait for their day.
  expect(find('[data-add]')!.matches(':disabled')).toBe(true);

  // Only the first write fails, so the second press of Save can succeed with the same photos.
  vi.spyOn(files, 'write').mockRejectedValueOnce(new Error('not written'));
  await press('[data-photos-add-day-save]');
  await expect.poll(messages).toEqual(['Could not save that. Try again.']);
  // The failed save added neither of the two photos.
  expect(await daysOf()).toHaveLength(3);
  await press('[data-photos-add-day-save]');
  await sheetIsGone();
  // The first three days belong to the photos that were there before.
  expect((await daysOf()).slice(3)).toEqual([today, today]);
  await follow();
  expect(route.url.search).toBe('');
  await expect.poll(keys).toHaveLength(5);
});

test('what another app shares waits until the sheet is free', async () => {
  const { memory } = enterPhone();
  const here = location.pathname;
  // The browser's own address is changed here, apart from the mocked route, and put back at the
  // end.
  history.replaceState(history.state, '', LIBRARY);
  const share = async () => {
    await memory.set(SHARED_FILES, [new Blob([picture as BlobPart])]);
    expect(await takeSharedPhotos()).toBe(true);
  };
  await share();
  await render(PhotosScreen);
  await expect.element(page.getByText('When was this photo taken?')).toBeVisible();
  // The second photo comes while the first still waits for its day. It is claimed only once
  // nothing is waiting, so the sheet asks for it after the first save.
  await share();
  const save = page.getByRole('button', { name: 'Save' });
  await save.click();
  await expect.poll(daysOf).toEqual([today]);
  await save.click();
  await expect.poll(daysOf).toEqual([today, today]);
  await sheetIsGone();
  history.replaceState(history.state, '', here);
});

test('photos that take their time to get ready say so until their day is asked for', async () => {
  await render(PhotosScreen);
  await page.getByRole('button', { name: 'Add photos' }).first().click();
  // Eight pictures of 12 megapixels take long enough to prepare for the progress bar to be seen.
  const large = await drawPicture(4000, 3000);
  await chooseFiles(...Array.from({ length: 8 }, () => large));
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  await expect.element(page.getByText('When were these photos taken?')).toBeVisible();
  await expect.poll(() => find('[data-progress]')).toBeNull();
  // What still waits would be held for the next screen.
  await press('[data-photos-add-day-save]');
  await sheetIsGone();
});

test('a lock that comes while the day is asked for takes neither the photo nor the day', async () => {
  const screen = await render(PhotosScreen);
  await page.getByRole('button', { name: 'Add photos' }).first().click();
  await chooseFiles(picture);
  await expect.element(page.getByText('When was this photo taken?')).toBeVisible();
  await page.getByLabelText('Day', { exact: true }).click();
  await page.getByLabelText('Date (YYYY-MM-DD)').fill('2024-05-03');
  await page.getByRole('button', { name: 'Use date' }).click();
  // Unmounting stands for the lock: the screen hands over the waiting photo with its chosen day as
  // it goes.
  await screen.unmount();
  // The next one comes before the screen has it back.
  await (await render(PhotosScreen)).unmount();

  const unlocked = await render(PhotosScreen);
  await expect.element(page.getByText('When was this photo taken?')).toBeVisible();
  // The day typed before the lock, not today.
  expect(find('[name="photos-add-day"]')!.dataset.dateValue).toBe('2024-05-03');
  // What is being saved as the lock comes isn't asked for again.
  await press('[data-photos-add-day-save]');
  // The save is still running as the screen goes. Its photo is held only if it is still waiting
  // once the save has ended.
  await unlocked.unmount();
  await render(PhotosScreen);
  // Stored once, neither lost nor doubled.
  await expect.poll(daysOf).toHaveLength(1);
  await sheetIsGone();
});

test('years of a long library are a press away, and only what is near is drawn', async () => {
  await page.viewport(390, 700);
  // The first 100 photos fall in 2024 and the last 30 in 2025, so the photo at index 100 begins
  // the second year.
  for (let index = 0; index < 130; index += 1) {
    await journal.progressPhotos.addPhoto(
      epochDayOfYmd(index < 100 ? 2024 : 2025, 3, 1)!,
      'front',
      photo(),
    );
  }
  // Movement is allowed again, as the last check would prove nothing with reduced motion.
  delete document.documentElement.dataset.a11yMotion;
  const animate = vi.spyOn(Element.prototype, 'animate');
  await render(PhotosScreen);
  const first = (await journal.photoLibrary.inJournal())[100].id;
  await expect.poll(() => keys().length).toBeGreaterThan(20);
  // The first photo of 2025 is too far down to be drawn yet.
  expect(keys()).not.toContain(first);
  // The list has unfolded.
  await expect.poll(() => document.scrollingElement!.scrollHeight).toBeGreaterThan(5000);

  await press('[data-photo-year="2025"]');
  const top = () => find(`[data-photo-key="${first}"]`)?.getBoundingClientRect().top;
  // After the jump it lies within 50 pixels of the top edge.
  await expect.poll(() => Math.abs(top()!)).toBeLessThan(50);
  // What is scrolled in and out comes and goes without a movement of its own.
  const animated = animate.mock.contexts as Element[];
  // The spy's contexts are the elements that `animate` was called on, and no photo cell may be
  // among them.
  expect(animated.filter((cell) => cell.matches('[data-photo-key]'))).toEqual([]);
});
