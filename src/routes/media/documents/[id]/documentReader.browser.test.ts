/*
 * Renders the document screen in a real browser on top of a journal that is opened afresh for each
 * test. SvelteKit's state and navigation modules are swapped for one shared test route, so a page
 * turn in the screen only leaves an address in `visited`. The test then has to make the move
 * itself with `goTo`, which sets the URL that the screen reads. `showDocument` stores a document,
 * points the route at it and renders, in that order. Expectations mostly poll, since storing,
 * drawing and closing all finish later.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { mayGoTo, page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import { watchWorkers } from '../../../../../test/picking.ts';
import { drawPicture, writePdf } from '../../../../../test/pictures.ts';
import DocumentScreen from './+page.svelte';
import type { DocumentFiles } from '#lib/data/transition/documents.ts';

// Vitest lifts these calls above the imports, so the screen already gets the test route. Both
// modules resolve to the same one, which lets a test read what the screen did.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector);
/**
 * Waits until the element exists and is enabled. A missing one gives undefined, which isn't true,
 * so the poll goes on. The click is then sent straight to the element.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const canvas = () => find<HTMLCanvasElement>('canvas');
const pageCount = () => find('[data-page-count]')?.innerText;
const messages = () => toasts().map(({ message }) => message);
/**
 * Reads the id at the moment of the call, so `route.params.id` has to be set first.
 */
const address = (query = '') => `/media/documents/${route.params.id}${query}`;

