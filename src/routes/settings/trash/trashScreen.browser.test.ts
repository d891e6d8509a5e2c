/*
 * Shows the trash screen in a browser, over a journal filled and partly trashed beforehand, and
 * checks the count of days left by itself. `trash` prepares the entries and hands back the
 * database, so that a test can make a single transaction fail and then repeat the same click. The
 * screen follows the journal with a delay, so most expectations poll.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import TrashScreen from './+page.svelte';
import { trashDaysLeft } from './trashDaysLeft.ts';

// Both modules are replaced by the same file, so the screen's route and its navigation share one
// state.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const MARCH_5 = epochDayOfYmd(2024, 3, 5)!;
const HOUR = 3_600_000;

/**
 * The first three filled lines of a row: date, note and days left. What follows them, such as
 * button labels, is cut off.
 */
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-list-row="trashed"]')].map(({ innerText }) =>
    innerText.split('\n').filter(Boolean).slice(0, 3).join(', '),
  );
const restoreButtons = () => page.getByRole('button', { name: 'Restore' });
const messages = () => toasts().map(({ message }) => message);

/** The last one was trashed last, and comes first. */
const trash = async (...entryNotes: string[]) => {
  // In the order of the notes, so `ids[0]` is the row that the screen lists last.
  const ids: number[] = [];
  const opened = await openJournal({
    async hold({ entries }) {
      // Awaited one by one: the order of trashing is the order of the notes.
      for (const [index, note] of entryNotes.entries()) {
        const id = await entries.upsertEntry({ epochDay: MARCH_5 + index, mood: 3, note });
        await entries.deleteEntry(id);
        ids.push(id);
      }
    },
  });
  return { ...opened, ids };
};

beforeEach(() => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  // Failures are provoked below, and would otherwise fill the output.
  vi.spyOn(console, 'error').mockReturnValue();
});

// Only full days count: 29 days and 23 hours are 29 days, which leaves 1. After 40 days the sum
// would be -10, and is held at 0.
test.each([
  [0, 30],
  [29 * 24 + 23, 1],
  [30 * 24 + 1, 0],
  [40 * 24, 0],
])('after %i hours in the trash %i days are left', (hours, days) => {
  expect(trashDaysLeft(0, hours * HOUR)).toBe(days);
});

test('an entry comes back whole, and the keyboard goes on with the next', async () => {
  const { ids, db } = await trash('Kraków', '');
  await render(TrashScreen);
  await expect
    .poll(rows)
    .toEqual(['6 March 2024, Entry, 30 days left', '5 March 2024, Kraków, 30 days left']);

  // Fails once, so the next click on the same button goes through.
  vi.spyOn(db, 'transaction').mockRejectedValueOnce(new Error('disk I/O error'));
  await restoreButtons().first().click();
  await expect.poll(messages).toEqual(['Couldn’t restore this entry.']);
  expect(rows()).toHaveLength(2);

  await restoreButtons().first().click();
  await expect.poll(rows).toHaveLength(1);
  // The button that was pressed is gone with its row. Focus goes to the next row's button, and to
  // the heading once no row is left.
  await expect.element(restoreButtons()).toHaveFocus();
  await restoreButtons().click();
  await expect.element(page.getByRole('heading', { name: 'Trash is empty' })).toBeVisible();
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveFocus();
  // Found by its note again, under the id it had before it was trashed.
  expect(await journal.entries.searchEntries('krak', [])).toMatchObject([{ id: ids[0] }]);
});

test('an entry goes for good only after a question, which stays when that fails', async () => {
  const { db } = await trash('One', 'Two');
  await render(TrashScreen);
  const ask = () => page.getByRole('button', { name: /^Delete the entry from 6/ }).click();
  const confirm = () => page.getByRole('button', { name: 'Delete forever' }).click();
  await ask();
  await page.getByRole('button', { name: 'Keep in Trash' }).click();
  await expect.poll(() => page.getByRole('dialog').elements()).toEqual([]);

  await ask();
  vi.spyOn(db, 'transaction').mockRejectedValueOnce(new Error('disk I/O error'));
  await confirm();
  await expect.element(page.getByText(/Could not delete it/)).toBeVisible();
  // The question is still open after the failure, so nothing asks again here.
  await confirm();
  const told = page.getByText('The entry from 6 March 2024 is deleted for good.');
  await expect.element(told).toHaveFocus();
  expect(rows()).toEqual(['5 March 2024, One, 30 days left']);
  // Asks the journal too, as a row could vanish from the screen alone.
  expect(await journal.entries.trashedEntries()).toHaveLength(1);
});
