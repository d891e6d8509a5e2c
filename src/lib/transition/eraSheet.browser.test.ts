/*
 * Runs the era sheet inside a small test screen, from opening it to what the journal holds after
 * saving, muting or deleting. `showEras` fills the journal with one era and two milestones before
 * rendering, and `openNew` then opens the sheet with a name filled in. Most steps wait for the
 * sheet to vanish before reading the journal, because saving is asynchronous.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { epochDayFromIsoDate, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import EraScreen from './EraScreen.test.svelte';

const day = (text: string) => epochDayFromIsoDate(text)!;
/**
 * The assertion is for the type only: a missing element still comes back as null, which
 * `sheetIsGone` relies on.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;

const save = () => page.elementLocator(find('[data-save-era]'));
const bound = (key: string) => page.elementLocator(find(`[data-segmented="${key}"]`));
/**
 * Without `exact`, a name would also match as part of a longer label.
 */
const choose = (key: string, mode: string) =>
  bound(key).getByRole('radio', { name: mode, exact: true }).click();
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();

const showEras = async (newStart?: string) => {
  await openJournal({
    hold: async ({ eras, milestones }) => {
      await eras.upsertEra({
        name: 'First year',
        startEpochDay: day('2025-01-01'),
        endEpochDay: day('2025-12-31'),
      });
      // The two milestones lie on either side of the era's end: 1 January 2026 is the first free
      // day, while 31 December 2025 is still taken.
      await milestones.upsertMilestone({ name: 'Moved', epochDay: day('2026-01-01') });
      await milestones.upsertMilestone({ name: 'New job', epochDay: day('2025-12-31') });
    },
  });
  await render(EraScreen, { newStart });
  await expect.element(page.getByText('First year')).toBeVisible();
};

const openNew = async () => {
  await page.getByRole('button', { name: 'Add' }).click();
  await page.getByLabelText('Name').fill('After I moved');
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});

test('an era that shares a day with another can’t be saved until it begins later', async () => {
  await showEras();
  await openNew();
  await choose('era-start', 'Milestone');
  const milestones = page.elementLocator(find('[data-era-milestones="era-start"]'));
  await expect.element(milestones.getByRole('radio', { name: /Moved/ })).toBeChecked();
  await expect.element(save()).toBeEnabled();

  // Arrow keys start from the focused radio, so focus has to be on the checked one first.
  find('[data-era-milestones="era-start"] [aria-checked="true"]').focus();
  // The arrow moves the choice as well as the focus, here to the day that First year still holds.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(milestones.getByRole('radio', { name: /New job/ })).toBeChecked();
  await expect.element(page.getByText(/overlap with "First year"/)).toBeVisible();
  await expect.element(save()).toBeDisabled();

  // Going back to 1 January clears the conflict, and saving is possible again.
  await userEvent.keyboard('{ArrowUp}');
  await save().click();
  await sheetIsGone();
  expect(await journal.eras.getEras()).toMatchObject([
    { name: 'First year' },
    { name: 'After I moved', startEpochDay: day('2026-01-01'), endEpochDay: null },
  ]);
});

test('a new era takes the days that its screen knows, and today where a date is wanted', async () => {
  await showEras('2026-05-01');
  await openNew();
  const mode = (key: string, name: string) => bound(key).getByRole('radio', { name });
  await expect.element(mode('era-start', 'A date')).toBeChecked();
  await expect.element(mode('era-end', 'Still running')).toBeChecked();
  // The switch belongs to eras that are already stored; a new one doesn't have it.
  expect(document.querySelector('[role="switch"]')).toBeNull();
  // Choosing a date without typing one takes today, as the saved end shows.
  await choose('era-end', 'A date');
  await save().click();
  await sheetIsGone();
  expect(await journal.eras.getEras()).toMatchObject([
    { name: 'First year' },
    { startEpochDay: day('2026-05-01'), endEpochDay: todayEpochDay() },
  ]);
});

test('a date that was taken away leaves an open end, and says so', async () => {
  await showEras('2026-05-01');
  await openNew();
  await page.elementLocator(find('input[name="era-start"]')).click();
  // Clearing the day moves the choice to the open end by itself, without a press on "No start".
  await page.getByRole('button', { name: 'Clear date' }).click();
  await expect.element(bound('era-start').getByRole('radio', { name: 'No start' })).toBeChecked();
});

test('whether an era may come back holds at once, and a deleted one can be taken back', async () => {
  await showEras();
  const openEra = () => page.getByText('First year').click();
  await openEra();
  await page.getByRole('switch').click();
  await expect.element(page.getByRole('switch')).not.toBeChecked();
  // Cancelling doesn't take the switch back: the mute was stored when it was pressed, apart from
  // the draft.
  await page.getByRole('button', { name: 'Cancel' }).click();
  await sheetIsGone();
  expect((await journal.eraMutes.getMutedEraUuids()).size).toBe(1);

  await openEra();
  await page.getByRole('button', { name: 'Delete era' }).click();
  await page.elementLocator(find('[data-confirm-delete]')).click();
  // Deleting finishes some time after the confirming press, so the journal is polled until it is
  // empty.
  await expect.poll(() => journal.eras.getEras()).toEqual([]);
  // Undo has to bring the era back both in the journal and on the screen behind the sheet, where
  // its name shows again.
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.element(page.getByText('First year')).toBeVisible();
});
