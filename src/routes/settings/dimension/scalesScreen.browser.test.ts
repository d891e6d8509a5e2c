import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { mayGoTo, visited } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ScalesScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByLabelText(name, { exact: true });
const inSheet = (name: string) => page.getByRole('dialog').getByLabelText(name, { exact: true });
const preview = () => page.getByRole('slider');
const messages = () => toasts().map(({ message }) => message);
const ownScales = async () =>
  (await journal.dimensions.getDimensions()).filter(({ builtIn }) => !builtIn);

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  prefs.activeScales = ['femininity'];
  visited.length = 0;
});

test('a new scale is shown as it will look, needs a name of its own, and is used from then on', async () => {
  await openJournal();
  await render(ScalesScreen);
  await button('Add scale').click();
  await expect.element(page.getByText('Write a name first.')).toBeVisible();
  await field('Name').fill(' FEMININITY ');
  await expect.element(page.getByText(/a scale called “Femininity”/)).toBeVisible();
  await button('Add scale').click();
  expect(await ownScales()).toEqual([]);

  await field('Name').fill('Calm');
  await expect.element(preview()).toHaveAccessibleName('Calm: left end to right end');
  await expect.element(preview()).toHaveValue('60');
  await page.getByRole('radio', { name: '0–10', exact: true }).click();
  await expect.element(preview()).toHaveValue('6');
  await button('Add scale').click();
  await expect.poll(() => visited).toEqual(['/settings']);
  expect(mayGoTo('/settings')).toBe(true);
  expect(messages()).toEqual(['Scale added.']);
  const [scale] = await ownScales();
  expect(scale).toMatchObject({ name: 'Calm', low: 'low', high: 'high', min: 0, max: 10 });
  expect(prefs.activeScales).toEqual(['femininity', scale.key]);
  await expect.element(page.getByText(/You already have a scale/)).not.toBeInTheDocument();
});

test('an own scale is renamed and hidden; shown again, it isn’t asked about by itself', async () => {
  const add = (name: string) => ({ name, low: 'no', high: 'yes', min: 0, max: 100 });
  let key = '';
  await openJournal({
    async hold({ dimensions }) {
      ({ key } = await dimensions.addCustomDimension(add('Calm')));
      await dimensions.addCustomDimension(add('Ease'));
    },
  });
  prefs.activeScales = ['femininity', key];
  await render(ScalesScreen);
  await button('Rename Calm').click();
  await inSheet('Name').fill('ease');
  await expect.element(page.getByText(/a scale called “Ease”/)).toBeVisible();
  await expect.element(button('Save')).toBeDisabled();
  await inSheet('Name').fill('CALM');
  await inSheet('Left endpoint').fill('');
  await expect.element(button('Save')).toBeDisabled();
  await inSheet('Left endpoint').fill('restless');
  await button('Save').click();
  await expect.element(button('Hide CALM')).toBeVisible();
  expect(messages()).toEqual(['Renamed to CALM.']);
  expect((await ownScales())[0]).toMatchObject({ name: 'CALM', low: 'restless', high: 'yes' });

  await button('Hide CALM').click();
  await expect.element(button('Show CALM')).toBeVisible();
  await expect.poll(() => prefs.activeScales).toEqual(['femininity']);
  await button('Show CALM').click();
  await expect.element(button('Hide CALM')).toBeVisible();
  expect(prefs.activeScales).toEqual(['femininity']);
});

test('a scale that is being made comes back after a lock', async () => {
  await openJournal();
  const { unmount } = await render(ScalesScreen);
  await field('Name').fill('Calm');
  runSessionResetHooks();
  await unmount();
  await render(ScalesScreen);
  await expect.element(field('Name')).toHaveValue('Calm');
});
