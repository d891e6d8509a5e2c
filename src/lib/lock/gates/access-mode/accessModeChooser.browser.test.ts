import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import AccessModeChooser from './AccessModeChooser.svelte';
import { describeAccessMode } from './accessModeTexts.ts';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const status = () => find('[data-access-status]')?.textContent.trim();
const heading = () => find('[data-access-step-heading]')!.textContent;

const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  await userEvent.click(find(selector)!);
};
const choose = async (mode: string) => {
  await press(`[data-list-row="${mode}"]`);
  await press('[data-access-continue]');
  await expect.poll(() => find('[data-access-secret]')).not.toBeNull();
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});

test('a passphrase is handed over once it is long enough and typed twice', async () => {
  const onPick = vi.fn();
  const { rerender, component } = await render(AccessModeChooser, { purpose: 'change', onPick });
  await choose('passphrase');
  const fill = async (first: string, second: string) => {
    await page.getByLabelText(accessMessages.passphrase, { exact: true }).fill(first);
    await page.getByLabelText(accessMessages.passphraseAgain, { exact: true }).fill(second);
    await userEvent.keyboard('{Enter}');
  };
  await fill('7 chars', '7 chars');
  await expect.poll(status).toBe(accessMessages.passphraseTooShort(8));
  await fill('8 charac', '8 charak');
  await expect.poll(status).toBe(accessMessages.passphrasesDiffer);
  expect(onPick).not.toHaveBeenCalled();
  await fill('8 charac', '8 charac');
  expect(onPick).toHaveBeenCalledExactlyOnceWith('passphrase', '8 charac');

  // The owner has the secret; here nothing of it stays.
  await rerender({ error: 'the owner says no' });
  await expect.poll(status).toBe('the owner says no');
  expect((find('#am-passphrase') as HTMLInputElement).value).toBe('');

  expect([component.back(), component.back(), component.back()]).toEqual([true, true, false]);
  await choose('pin');
  expect(status()).toBe('');
});

test('a PIN is typed twice, and two that differ begin anew', async () => {
  const onPick = vi.fn();
  await render(AccessModeChooser, { current: 'passphrase', onPick });
  expect(find('[data-list-row="passphrase"]')).toBeNull();
  expect(find('[data-access-current]')!.textContent).toContain(describeAccessMode('passphrase'));

  await choose('pin');
  expect(heading()).toBe(accessMessages.choosePin);
  await userEvent.keyboard('1234');
  await expect.poll(heading).toBe(accessMessages.repeatPin);
  await userEvent.keyboard('1243');
  await expect.poll(status).toBe(accessMessages.pinsDiffer);
  expect(heading()).toBe(accessMessages.choosePin);
  expect(find('.pin-dots.is-refused')).not.toBeNull();
  await userEvent.keyboard('56785678');
  expect(onPick).toHaveBeenCalledExactlyOnceWith('pin', '5678');
});

test('the keyboard alone leads through, and the new step takes the focus', async () => {
  const onPick = vi.fn();
  await render(AccessModeChooser, { onPick });
  find('[data-list-row="device-bound"]')!.focus();
  await userEvent.keyboard('{Enter}');
  const focused = () => document.activeElement?.textContent;
  await expect.poll(focused).toBe(describeAccessMode('device-bound'));
  await userEvent.keyboard('{Tab}{Enter}');
  expect(onPick).toHaveBeenCalledExactlyOnceWith('device-bound', '');
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(focused).toBe(accessMessages.chooseForSetup);
});
