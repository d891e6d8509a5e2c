/*
 * Takes the modes sheet through a person's steps against an opened journal, once with writes that
 * succeed and once with writes that are refused. Each step acts on the rendered sheet, then
 * compares what referenceData holds, so both the form and the shared list are covered. Writes and
 * closing forms take a while, hence the polling between steps.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ModesSheet from './ModesSheet.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = (selector: string) => find(selector)!.click();
const modes = () =>
  referenceData.presentations.map(({ name, roleIndex, hidden }) => [name, roleIndex, hidden]);

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  refreshBrandMotif(document);
  // The sheet's closing is checked later by this value turning null, so it has to be set
  // beforehand.
  chromeState.raisedManager = 'modes';
});

test('a mode is added, changed and hidden, each at once in every list', async () => {
  await openJournal();
  await render(ModesSheet);
  press('[data-notice="presentations-empty"] button');
  await page.getByLabelText('Name').fill('  Femme ');
  await page.getByRole('button', { name: 'Save mode' }).click();
  // The spaces around the name are gone, and the first mode takes colour index 0.
  await expect.poll(modes).toEqual([['Femme', 0, false]]);

  // The form must be gone first: press clicks at once, without waiting for its target.
  await expect.poll(() => find('[data-presentation-name]')).toBeNull();
  press('[data-row-main]');
  await page.getByLabelText('Name').fill('   ');
  await expect.element(page.getByRole('button', { name: 'Save mode' })).toBeDisabled();
  await page.getByLabelText('Name').fill('At work');
  // Labels count from one and stored indexes from zero, so 'Colour 2' is saved as 1.
  await page.getByRole('radio', { name: 'Colour 2' }).click();
  await page.getByRole('button', { name: 'Save mode' }).click();
  await expect.poll(modes).toEqual([['At work', 1, false]]);

  await page.getByRole('button', { name: 'Hide At work' }).click();
  await expect.element(page.getByRole('button', { name: 'Show At work' })).toBeVisible();
  expect(modes()).toEqual([['At work', 1, true]]);

  await expect.poll(() => find('[data-presentation-name]')).toBeNull();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => chromeState.raisedManager).toBeNull();
  await expect.poll(() => find('[data-sheet]')).toBeNull();
});

test('what could not be saved stays in the form, and is said', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const refuse = async () => {
    throw new Error('refused');
  };
  // Femme is written with the real method and the refusals come after, so there is a mode to hide.
  await openJournal({
    hold: ({ presentations }) => presentations.addPresentation('Femme', 0),
    watch: ({ presentations }) =>
      Object.assign(presentations, { addPresentation: refuse, setPresentationHidden: refuse }),
  });
  await render(ModesSheet);
  await page.getByRole('button', { name: 'Hide Femme' }).click();
  await expect
    .poll(() => toasts().map(({ message }) => message))
    .toContain('Could not save that. Try again.');

  press('[data-add]');
  await page.getByLabelText('Name').fill('Androgynous');
  await page.getByRole('button', { name: 'Save mode' }).click();
  await expect.poll(() => find('[data-save-failed]')).toBeTruthy();
  await expect.element(page.getByLabelText('Name')).toHaveValue('Androgynous');
  // Neither refused write left a trace: Femme is still shown, and Androgynous exists only in the
  // form.
  expect(modes()).toEqual([['Femme', 0, false]]);
});
