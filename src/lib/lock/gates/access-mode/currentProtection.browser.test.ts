/*
 * Renders `CurrentProtectionCheck` in a browser and checks how it hands a proof to `onVerify` and
 * what it says when that promise rejects. Each test plays the verifier with a stub, so the outcome
 * is chosen by the test and not by a real keystore. The callback gets the proof together with a
 * check, which starts to throw once the component is gone. Typed secrets, the PIN pad and the ways
 * without a secret all end in this one callback, but report a refusal in different places.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice, enterPhone } from '../../../../../test/device.ts';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { BiometricUnavailableError } from '../../ways-in/biometric.ts';
import { RecoveryKeyAbsentError, RecoveryKeyMistypedError } from '../../recovery/recoveryKey.ts';
import { UnlockCancelledError, type Check } from '../../keys/unlockGuard.ts';
import CurrentProtectionCheck from './CurrentProtectionCheck.svelte';
import { texts } from '../texts.ts';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Undefined means that there is no status element at all, which is different from an element that
 * is there and says nothing.
 */
const status = () => find('[data-protection-status]')?.textContent.trim();
const submit = () => userEvent.click(find('[data-confirm-current-protection]')!);
const onCancel = () => {};

beforeEach(emptyDevice);
afterEach(() => vi.unstubAllGlobals());

test('a failed proof is named, forgotten, and may be given again', async () => {
  const onVerify = vi.fn<(proof: string, check: Check) => Promise<void>>();
  const { rerender } = await render(CurrentProtectionCheck, {
    mode: 'passphrase',
    onVerify,
    onCancel,
  });
  const field = page.getByLabelText(texts.currentPassphrase);
  // Each pair is what the verifier rejects with and the sentence it must lead to. An error of no
  // known class, such as 'disk on fire', gets the general sentence, not its own message.
  const failures: [unknown, string][] = [
    [new DecryptionFailedError(), accessMessages.wrongPassphrase],
    [new BiometricUnavailableError(), texts.tryAgainOrCancel],
    [new Error('disk on fire'), texts.changeUnconfirmed],
    [new UnlockCancelledError(), ''],
  ];
  for (const [failure, text] of failures) {
    // Queued before the submit and used up by it, so each round meets exactly its own failure.
    onVerify.mockRejectedValueOnce(failure);
    await field.fill('my proof');
    await submit();
    await expect.poll(status).toBe(text);
    await expect.element(field).toHaveValue('');
  }
  // Four rounds made four calls: no failure left the form blocked for the next submit.
  expect(onVerify).toHaveBeenCalledTimes(4);
  expect(onVerify.mock.lastCall?.[0]).toBe('my proof');

  // The mounted component switches to the recovery key. The same `DecryptionFailedError` that
  // meant a wrong passphrase above now has to be told as a recovery key that doesn't fit.
  await rerender({ recoveryOnly: true });
  const recoveryFailures: [unknown, string][] = [
    [new DecryptionFailedError(), accessMessages.recoveryKeyForeign],
    [new RecoveryKeyMistypedError(), accessMessages.recoveryKeyMistyped],
    [new RecoveryKeyAbsentError(), accessMessages.recoveryKeyAbsent],
  ];
  for (const [failure, text] of recoveryFailures) {
    onVerify.mockRejectedValueOnce(failure);
    await page.getByLabelText(accessMessages.recoveryKey).fill('typed');
    await submit();
    await expect.poll(status).toBe(text);
  }
});

test('one proof is checked at a time, and its check fails once the sheet is gone', async () => {
  const checks: Check[] = [];
  const onVerify = (_: string, check: Check) => {
    checks.push(check);
    // Never settles, so the first proof is still being checked when the second submit arrives.
    return new Promise<void>(() => {});
  };
  const { unmount } = await render(CurrentProtectionCheck, {
    mode: 'device-bound',
    onVerify,
    onCancel,
  });
  await expect.element(page.getByText(texts.noCurrentSecret)).toBeVisible();
  const form = find('form') as HTMLFormElement;
  // Both submits run in the same task, with no chance to redraw between them. Disabling the button
  // would come too late for the second; the component has to remember by itself that a proof is
  // under way.
  form.requestSubmit();
  form.requestSubmit();
  expect(checks).toHaveLength(1);
  // The check itself is passed to `expect`, which calls it: it lets the work go on while the sheet
  // is mounted, and throws after the unmount below.
  expect(checks[0]).not.toThrow();
  await unmount();
  expect(checks[0]).toThrow(UnlockCancelledError);
});

test('a PIN is proved on the pad, which says itself that it was wrong', async () => {
  const onVerify = vi.fn().mockRejectedValue(new DecryptionFailedError());
  await render(CurrentProtectionCheck, { mode: 'pin', onVerify, onCancel });
  // The pad takes digits from the keyboard, so typing waits until its keys are enabled.
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
  await userEvent.keyboard('1234');
  await expect.element(page.getByText(accessMessages.wrongPin)).toBeVisible();
  expect(onVerify.mock.lastCall?.[0]).toBe('1234');
  expect(status()).toBe('');
});

test('a change that fails after the right PIN is no fault of the PIN', async () => {
  // Rejects only the first call; the second refusal is queued further down, after the first has
  // been examined.
  const onVerify = vi.fn().mockRejectedValueOnce(new BiometricUnavailableError());
  await render(CurrentProtectionCheck, { mode: 'pin', onVerify, onCancel });
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
  await userEvent.keyboard('1234');
  await expect.poll(status).toBe(texts.tryAgainOrCancel);
  // Only a failed decryption speaks against the PIN. Another error goes to the status line, and
  // the pad returns to 'idle' instead of showing a wrong PIN.
  await expect.poll(() => find('[data-pin-status]')!.dataset.pinStatus).toBe('idle');

  onVerify.mockRejectedValueOnce(new DecryptionFailedError());
  await userEvent.keyboard('4321');
  await expect.element(page.getByText(accessMessages.wrongPin)).toBeVisible();
  await expect.poll(status).toBe('');
});

test('on a phone without a secret the recovery key may stand in, where there is one', async () => {
  // Comes before `render`, so that the component finds itself on a phone from the start.
  enterPhone();
  const onVerify = vi.fn().mockResolvedValue(undefined);
  const { rerender } = await render(CurrentProtectionCheck, {
    mode: 'unlocked',
    onVerify,
    onCancel,
  });
  await expect.element(page.getByText(texts.noPinOrPassphrase)).toBeVisible();
  // Without `allowRecovery` the recovery key isn't offered; the rerender below brings the button
  // into the same mounted sheet.
  expect(find('[data-protection-use-recovery]')).toBeNull();
  await rerender({ allowRecovery: true });
  await userEvent.click(find('[data-protection-use-recovery]')!);
  await page.getByLabelText(accessMessages.recoveryKey).fill('the written key');
  await submit();
  expect(onVerify.mock.lastCall?.[0]).toBe('the written key');
  await userEvent.click(page.getByText(texts.useFingerprint));
  await submit();
  expect(onVerify.mock.lastCall?.[0]).toBe('');
});
