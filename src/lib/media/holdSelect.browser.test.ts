import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import PhotoChoice from './PhotoChoice.test.svelte';

const onopen = vi.fn();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const photo = (number: number) => page.getByRole('button', { name: `Photo ${number}` });
const count = () => find('[data-hold-select-count]')?.textContent.trim();
const messages = () => toasts().map(({ message }) => message);

let db: Awaited<ReturnType<typeof openJournal>>['db'];
let procedure: string;
const storedPhotos = () => journal.procedures.getPhotos(procedure);

beforeEach(async () => {
  vi.useRealTimers();
  runSessionResetHooks();
  onopen.mockReset();
  document.documentElement.dataset.a11yMotion = 'reduce';
  ({ db } = await openJournal());
  procedure = await journal.procedures.upsertProcedure({ name: 'Surgery' });
  for (const day of [1, 2, 3]) {
    const bytes = new Uint8Array(4);
    await journal.procedures.addPhoto(procedure, day, { full: bytes, thumb: bytes });
  }
});

const showPhotos = async (props: { locked?: string } = {}) => {
  await render(PhotoChoice, { procedure, onopen, ...props });
  await expect.element(photo(3)).toBeVisible();
};

/** A finger on a photo, as the browser reports it. */
const touch = (number: number) => {
  const cell = photo(number).element();
  const send = (type: string, x = 0, options: PointerEventInit = {}) =>
    cell.dispatchEvent(
      new PointerEvent(type, {
        ...{ bubbles: true, cancelable: true, isPrimary: true, detail: 1, clientX: x },
        ...options,
      }),
    );
  return {
    send,
    lift: () => {
      send('pointerup');
      send('click');
    },
  };
};

test.each([
  { what: 'a short press', ms: 499, opens: 1, chosen: undefined },
  { what: 'a hold', ms: 500, opens: 0, chosen: 'Selected photos: 1' },
  { what: 'a hold that trembles', ms: 500, move: 10, opens: 0, chosen: 'Selected photos: 1' },
  { what: 'a drag', ms: 500, move: 10.5, opens: 1, chosen: undefined },
  { what: 'a second finger', ms: 500, down: { isPrimary: false }, opens: 1, chosen: undefined },
  { what: 'the second button', ms: 500, down: { button: 2 }, opens: 1, chosen: undefined },
])('$what of $ms ms opens $opens photos', async ({ ms, move = 0, down, opens, chosen }) => {
  await showPhotos();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { send, lift } = touch(1);
  send('pointerdown', 0, down);
  send('pointermove', move);
  vi.advanceTimersByTime(ms);
  lift();
  vi.useRealTimers();
  expect(onopen).toHaveBeenCalledTimes(opens);
  await expect.poll(count).toBe(chosen);
});

test('after a hold, taps choose more; without the last one it is over', async () => {
  const [first] = await storedPhotos();
  await showPhotos({ locked: first.id });
  await photo(2).click({ button: 'right' });
  await expect.poll(count).toBe('Selected photos: 1');
  await photo(2).click({ button: 'right' });
  await photo(1).click();
  await photo(3).click();
  await expect.poll(count).toBe('Selected photos: 2');
  await photo(2).click();
  await photo(3).click();
  await expect.poll(count).toBeUndefined();
  expect(onopen).not.toHaveBeenCalled();
  await photo(1).click({ button: 'right' });
  expect(count()).toBeUndefined();
  await photo(1).click();
  expect(onopen).toHaveBeenCalledTimes(1);
});

test('with the keyboard: the first photo has the focus, Tab reaches the bar, Escape ends it', async () => {
  await showPhotos();
  await page.getByRole('button', { name: 'Select photos' }).click();
  await expect.element(photo(1)).toHaveFocus();
  expect(count()).toBe('Selected photos: 0');
  await expect.element(page.getByRole('button', { name: 'Delete' })).toBeDisabled();
  await userEvent.keyboard('{Enter}{Tab} ');
  await expect.poll(count).toBe('Selected photos: 2');
  await userEvent.keyboard('{Tab}{Tab}');
  expect(document.activeElement).toBe(find('[data-hold-select-cancel]'));
  await userEvent.keyboard('{Enter}');
  await expect.poll(count).toBeUndefined();
  await expect.element(photo(3)).toHaveFocus();

  // The menu key, and then a photo is opened: the click belongs to no hold.
  touch(3).send('contextmenu', 0, { detail: 0 });
  await expect.poll(count).toBe('Selected photos: 1');
  await userEvent.keyboard('{Escape}');
  await expect.poll(count).toBeUndefined();
  await userEvent.keyboard('{Enter}');
  expect(onopen).toHaveBeenCalledTimes(1);
});

const choose = async (...numbers: number[]) => {
  await page.getByRole('button', { name: 'Select photos' }).click();
  for (const number of numbers) await photo(number).click();
  await page.getByRole('button', { name: 'Delete' }).click();
};
const confirm = () => find('[data-hold-select-confirm]')!.click();

test('all chosen photos go at once, and come back at once', async () => {
  await showPhotos();
  const before = await storedPhotos();
  await choose(3, 1);
  await expect.element(page.getByText('Delete 2 photos?')).toBeVisible();
  confirm();
  await expect.element(photo(2)).not.toBeInTheDocument();
  expect(await storedPhotos()).toEqual([before[1]]);
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  await expect.poll(() => [count(), messages()]).toEqual([undefined, ['Deleted.']]);
  await expect.poll(() => find('h1')).toBe(document.activeElement);

  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.element(photo(3)).toBeVisible();
  expect(await storedPhotos()).toEqual(before);
});

test('when one of them cannot be deleted, none is, and all stay chosen', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await db.exec(`CREATE TRIGGER stuck BEFORE DELETE ON procedure_photo WHEN OLD.epoch_day = 3
    BEGIN SELECT RAISE(ABORT, 'stuck'); END`);
  await showPhotos();
  await choose(1, 3);
  confirm();
  await expect.poll(() => find('[data-delete-failed]')).not.toBeNull();
  expect(await storedPhotos()).toHaveLength(3);
  await page.getByRole('button', { name: 'Keep it' }).click();
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  expect([count(), messages()]).toEqual(['Selected photos: 2', []]);
  expect(document.activeElement).toBe(find('[data-hold-select-delete]'));
});
