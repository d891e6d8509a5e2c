import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import RegionsScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = () => page.getByRole('textbox');
const messages = () => toasts().map(({ message }) => message);
const offered = () => displayVocabulary.visibleBodyRegions.map(({ name }) => name);

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  await openJournal();
  await render(RegionsScreen);
});

test('a region of one’s own gets a name, and another one later', async () => {
  await button('Add body region').click();
  await field().fill('  ');
  await button('Save').click();
  await expect.element(page.getByText('Write a name first.')).toBeVisible();
  await field().fill(' chest ');
  await button('Save').click();
  await expect.element(button('Rename chest')).toBeVisible();
  expect(offered().filter((name) => name === 'chest')).toHaveLength(2);

  await button('Rename chest').click();
  await expect.element(field()).toHaveValue('chest');
  await field().fill('');
  await expect.element(button('Save')).toBeDisabled();
  await field().fill(' scars ');
  await button('Save').click();
  await expect.element(button('Hide scars')).toBeVisible();
  expect(messages()).toEqual(['Saved.', 'Renamed to scars.']);
});

test('a hidden region stays here, is no longer offered, and comes back with its readings', async () => {
  const bodyRegions = { hands_feet: 20 };
  const entry = await journal.entries.upsertEntry({ epochDay: 20_000, mood: 3, bodyRegions });
  await button('Hide hands and feet').click();
  await expect.element(button('Show hands and feet')).toBeVisible();
  expect(offered()).not.toContain('hands and feet');
  expect(find('[data-region-label="hands_feet"]')!.innerText).toMatch(/hidden/);
  await button('Show hands and feet').click();
  await expect.poll(offered).toContain('hands and feet');
  expect(await journal.entries.getEntry(entry)).toMatchObject({ bodyRegions });
});
