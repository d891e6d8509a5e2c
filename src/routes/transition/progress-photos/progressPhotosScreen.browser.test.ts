/*
 * Drives the progress photos screen in a browser, on a journal that is opened afresh for each
 * test. Tests put photos in through `add`, render the page, act on it through `press`, and then
 * look at the drawn elements, the toasts or the journal itself. The screen answers asynchronously,
 * so the helpers and many of the checks poll instead of looking once. Journal, photo store and
 * route are shared module state: `beforeEach` must set them before a test renders anything.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import ProgressPhotosScreen from './+page.svelte';

// Both SvelteKit modules resolve to the module that `route` comes from, so what a test assigns to
// `route.url` is what importers of `page` read.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

/**
 * Read once, so that the days of added photos and the dates in expected labels count from the same
 * day.
 */
const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Polls until the element exists and is enabled; a missing one gives undefined, which isn't true
 * either. It is then looked up again, as it may have been redrawn. The click is a plain DOM click,
 * so nothing checks that the element is visible or uncovered.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
/**
 * Throws unless the newest toast has an action, so it must follow the step that raised that toast.
 */
const undo = () => toasts().at(-1)!.onAction!();
const cells = () => [...document.querySelectorAll<HTMLElement>('[data-photo-cell]')];
const cell = (id: string) => `[data-photo-key="${id}"] > button`;
const shownPoses = () =>
  [...document.querySelectorAll('[data-segmented="progress-pose"] [role="radio"]')].map(
    ({ textContent }) => textContent.trim(),
  );
const poseRow = (id: string) => `[data-progress-pose-row="${id}"]`;
/**
 * Names no particular field, so it needs exactly one text box on the page.
 */
const poseName = () => page.getByRole('textbox');

/**
 * Answers the id of the new photo. One picture serves as both sizes; a different `size` lets a
 * test tell photos apart by their width.
 */
const add = async (daysAgo: number, pose = 'front', size: [number, number] = [30, 40]) => {
  const picture = await drawPicture(...size);
  return journal.progressPhotos.addPhoto(today - daysAgo, pose, { full: picture, thumb: picture });
};

let db: Awaited<ReturnType<typeof openJournal>>['db'];
let files: Awaited<ReturnType<typeof openJournal>>['files'];

// The reset comes first, because module state outlives a test: the places kept in
// `screenPlace.ts`, for example, would otherwise bring back an earlier pose or comparison. The
// photo store can only be set once the journal has been opened, as it is that journal's own.
beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  route.url = new URL('https://app.example/transition/progress-photos');
  ({ db, files } = await openJournal());
  setActivePhotoStore(files);
});
// Spies on `console` and `Element.prototype` would otherwise reach into the next test.
afterEach(() => {
  setActivePhotoStore(undefined);
  vi.restoreAllMocks();
});

test('the first photo is taken from the empty screen, and the next one shows it faintly', async () => {
  await render(ProgressPhotosScreen);
  await press('[data-notice="progress-photos-empty"] [data-notice-action]');
  await expect.poll(() => find('[data-progress-hint]')?.innerText).toContain('Your next photo');
  await press('[data-progress-take]');
  await press('[data-progress-save]');
  await sheetIsGone();
  await expect.poll(cells).toHaveLength(1);
  const name = `Front, ${formatDayFull(today)}`;
  await expect.element(page.getByRole('button', { name, exact: true })).toBeVisible();
  expect(messages()).toContain('Saved.');

  // The same camera as before, but now there is a photo in this pose to show through.
  await press('[data-progress-open-camera]');
  await expect.poll(() => find('[data-progress-ghost]')).not.toBeNull();
});

test('a photo that cannot be saved stays in the camera', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the writing of the file fails, after the picture was taken, so there is a shot that could
  // be lost.
  vi.spyOn(files, 'write').mockRejectedValue(new Error('not written'));
  await render(ProgressPhotosScreen);
  await press('[data-notice-action]');
  await press('[data-progress-take]');
  await press('[data-progress-save]');
  await expect.poll(messages).toContain('Could not save the photo. It is still here. Try again.');
  expect(find('[data-progress-camera]')!.dataset.mode).toBe('shot');
});

