import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { activeLocale } from '#lib/messages/locale.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import VisitScreen from './VisitScreen.test.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const shown = (text: string) => (activeLocale() === 'pl' ? text.replace('.', ',') : text);

const amount = () => page.elementLocator(find('#visit-cost'));
const currency = () => page.elementLocator(find('[data-currency-value]'));
const hours = () => page.getByLabelText('Hours');
const save = () => page.elementLocator(find('[data-save-visit]'));
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  await page.viewport(1280, 900);
  await openJournal();
});

const openForm = async () => {
  await render(VisitScreen);
  await page.getByRole('button', { name: 'Add' }).click();
  await expect.poll(() => find('#visit-cost')).not.toBeNull();
};

test('time, cost and number are the same after saving and opening again', async () => {
  await openForm();
  await page.getByLabelText('Starts').click();
  await page.elementLocator(find('[data-time-picker-entry]')).fill('9.05');
  await userEvent.keyboard('{Enter}');
  await hours().fill('1,5');
  await amount().fill('1 234,50');
  await currency().click();
  await page.getByRole('option', { name: 'CZK' }).click();
  await page.getByRole('switch').click();
  await save().click();
  await sheetIsGone();

  expect(await journal.appointments.getAppointments()).toMatchObject([
    { time: '09:05', note: '1.5', cost: { amount: 1234.5, currency: 'CZK', refunded: true } },
  ]);
  find('[data-list-row="visit"]').click();
  await expect.element(page.getByLabelText('Starts')).toHaveValue('09:05');
  await expect.element(hours()).toHaveValue(shown('1.5'));
  await expect.element(amount()).toHaveValue(shown('1234.5'));
  await expect.element(currency()).toHaveTextContent('CZK');
  await expect.element(page.getByRole('switch')).toBeChecked();
});

test('a price that can’t be read moves no button away from under a press', async () => {
  await openForm();
  await amount().fill('12 or 13');
  await userEvent.click(find('[data-close-record]'), { delay: 400 });
  await expect.poll(() => find('[data-keep-editing]')).not.toBeNull();
  await expect.poll(() => find('.cost-invalid')).not.toBeNull();
});

test('a panel that is opened at once keeps the focus when its sheet has come to rest', async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  await openForm();
  find('[aria-haspopup="dialog"]').click();
  await expect.poll(() => find('[data-time-picker-entry]')).not.toBeNull();
  find('[data-time-picker-entry]').focus();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(document.activeElement).toBe(find('[data-time-picker-entry]'));
});

test('an amount that can’t be read is named once it was left, and isn’t saved', async () => {
  await openForm();
  await amount().fill('12,345.678');
  await expect.element(amount()).not.toHaveAttribute('aria-invalid');
  await userEvent.tab();
  await expect.element(amount()).toHaveAttribute('aria-invalid', 'true');
  await expect.element(amount()).toHaveAccessibleDescription(/250/);
  await expect.element(save()).toBeDisabled();
  await amount().fill('12,34');
  await expect.element(amount()).not.toHaveAttribute('aria-invalid');
  await expect.element(save()).toBeEnabled();
});

test('a number field keeps what was typed while it means the value', async () => {
  await openForm();
  for (const text of ['2,', '2.50', 'two', '']) {
    await hours().fill(text);
    await expect.element(hours()).toHaveValue(text);
  }
  await hours().fill('two');
  await expect.element(save()).toBeDisabled();
});

test('the list of currencies begins at the chosen one and is walked with keys', async () => {
  await openForm();
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return (document.activeElement as HTMLElement).dataset.currencyOption;
  };
  currency().element().focus();
  await userEvent.keyboard('{ArrowDown}');
  const list = () => find('[data-currency-list]');
  await expect.poll(() => list()?.contains(document.activeElement)).toBe(true);
  expect(await press('{Home}{ArrowUp}')).toBe('PLN');
  const last = await press('{End}{ArrowDown}');
  expect(last).toMatch(/^Z/);
  await userEvent.keyboard('{Enter}');
  await expect.poll(list).toBeNull();
  expect(document.activeElement).toBe(currency().element());

  await currency().click();
  const chosen = () => find(`[data-currency-option="${last}"]`).getBoundingClientRect();
  const panel = () => find('.picker-popover').getBoundingClientRect();
  await expect
    .poll(() => chosen().bottom <= panel().bottom && chosen().top >= panel().top)
    .toBe(true);
});
