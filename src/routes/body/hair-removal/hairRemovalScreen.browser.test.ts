import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import HairRemovalScreen from './+page.svelte';

// Vitest lifts these mocks above the imports, so the screen gets the same route object that the
// tests write to. With the real modules, setting route.url would not reach it.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits until the element is there and enabled before clicking. While it is missing, the check
 * yields undefined, which is not true, so the poll goes on.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
/**
 * Runs of white space, line breaks and no-break spaces included, become one space, so the layout
 * of a row doesn't matter to the comparison.
 */
const textsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );
const rows = () => textsOf('[data-hair-removal-session]');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
const field = (name: string) => page.getByLabelText(name, { exact: true });
/**
 * Writes straight to the journal, past the form, and resolves to the id of the session. A negative
 * number of days plans one ahead.
 */
const log = (daysAgo: number, more = {}) =>
  journal.hairRemoval.upsertSession({
    epochDay: today - daysAgo,
    area: 'chin',
    method: 'laser',
    ...more,
  });
/**
 * The address has to be set before rendering, since the screen may open a session from it at once.
 */
const showAt = (address = '') => {
  route.url = new URL(`https://app.example/body/hair-removal${address}`);
  return render(HairRemovalScreen);
};

let files: Awaited<ReturnType<typeof openJournal>>['files'];

// The journal has to be open before the photo store is set, as it supplies the files. Reduced
// motion is asked for so that sheets don't keep the tests waiting with their animations.
beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  ({ files } = await openJournal());
  setActivePhotoStore(files);
});
// The photo store is shared by the whole module graph, so it is taken away again along with the
// spies.
afterEach(() => {
  setActivePhotoStore(undefined);
  vi.restoreAllMocks();
});

test('a session is logged, gets a photo, and comes back with it after it was deleted', async () => {
  await showAt();
  await press('[data-notice="hair-removal-empty"] button');
  await expect.element(page.getByText(/Save the session first/)).toBeVisible();
  await press('[data-segment="electrolysis"]');
  await page.getByLabelText('Area', { exact: true }).selectOptions('Neck');
  await field('Minutes').fill('90');
  await press('[data-hair-removal-pain="3"]');
  // Typed with a comma, the cost still has to show up as 250.50 in the row.
  await field('Cost').fill('250,50');
  await field('Provider').fill('Clinic');
  await press('[data-save-hair-removal-session]');
  await sheetIsGone();
  await expect
    .poll(rows)
    .toEqual([expect.stringMatching(/^Neck .+ · Electrolysis · 90 min · moderate · .*250\.50/)]);
  // Saving is confirmed within the page, by the notice used in the next step, and not by a toast.
  expect(messages()).toEqual([]);

  await press('[data-hair-removal-saved] button');
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(60, 80));
  await expect.poll(() => find('[data-hair-removal-photo]')).not.toBeNull();
  // The file names are noted before deleting, so that the end of the test can tell the same files
  // from new copies.
  const before = files.names();

  await press('[data-delete-hair-removal-session]');
  await expect.element(page.getByText('Delete this Neck session?')).toBeVisible();
  await press('[data-confirm-delete-hair-removal-session]');
  await sheetIsGone();
  await expect.poll(rows).toEqual([]);
  expect(find('[data-hair-removal-saved]')).toBeNull();
  // The latest toast carries the undo. Its action is called directly, without a click on the toast
  // itself.
  toasts().at(-1)!.onAction!();
  await expect.poll(rows).toHaveLength(1);
  const [{ id }] = await journal.hairRemoval.getSessions();
  expect(await journal.hairRemoval.getPhotos(id)).toHaveLength(1);
  // Undo has to bring back the photo's record and its files alike; a row alone would not show
  // that.
  expect(files.names()).toEqual(before);
});

// The file chooser is asked for while the chin session is open, but the picture arrives only when
// the legs session is. It must go to the session where the choosing began, not to the one on view.
test('a photo that takes its time goes to the session it was picked for', async () => {
  const [chin, legs] = [await log(0), await log(0, { area: 'legs' })];
  await showAt();
  await press(`[data-hair-removal-session="${chin}"]`);
  await press('[data-add-photo]');
  await press('[data-close-record]');
  await sheetIsGone();
  await press(`[data-hair-removal-session="${legs}"]`);
  // The sheet of the second session has to be up before the picture is handed over, or the test
  // would not cover the mix-up.
  await expect.poll(() => find('[data-add-photo]')).not.toBeNull();
  await chooseFiles(await drawPicture(60, 80));
  await expect.poll(() => journal.hairRemoval.getPhotos(chin)).toHaveLength(1);
});

test('the strip opens at the last session; a day opens its first one, or begins one', async () => {
  await log(9, { minutes: 20 });
  await log(9, { area: 'legs' });
  // A planned session 30 days ahead, which must not draw the strip away from the last real one.
  await log(-30, { area: 'back' });
  await showAt();
  // What is planned lies in no week of the strip.
  await expect.poll(() => rows().map((row) => row.split(' ')[0])).toEqual(['Chin', 'Legs', 'Back']);
  // The marker with the day number sits inside the button, so the button is found through what it
  // contains.
  const cell = (daysAgo: number) => `button:has([data-week-cell="${today - daysAgo}"])`;
  expect(find(cell(9))!.ariaLabel).toMatch(/: Chin · Legs$/);
  await press(cell(9));
  // Both sessions lie on this day, and only the first has minutes, so 20 shows which of them was
  // opened.
  await expect.element(field('Minutes')).toHaveValue('20');
  await press('[data-close-record]');
  await sheetIsGone();

  // The last session was 9 days ago, so the strip opens one week back, and one step later is the
  // week that ends today, still empty.
  await press('[data-strip-later]');
  await expect.element(page.getByText('Nothing this week')).toBeVisible();
  await press(cell(2));
  await press('[data-save-hair-removal-session]');
  await expect.poll(() => rows()[0]).toMatch(/^Upper lip /);
  // The journal lists sessions by day, earliest first: two from 9 days ago, then this one at index
  // 2, then the planned one. Untouched fields are stored as null, not as empty text or 0.
  expect((await journal.hairRemoval.getSessions())[2]).toMatchObject({
    epochDay: today - 2,
    method: 'laser',
    painRating: null,
    minutes: null,
  });

  await press('[data-hair-removal-areas] [data-disclosure-toggle]');
  await expect.poll(() => textsOf('[data-recency="chin"]')).toEqual(['Chin 9 days ago']);
  // The session planned for the back doesn't count as one that took place.
  expect(textsOf('[data-recency="back"]')).toEqual(['Back No sessions logged']);
  await press('[data-recency="back"]');
  await expect.element(page.getByLabelText('Area', { exact: true })).toHaveValue('back');
});

test('a link opens its session once, and one that is gone is missed', async () => {
  const id = await log(400, { note: 'First of all' });
  await showAt(`?session=${id}`);
  await expect.element(field('Note')).toHaveValue('First of all');
  await press('[data-delete-hair-removal-session]');
  await press('[data-confirm-delete-hair-removal-session]');
  await sheetIsGone();
  await expect.element(page.getByText('Nothing logged yet')).toBeVisible();
  // The address still names the deleted session, but the link has done its work, so its absence
  // must not be reported.
  expect(find('[data-notice="source-unavailable"]')).toBeNull();
  route.url = new URL('https://app.example/body/hair-removal?session=gone');
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
});