test('two photos are compared by keys and by drag, whichever was chosen first', async () => {
  // Only the youngest is 40 wide, the others are 30: the widths tell below which photo is which.
  const [old, middle, young] = [await add(400), await add(30), await add(0, 'front', [40, 30])];
  await render(ProgressPhotosScreen);
  await press('[data-segment="compare"]');
  await press(cell(young));
  await press(cell(old));
  // With two chosen, a third can't be pressed until one of them is removed.
  await expect.poll(() => find(cell(middle))!.matches(':disabled')).toBe(true);
  await press(`[data-anchor-remove="${young}"]`);
  await expect.poll(() => find('[data-compare-progress]')!.innerText).toBe('Selected: 1/2');
  await press(cell(young));
  await press('[data-compare-open]');

  await expect.element(page.getByText(/^Both photos are cropped/)).toBeVisible();
  // 400 days are a year and 34 or 35 days more, which is over one month and under two, whatever
  // today is. The odd days are left out.
  expect(find('[data-compare-gap]')!.innerText).toMatch(/^1 year 1 month apart$/);
  // The later photo comes first in the document, and the earlier one after it.
  const [later, earlier] = document.querySelectorAll<HTMLImageElement>('[data-photo-wipe] img');
  expect([earlier.naturalWidth, later.naturalWidth]).toEqual([30, 40]);

  const handle = page.getByRole('slider', { name: 'Comparison divider' });
  const share = () => Number(handle.element().getAttribute('aria-valuenow'));
  (handle.element() as HTMLElement).focus();
  // One arrow key is a step of 5: from 0 up to 5, and below from 100 down to 95.
  await userEvent.keyboard('{Home}{ArrowRight}');
  await expect.poll(share).toBe(5);
  await userEvent.keyboard('{End}{ArrowLeft}');
  await expect.element(handle).toHaveAttribute('aria-valuetext', '95% from the earlier photo');

  // Taken hold of beside its middle, it doesn't jump there.
  await userEvent.keyboard('{Home}');
  // The parent's box is the whole way of the divider, so a quarter of its width is worth 25.
  const { left, width } = handle.element().parentElement!.getBoundingClientRect();
  // No active pointer stands behind an event made by hand, and the real method would throw for its
  // id.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue();
  const send = (type: string, clientX: number) =>
    handle.element().dispatchEvent(new PointerEvent(type, { clientX, bubbles: true }));
  // The divider is at 0 and is held 15 px beside it. That distance is kept through the drag, so
  // the share stays 0 until the pointer moves on.
  send('pointerdown', left + 15);
  send('pointermove', left + 15);
  await expect.poll(share).toBe(0);
  send('pointermove', left + 15 + width / 4);
  await expect.poll(share).toBe(25);
  // After the release, a move back to the left edge must leave the share at 25.
  send('pointerup', left);
  send('pointermove', left);
  expect(share()).toBe(25);
});

test('hiding a pose does not say that its chosen photos are gone', async () => {
  const id = await add(0);
  await render(ProgressPhotosScreen);
  await press('[data-segment="compare"]');
  await press(cell(id));
  await journal.progressPhotos.setPoseHidden('front', true);
  // A photo in a hidden pose isn't counted but stays chosen, so the count returns to 1 when the
  // pose is shown.
  await expect.poll(() => find('[data-compare-progress]')!.innerText).toBe('Selected: 0/2');
  expect(find('[data-anchor-unavailable]')).toBeNull();
  await journal.progressPhotos.setPoseHidden('front', false);
  await expect.poll(() => find('[data-compare-progress]')!.innerText).toBe('Selected: 1/2');
  // Now the chosen photo is really gone, and the notice is due. The photo added next keeps the
  // journal from being empty.
  await journal.progressPhotos.deletePhoto(id);
  await add(1);
  await expect.poll(() => find('[data-anchor-unavailable]')).not.toBeNull();
});

