import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { epochDayOfYmd, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import MarginNotes from '../marginNotes/MarginNotes.svelte';
import { openJournal } from '../../../../test/openJournal.ts';
import EntryList from './EntryList.test.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const APRIL_3 = epochDayOfYmd(2024, 4, 3)!;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const button = (name: string | RegExp) => page.getByRole('button', { name });
const field = () => page.getByRole('textbox');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();

let entryIds: number[];
const notesOfFirst = async () =>
  (await journal.marginNotes.forEntries(entryIds)).get(entryIds[0]) ?? [];

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  entryIds = [];
  await openJournal({
    async hold({ entries, marginNotes }) {
      for (const epochDay of [APRIL_3, APRIL_3 - 2, APRIL_3 - 4]) {
        entryIds.push(await entries.upsertEntry({ epochDay, mood: 4 }));
      }
      await marginNotes.add({ entryId: entryIds[0], epochDay: APRIL_3 + 9, text: 'One\nTwo' });
    },
  });
});

test('days stand under their months, and without notes nothing is offered beside them', async () => {
  await render(EntryList, { notes: false });
  await expect.poll(() => document.querySelectorAll('[data-entry-card]').length).toBe(3);
  const headings = [...document.querySelectorAll('h3')].map(({ textContent }) =>
    textContent.trim().replace(/\s+/g, ' '),
  );
  expect(headings).toEqual([
    'April 2024',
    expect.stringContaining('Wednesday'),
    expect.stringContaining('Monday'),
    'March 2024',
    expect.stringContaining('Saturday'),
  ]);
  expect(page.getByRole('button').elements()).toEqual([]);
});

test('a note beside an entry is changed, deleted and brought back in the list', async () => {
  await render(EntryList);
  await button(/One/).click();
  await expect.element(field()).toHaveValue('One\nTwo');
  await userEvent.keyboard('{Escape}');
  await sheetIsGone();

  await button(/One/).click();
  await field().fill('  ');
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  await button('Keep editing').click();
  await field().fill(' Three ');
  await button('Save').click();
  await expect.element(button(/Three/)).toBeVisible();
  await sheetIsGone();
  expect(await notesOfFirst()).toMatchObject([{ epochDay: APRIL_3 + 9, text: 'Three' }]);

  await button('Delete this margin note').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect.element(button(/Three/)).not.toBeInTheDocument();
  await sheetIsGone();
  expect(await notesOfFirst()).toEqual([]);
  await button('Undo').click();
  await expect.element(button(/Three/)).toBeVisible();
});

test('a new note is dated today, and a refused one stays in its sheet', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const [entryId] = entryIds;
  await render(MarginNotes, { entryId, notes: [] });
  await button('Add a margin note').click();
  await field().fill('Now');
  await journal.entries.deleteEntry(entryId);
  await button('Save').click();
  await expect.poll(() => console.error).toHaveBeenCalled();
  await expect.element(field()).toHaveValue('Now');

  await journal.entries.restoreEntry(entryId);
  await button('Save').click();
  await sheetIsGone();
  expect((await notesOfFirst()).at(-1)).toMatchObject({ epochDay: todayEpochDay(), text: 'Now' });
});

test('after a lock a half-written note comes back beside its own entry', async () => {
  const [first, second] = entryIds;
  const open = () =>
    Promise.all([first, second].map((entryId) => render(MarginNotes, { entryId, notes: [] })));
  const screens = await open();
  await button('Add a margin note').nth(1).click();
  await field().fill('Half a');
  await Promise.all(screens.map((screen) => screen.unmount()));

  await open();
  await expect.element(field()).toHaveValue('Half a');
  await button('Save').click();
  await sheetIsGone();
  const notes = await journal.marginNotes.forEntries([second]);
  expect(notes.get(second)).toMatchObject([{ text: 'Half a' }]);
});
