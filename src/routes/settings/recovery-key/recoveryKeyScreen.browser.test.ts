/*
 * Checks in a real browser that the recovery key screen gets over a clash with another credential
 * change. Discarding and finishing both fail with a message while the other change runs, and
 * finishing works once it has ended.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice } from '../../../../test/device.ts';
import { queueCredentialOperation } from '#lib/lock/keys/credentialLock.ts';
import { recoveryKeyFileState, makeRecoveryKey } from '#lib/lock/recovery/recoveryKey.ts';
import { noCheck } from '#lib/lock/keys/unlockGuard.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import RecoveryKeyScreen from './+page.svelte';
import { texts } from './texts.ts';

/**
 * Polls first, because the element may not be drawn yet when the step before has returned.
 */
const press = async (selector: string) => {
  await expect.poll(() => document.querySelector(selector)).not.toBeNull();
  await userEvent.click(document.querySelector(selector)!);
};

test('what fails because another change still runs can be tried again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await emptyDevice();
  // Leaves a new key pending, which the screen then offers to finish or discard.
  const key = await makeRecoveryKey(new Uint8Array(32), noCheck);
  let end = () => {};
  // Stays unfinished until end() resolves its promise.
  const other = queueCredentialOperation(() => new Promise<void>((resolve) => (end = resolve)));

  await render(RecoveryKeyScreen);
  await press('[data-list-row="discard-pending-recovery-key"]');
  await expect.poll(() => toasts().map(({ message }) => message)).toEqual([texts.didNotWork]);
  await press('[data-list-row="finish-recovery-key"]');
  await page.getByLabelText(texts.newRecoveryKey).fill(key);
  await press('[data-submit-finish-recovery-key]');
  await expect.element(page.getByRole('alert')).toHaveTextContent(texts.didNotWork);

  end();
  // The next press must not meet the same clash.
  await other;
  await press('[data-submit-finish-recovery-key]');
  // The new key is now the active one, so the failed discard has left it in place.
  await expect.poll(() => recoveryKeyFileState()).toEqual({ active: true, pending: false });
});