test('a photo whose file has gone says so in the comparison', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const ids = [await add(2), await add(1)];
  const [{ fileName }] = await journal.progressPhotos.getPhotos();
  // The record stays and only its file goes, so the photo can still be chosen and the days between
  // the two still be counted.
  await files.remove(fileName);
  await render(ProgressPhotosScreen);
  await press('[data-segment="compare"]');
  for (const id of ids) await press(cell(id));
  await press('[data-compare-open]');
  await expect.poll(() => find('[data-wipe-unavailable]')).not.toBeNull();
  expect(find('[data-compare-gap]')!.innerText).toBe('1 day apart');
});

test('a linked photo opens, is deleted, and comes back', async () => {
  const back = await add(3, 'back');
  // The linked photo is in a hidden pose: it has to open all the same, while the grid behind it
  // stays on `front`.
  await journal.progressPhotos.setPoseHidden('back', true);
  await add(1);
  route.url = new URL(`${route.url.href}?photo=${back}`);
  await render(ProgressPhotosScreen);
  await expect.element(page.getByText(`Back, ${formatDayFull(today - 3)}`)).toBeVisible();
  expect(find('[data-progress-grid]')!.dataset.progressGrid).toBe('front');
  await press('[data-progress-delete]');
  await expect.element(page.getByText('It goes from Photos too.')).toBeVisible();
  await press('[data-confirm-delete-progress-photo]');
  await sheetIsGone();
  await expect.poll(() => journal.progressPhotos.getPhotos()).toHaveLength(1);
  // The address still names the deleted photo, so the screen has to say that it is gone.
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
  undo();
  await expect.poll(() => journal.progressPhotos.getPhotos()).toHaveLength(2);
});

test('poses are renamed, hidden and added; the last one stays', async () => {
  await add(0);
  await render(ProgressPhotosScreen);
  await press('[data-progress-poses-edit]');
  await press(`${poseRow('front')} [data-progress-pose-rename]`);
  await expect.element(poseName()).toHaveValue('Front');
  // The spaces around the name are dropped on saving.
  await poseName().fill(' Mirror ');
  await userEvent.keyboard('{Enter}');
  await expect.poll(shownPoses).toEqual(['Mirror', 'Side', 'Back', 'Hair']);
  await press(`${poseRow('front')} [data-progress-pose-rename]`);
  // An empty name is allowed for a built-in pose: `poseLabel` then falls back to the built-in
  // name, which the placeholder already shows.
  await poseName().fill('');
  await expect.element(poseName()).toHaveAttribute('placeholder', 'Front');
  await press('[data-progress-pose-save]');
  await expect.poll(() => shownPoses()[0]).toBe('Front');

  // The field now stands for a new pose, which has no name to fall back on, so an empty one can't
  // be saved.
  await expect.poll(() => find('[data-progress-pose-save]')!.matches(':disabled')).toBe(true);
  await poseName().fill('Hands');
  await press('[data-progress-pose-save]');
  await expect.poll(shownPoses).toEqual(['Front', 'Side', 'Back', 'Hair', 'Hands']);
  for (const id of ['front', 'side', 'back', 'hair']) {
    await press(`${poseRow(id)} [data-progress-pose-hide]`);
    // Waits for each row before the next press, so that every hiding starts from a settled list.
    await expect.poll(() => find(poseRow(id))!.innerText).toContain('hidden');
  }
  await expect.poll(shownPoses).toEqual(['Hands']);
  // The four hidden poses can be shown again; only the button of the last visible one is disabled.
  expect(
    [...document.querySelectorAll<HTMLButtonElement>('[data-progress-pose-hide]')].map(
      ({ disabled }) => disabled,
    ),
  ).toEqual([false, false, false, false, true]);
  // What was chosen comes back when it is shown again.
  await press(`${poseRow('front')} [data-progress-pose-hide]`);
  await expect.poll(() => find('[data-progress-grid]')?.dataset.progressGrid).toBe('front');
});