let files: Awaited<ReturnType<typeof openJournal>>['files'];

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  // The array belongs to the imported module and is shared by the tests, so it is emptied in
  // place.
  visited.length = 0;
  ({ files } = await openJournal());
  setActivePhotoStore(files);
});
afterEach(() => {
  setActivePhotoStore(undefined);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Sets the address without adding to `visited`, which keeps the test's own moves apart from those
 * of the screen.
 */
const goTo = (path: string) => (route.url = new URL(path, 'https://app.example'));
/**
 * The id exists only once the document is stored, and the address is built from it. Both must
 * stand before the screen renders.
 */
const showDocument = async (content: DocumentFiles, { title = 'Opinion', query = '' } = {}) => {
  const id = await journal.documents.addDocument({ title, epochDay: 20_000 }, content);
  route.params.id = id;
  goTo(address(query));
  const screen = await render(DocumentScreen);
  return { id, screen };
};

test('a PDF is read page by page and enlarged, all in one step of the history', async () => {
  const workers = watchWorkers();
  // Page 99 of a PDF with three pages is cut down to 3, as the count below shows.
  const { screen } = await showDocument({ pdfBytes: writePdf(3) }, { query: '?page=99' });
  // The renderer is large, and a busy machine loads it slowly.
  await expect.poll(pageCount, { timeout: 45_000 }).toBe('Page 3 of 3');
  await expect.poll(() => canvas()?.hidden).toBe(false);
  // Page 3 is the last, so this must lead nowhere. With `force` the click doesn't wait for the
  // button to become enabled, and the single address in `visited` shows that nothing came of it.
  await page.getByRole('button', { name: 'Next page' }).click({ force: true });
  await page.getByRole('button', { name: 'Previous page' }).click();
  expect(visited).toEqual([address('?page=2')]);
  goTo(visited[0]);
  await expect.poll(pageCount).toBe('Page 2 of 3');
  // `longSideFor` rounds up to steps of 64 and stops at 2048, itself 32 steps, so the longer side
  // divides evenly whatever the window's size.
  expect(Math.max(canvas()!.width, canvas()!.height) % 64).toBe(0);

  await press('[data-zoom-page]');
  expect(visited.at(-1)).toBe(address('?page=2&zoom=2'));
  goTo(visited.at(-1)!);
  // Enlarged pages are drawn with a longer side of 2048. This page is taller than wide, so that
  // side is the height.
  await expect.poll(() => canvas()!.height).toBe(2048);
  const sheet = page.getByRole('region', { name: 'The page of Opinion' });
  await expect.element(sheet).toHaveAttribute('tabindex', '0');

  // An open PDF keeps one worker. Unmounting runs the clean-up that closes the document, and the
  // worker ends a little later, hence the poll.
  expect(workers.running).toBe(1);
  await screen.unmount();
  await expect.poll(() => workers.running).toBe(0);
});

test('a damaged PDF says so and can still be handed on, under a plain name', async () => {
  const share = vi.fn<(data: ShareData) => Promise<void>>().mockResolvedValue();
  // These become properties of `navigator` itself, which restoring the mocks doesn't undo. The
  // last line of the test sets them back to undefined.
  Object.assign(navigator, { canShare: () => true, share });
  const damaged = new TextEncoder().encode('%PDF-1.4 and then nothing');
  await showDocument({ pdfBytes: damaged }, { title: 'Opinia psychiatryczna: Łódź' });
  await expect.element(page.getByText("Couldn't display this PDF.")).toBeVisible();
  await press('[data-share-document]');
  await expect.poll(messages).toEqual(['Shared.']);
  const file = share.mock.lastCall![0].files![0];
  // The title turns into lower case, Polish letters lose their marks, and the colon and spaces
  // become single hyphens. The equal size shows that the damaged bytes are handed on at full
  // length.
  expect([file.name, file.size]).toEqual(['opinia-psychiatryczna-lodz.pdf', damaged.length]);
  Object.assign(navigator, { canShare: undefined, share: undefined });
});

test('a PDF with a password, as a clinic sends results, says where it can be read', async () => {
  const key = 'x'.repeat(32);
  // In this revision of the PDF standard's password handler, /O and /U hold 32 bytes each. A row
  // of x doesn't match what an empty password would give, so the reader has to ask for one.
  const lock = `/Encrypt<</Filter/Standard/V 1/R 2/P -4/O(${key})/U(${key})>>/ID[(x)(x)]`;
  const plain = new TextDecoder().decode(writePdf());
  // `$&` puts the matched text back, so the entry is added behind /Root and replaces nothing.
  const pdfBytes = new TextEncoder().encode(plain.replace('/Root 1 0 R', `$&${lock}`));
  await showDocument({ pdfBytes });
  await expect.element(page.getByText(/has a password .* open it in another app/)).toBeVisible();
  // The bytes are kept before the PDF is opened, so they can be shared although opening failed.
  expect(find('[data-share-document]')).toHaveProperty('disabled', false);
});

test('a picture shows whole, without pages and without a plain copy', async () => {
  const picture = await drawPicture(60, 40);
  await showDocument({ full: picture, thumb: picture });
  await expect.element(page.getByRole('img', { name: 'The page of Opinion' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Enlarge page' })).toBeVisible();
  expect([canvas(), pageCount(), find('[data-share-document]')]).toEqual([null, undefined, null]);
});

test('a picture as long as a chat fills the width, and is scrolled', async () => {
  const full = await drawPicture(100, 2000);
  await showDocument({ full, thumb: full });
  const sheet = page.getByRole('region', { name: 'The page of Opinion' });
  await expect.element(sheet).toHaveAttribute('tabindex', '0');
  const { scrollHeight, clientHeight, clientWidth } = sheet.element();
  // The picture takes the full width of the sheet. At 100 by 2000 it is then twenty times as high
  // as wide, which makes the sheet scroll.
  expect(find('img')!.clientWidth).toBe(clientWidth);
  expect(scrollHeight).toBeGreaterThan(clientHeight);
});

test('title and day are saved apart from the link, which leads to its record and back', async () => {
  const surgery = await journal.procedures.upsertProcedure({ name: 'Top surgery' });
  const picture = await drawPicture(60, 40);
  const { id } = await showDocument({ full: picture, thumb: picture });
  await page.getByLabelText('What it is').fill('Referral');
  // To another page of the same document nothing is lost, elsewhere it would be.
  expect([mayGoTo(address('?zoom=2')), mayGoTo('/more')]).toEqual([true, false]);
  await press('[data-keep-editing]');

  await press('[data-list-row="document-link"]');
  await page.getByRole('radio', { name: /Top surgery/ }).click();
  const link = page.getByRole('link', { name: 'Top surgery Surgery journey' });
  // The address goes into a query as a value, so its slashes are encoded.
  const back = encodeURIComponent(address());
  await expect.element(link).toHaveAttribute('href', `/health/surgery/${surgery}?returnTo=${back}`);
  // Choosing a link is stored apart from the form and must not reset the title that is still being
  // edited.
  await expect.element(page.getByLabelText('What it is')).toHaveValue('Referral');
  await press('[data-save-document]');
  await expect.poll(messages).toEqual(['Saved.']);
  expect(await journal.documents.getDocument(id)).toMatchObject({
    title: 'Referral',
    epochDay: 20_000,
    targetId: surgery,
  });

  await page.getByRole('button', { name: 'Change' }).click();
  await press('[data-list-row="remove-link"]');
  await expect.element(page.getByText('Not linked to anything')).toBeVisible();
});

test('a deleted document can be taken back with its files', async () => {
  const { id } = await showDocument({ pdfBytes: writePdf(), thumb: await drawPicture(6, 8) });
  await press('[data-delete-document]');
  await press('[data-confirm-delete-document]');
  await expect.poll(() => visited).toEqual(['/media/documents']);
  // The record is gone, but the PDF and its small picture both remain in the store. Taking the
  // deletion back depends on that.
  expect([messages(), files.names().length]).toEqual([['Deleted.'], 2]);
  expect(await journal.documents.getDocument(id)).toBeNull();
  toasts()[0].onAction!();
  await expect.poll(() => journal.documents.getDocument(id)).not.toBeNull();
  expect(files.names()).toHaveLength(2);
});

test('a document that can’t be read can be tried again, one that has gone is said to be', async () => {
  let unreadable = true;
  await openJournal({
    watch: ({ documents }) => {
      // Taken before the spy replaces it, so that the spy can pass on to the real read without
      // calling itself.
      const read = documents.getDocument;
      vi.spyOn(documents, 'getDocument').mockImplementation(async (id) => {
        if (unreadable) throw new Error('unreadable');
        return read(id);
      });
    },
  });
  route.params.id = 'unknown';
  goTo(address());
  await render(DocumentScreen);
  const retry = page.getByRole('button', { name: 'Try again' });
  await expect.element(retry).toBeVisible();
  // The read now works but finds no document under this id. That has to end in "gone" and not in
  // another offer to try again.
  unreadable = false;
  await retry.click();
  await expect.element(page.getByText('This document is gone')).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Back to documents' })).toBeVisible();
});
