/*
 * Renders the list of documents in a real browser and takes it through adding, grouping, refusing
 * and locking. Each test starts from a fresh journal, whose file store is also made the active
 * photo store. Files are handed in through the held file chooser or, for the phone, through the
 * remembered picker behaviour. A lock is played by setting the lock flag or by unmounting the
 * screen, and a second render then stands for the next visit.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setLockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { clearPendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { drawPicture, writePdf } from '../../../../test/pictures.ts';
import { PICKER_BEHAVIOUR } from '../../../phone-shell/photoPickers.ts';
import DocumentsScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
/**
 * `innerText` has line breaks between blocks. Folding white space into single spaces lets a whole
 * row be compared as one string.
 */
const textsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replace(/\s+/g, ' ').trim(),
  );
const rows = () => textsOf('[data-list-row="document"]');
const headings = () => textsOf('[data-section-heading]');
const messages = () => toasts().map(({ message }) => message);
/**
 * Null while no sheet is open, which the tests use to show that nothing was accepted.
 */
const save = () => find('[data-save-document]');
const title = () => page.getByLabelText('What it is');

let files: Awaited<ReturnType<typeof openJournal>>['files'];

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  route.url = new URL('https://app.example/media/documents');
  ({ files } = await openJournal());
  setActivePhotoStore(files);
});
// The lock flag, the active store and the held picks live in modules and outlast a test. Left
// standing, they would make the next one start locked or with a foreign file.
afterEach(() => {
  setLockedSinceLeave(false);
  setActivePhotoStore(undefined);
  clearPendingPhotos();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a PDF and a picture are named and listed with their first page', async () => {
  await render(DocumentsScreen);
  await press('[data-notice="documents-empty"] button');
  await chooseFiles(writePdf());
  // Spaces alone don't count as a title. Saving stays off and the reason is shown.
  await title().fill('  ');
  expect(save()!.matches(':disabled')).toBe(true);
  await expect.element(page.getByText('Add a title to save this document.')).toBeVisible();
  // The row below shows that the outer spaces are removed on saving.
  await title().fill(' Opinion ');
  await press('[data-save-document]');
  await expect.poll(rows).toEqual([`Opinion ${formatDayFull(today)} · PDF`]);
  await expect.poll(() => find('[data-list-row="document"] img')).not.toBeNull();

  await press('[data-add-document]');
  await chooseFiles(await drawPicture(40, 30, { type: 'image/png' }));
  await title().fill('Old diagnosis');
  await press('[data-save-document]');
  await expect.poll(rows).toHaveLength(2);
  expect(rows()[0]).toBe(`Old diagnosis ${formatDayFull(today)} · Photo`);
  // The first 36 characters of a name are the length of a UUID and change with each run, so they
  // are cut off. Two documents leave four files: each has its content and a small picture, and the
  // PNG is kept as .jpg.
  expect(
    files
      .names()
      .map((name) => name.slice(36))
      .sort(),
  ).toEqual(['-thumb.jpg', '-thumb.jpg', '.jpg', '.pdf']);
  // With nothing linked, the single group needs no heading.
  expect([headings(), messages().at(-1)]).toEqual([[], 'Saved.']);
});

test('documents stand under what they belong to, also where that can’t be found', async () => {
  // One byte is no real picture, but `addDocument` gets files that are already prepared, so it is
  // enough for grouping.
  const content = { full: new Uint8Array(1), thumb: new Uint8Array(1) };
  const add = (name: string) =>
    journal.documents.addDocument({ title: name, epochDay: today }, content);
  await add('Loose');
  const milestone = await journal.milestones.upsertMilestone({ name: 'New name', epochDay: 1 });
  await journal.documents.setDocumentTarget(await add('Deed'), {
    kind: 'milestone',
    id: milestone,
  });
  // No episode has this id. The document still stands under Regimen, since the group comes from
  // the kind of the link and not from the record behind it.
  await journal.documents.setDocumentTarget(await add('Recipe'), { kind: 'episode', id: 'hidden' });
  await render(DocumentsScreen);
  // The order is that of the groups, not of adding: Loose was added first and comes last. Kinds
  // without documents have no heading.
  await expect.poll(headings).toEqual(['Milestones', 'Regimen', 'Not linked to anything']);
  const day = `${formatDayFull(today)} · Photo`;
  expect(rows()).toEqual([
    `Deed ${day} New name`,
    `Recipe ${day} Linked to something that’s gone`,
    `Loose ${day}`,
  ]);

  // While the area is hidden, Deed counts as linked to nothing: the Milestones heading goes and
  // the row loses the name.
  await journal.areaStates.setAreasHidden(['milestones'], true);
  await expect.poll(headings).toEqual(['Regimen', 'Not linked to anything']);
  expect(rows()).toContain(`Deed ${day}`);
});

// The HEIC case has four bytes, then the `ftyp` mark and the brand, which is where such files name
// their type. The last case is a single byte over the limit.
test.each([
  ['a file that is neither PDF nor picture', new Uint8Array(9), 'isn’t a PDF or an image'],
  ['a HEIC photo', new TextEncoder().encode('    ftypheic    '), 'can’t read HEIC'],
  ['a file of more than 25 MB', new Uint8Array(25 * 2 ** 20 + 1), 'no larger than 25 MB'],
])('%s is refused with a reason, and another can be picked', async (_, bytes, reason) => {
  await render(DocumentsScreen);
  await press('[data-add-document]');
  await chooseFiles(bytes);
  await expect.poll(messages).toEqual([expect.stringContaining(reason)]);
  // The button comes back once the refused run has ended.
  await expect.poll(() => find('[data-add-document]')!.matches(':disabled')).toBe(false);
  expect(save()).toBeNull();
});

test('what was picked while the journal locked is there after the unlock', async () => {
  const { memory } = enterPhone();
  await memory.set(PICKER_BEHAVIOUR, { files: [new Blob([writePdf()])] });
  const locked = await render(DocumentsScreen);
  // Set after the screen stands and before the pick, so the picker defers what it gets.
  setLockedSinceLeave(true);
  await press('[data-add-document]');
  await expect.poll(() => find('[data-add-document]')!.matches(':disabled')).toBe(false);
  // Neither a sheet nor a message: the pick is held in silence until the next visit.
  expect([save(), messages()]).toEqual([null, []]);
  await locked.unmount();

  setLockedSinceLeave(false);
  await render(DocumentsScreen);
  // No file is picked in this visit. The sheet opens because the new screen claims the held one.
  await title().fill('Opinion');
  await press('[data-save-document]');
  await expect.poll(rows).toHaveLength(1);
  expect(messages()[0]).toMatch(/came back while the app was locked/);
});

test('a lock takes the file of an open sheet, not its title', async () => {
  // Both renders run on this same history entry, so the second one can find the form that the
  // first one left.
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  const locked = await render(DocumentsScreen);
  await press('[data-add-document]');
  await chooseFiles(writePdf());
  await title().fill('Opinion');
  // The draft is stored a moment after typing. Unmounting sooner would leave nothing to bring
  // back.
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await locked.unmount();

  await render(DocumentsScreen);
  await expect.element(title()).toHaveValue('Opinion');
  // The title alone is restored, and without a file there is nothing to save yet.
  expect(save()!.matches(':disabled')).toBe(true);
  await page.getByRole('button', { name: 'Add a file' }).click();
  await chooseFiles(writePdf());
  await press('[data-save-document]');
  await expect.poll(rows).toHaveLength(1);
});