test('poses that are hidden in one go leave one to choose', async () => {
  await add(0);
  await render(ProgressPhotosScreen);
  await press('[data-progress-poses-edit]');
  await expect.poll(() => find('[data-progress-poses]')).not.toBeNull();
  // All clicks happen in one run, before the screen can redraw and disable the last button. The
  // rule that one pose stays must therefore hold without that button: three are hidden, and the
  // fourth is refused.
  for (const button of document.querySelectorAll<HTMLElement>('[data-progress-pose-hide]'))
    button.click();
  await expect.poll(shownPoses).toEqual(['Hair']);
  const poses = await journal.progressPhotos.getPoses();
  expect(poses.map(({ hidden }) => hidden)).toEqual([true, true, true, false]);
});

test('a pose goes with its photos, and comes back with them; an empty one asks nothing', async () => {
  await add(1);
  const hands = await journal.progressPhotos.addPose('Hands');
  for (const daysAgo of [3, 2, 1]) await add(daysAgo, hands);
  const empty = await journal.progressPhotos.addPose('Feet');
  await render(ProgressPhotosScreen);
  await press('[data-progress-poses-edit]');
  // A pose without photos goes at once, with no question to confirm.
  await press(`[data-progress-pose-delete="${empty}"]`);
  await expect.poll(shownPoses).toEqual(['Front', 'Side', 'Back', 'Hair', 'Hands']);

  await press(`[data-progress-pose-delete="${hands}"]`);
  await expect.element(page.getByText('Delete Hands and its 3 photos?')).toBeVisible();
  await press('[data-progress-pose-confirm]');
  await sheetIsGone();
  // One photo in `front` and three in Hands make 4; the deletion leaves 1, and undoing it brings
  // back all 4.
  await expect.poll(() => journal.progressPhotos.getPhotos()).toHaveLength(1);
  undo();
  await expect.poll(() => journal.progressPhotos.getPhotos()).toHaveLength(4);
  await expect.poll(shownPoses).toContain('Hands');
});

test('a failed deletion keeps the pose, and says so in both places', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const hands = await journal.progressPhotos.addPose('Hands');
  await add(1, hands);
  // Makes SQLite refuse to delete any pose. The photo must then still be there as well, which the
  // last check confirms.
  await db.exec(
    `CREATE TRIGGER stuck BEFORE DELETE ON progress_pose BEGIN SELECT RAISE(ABORT, 'stuck'); END`,
  );
  await render(ProgressPhotosScreen);
  await press('[data-progress-poses-edit]');
  await press(`[data-progress-pose-delete="${hands}"]`);
  await expect.element(page.getByText('Delete Hands and its photo?')).toBeVisible();
  await press('[data-progress-pose-confirm]');
  await expect.poll(() => find('[data-delete-failed]')).not.toBeNull();
  expect(messages()).toContain('Could not save that. Try again.');
  expect(await journal.progressPhotos.getPhotos()).toHaveLength(1);
});

test('a lock takes nothing of a new name', async () => {
  // Gives the current history entry an index under SvelteKit's own key; both renders below happen
  // on this same entry.
  window.history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  await add(0);
  const screen = await render(ProgressPhotosScreen);
  await press('[data-progress-poses-edit]');
  await press(`${poseRow('side')} [data-progress-pose-rename]`);
  await poseName().fill('Left side');
  // The typed name must have reached the journal before the screen is taken away, or there would
  // be nothing to restore.
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  await render(ProgressPhotosScreen);
  // The field is back with its text, though nobody opened the poses again.
  await expect.element(poseName()).toHaveValue('Left side');
  await press('[data-progress-pose-save]');
  await expect.poll(shownPoses).toContain('Left side');
  // Saving also clears the kept form, so the old text doesn't return later.
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(0);
});
