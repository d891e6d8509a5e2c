/*
 * Follows a PIN journal from its lock screen to a new passphrase by way of the recovery key. The
 * setup stores the journal and its key and boots to the locked state. The single test then tries a
 * mistyped key, a foreign one and the right one, and goes on to the screen where a new way in is
 * chosen. There a refused biometric enrolment comes first, so that the later passphrase has to be
 * confirmed with the recovery key. The closing checks read the keystore itself.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice } from '../../../../../test/device.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { platformAuthenticator } from '../../ways-in/biometric.ts';
import { bootState, currentBoot } from '../../start/boot.svelte.ts';
import { readKeystoreSource } from '../../keys/keystoreFile.ts';
import { unlockWithPassphrase } from '../../ways-in/passphrase.ts';
import { setUpPinJournal } from '../../ways-in/pin.ts';
import { makeRecoveryKey } from '../../recovery/recoveryKey.ts';
import { newRecoveryKeyText } from '../../recovery/recoveryKeyText.ts';
import { recoveryUnlock } from '../../recovery/recoverySession.svelte.ts';
import { startBoot } from '../../startBoot.ts';
import { noCheck } from '../../keys/unlockGuard.ts';
import PostRecoveryAccessMode from '../access-mode/PostRecoveryAccessMode.svelte';
import { texts } from '../texts.ts';
import UnlockGate from '../UnlockGate.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Doesn't wait: a missing element makes the click fail. Poll with `find` first wherever the
 * element appears only after an earlier step.
 */
const press = (selector: string) => userEvent.click(find(selector)!);

/**
 * Written once by the setup. The test types it twice: to open the journal, and to confirm the new
 * passphrase.
 */
let recoveryKey: string;

beforeAll(async () => {
  await emptyDevice();
  recoveryKey = await makeRecoveryKey(await setUpPinJournal('1234'), noCheck);
  // Otherwise the journal would have the page load anew in the browser's language.
  prefs.language = LOCALE;
  startBoot();
  await vi.waitUntil(() => bootState.status === 'needs-unlock');
});

test('a recovery key opens the journal, and a new way in must be chosen before anything else', async () => {
  const gate = await render(UnlockGate);
  await expect.poll(() => find('[data-use-recovery-key]')).not.toBeNull();
  await press('[data-use-recovery-key]');
  const field = page.getByLabelText(accessMessages.recoveryKey, { exact: true });
  const submit = async (typed: string) => {
    await field.fill(typed);
    await press('[data-submit-recovery-key]');
  };
  // Undefined while no error is shown, so polling simply goes on until the expected text appears.
  const error = () => find('[data-recovery-key-error]')?.textContent.trim();

  // Ten digits aren't a well-formed key, and that is reported differently from a key that is well
  // formed but belongs to another journal, as in the next attempt.
  await submit('0123456789');
  await expect.poll(error).toBe(accessMessages.recoveryKeyMistyped);
  await submit(newRecoveryKeyText());
  await expect.poll(error, { timeout: 10_000 }).toBe(accessMessages.recoveryKeyForeign);

  // A look at the key leaves the caret where it was.
  const input = find('[data-recovery-key-input]') as HTMLInputElement;
  // The key must be accepted however it is copied down: a part such as "AB-CD" is typed here as
  // "ab cd".
  await field.fill(recoveryKey.toLowerCase().replaceAll('-', ' '));
  input.setSelectionRange(3, 7);
  await press('[data-recovery-key-toggle]');
  await expect.poll(() => input.type).toBe('text');
  // Clicking the toggle would normally move the focus to the button, so both the selection from 3
  // to 7 and the focused field have to be restored.
  expect([input.selectionStart, input.selectionEnd, document.activeElement]).toEqual([3, 7, input]);

  await press('[data-submit-recovery-key]');
  await expect.poll(() => currentBoot().status, { timeout: 45_000 }).toBe('ready');
  expect(recoveryUnlock.used).toBe(true);
  // Removed before the next screen is rendered, so that the selectors can't match leftovers of the
  // gate.
  await gate.unmount();

  // The device refuses; after that only the key typed again counts.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // These two stubs report a platform authenticator with the PRF extension, so the biometric row
  // doesn't depend on the machine that runs the test.
  vi.spyOn(PublicKeyCredential, 'getClientCapabilities').mockResolvedValue({
    'extension:prf': true,
  });
  vi.spyOn(PublicKeyCredential, 'isUserVerifyingPlatformAuthenticatorAvailable').mockResolvedValue(
    true,
  );
  vi.spyOn(platformAuthenticator, 'enrol').mockRejectedValue(new Error('no finger'));
  await render(PostRecoveryAccessMode);
  expect(find('[data-access-intro]')).toBeNull();
  await expect.poll(() => find('[data-list-row="biometric"]')).not.toBeNull();
  await press('[data-list-row="biometric"]');
  await expect.poll(() => find('[data-access-submit]')).not.toBeNull();
  await press('[data-access-submit]');
  await expect.element(page.getByText(texts.attemptUnfinished)).toBeVisible();
  // Cancelling leads back to the list, where another mode can still be picked after the failed
  // one.
  await userEvent.click(page.getByRole('button', { name: sharedMessages.cancel }));

  await expect.poll(() => find('[data-list-row="passphrase"]')).not.toBeNull();
  await press('[data-list-row="passphrase"]');
  await expect.poll(() => find('[data-access-continue]')).not.toBeNull();
  await press('[data-access-continue]');
  await page.getByLabelText(accessMessages.passphrase, { exact: true }).fill('correct horse');
  await page.getByLabelText(accessMessages.passphraseAgain, { exact: true }).fill('correct horse');
  await userEvent.keyboard('{Enter}');
  // Nothing is made to fail this time. The refused enrolment before it is enough for the recovery
  // key to be asked for again.
  await expect.element(page.getByText(texts.attemptUnfinished)).toBeVisible();
  await page.getByLabelText(accessMessages.recoveryKey, { exact: true }).fill(recoveryKey);
  await press('[data-confirm-current-protection]');
  await expect.poll(() => toasts()[0]?.message, { timeout: 10_000 }).toBe(texts.modeChanged);
  expect(recoveryUnlock.used).toBe(false);
  // The keystore was set up with a PIN, so this source shows that the stored way in was replaced
  // and not only the state on screen.
  expect(await readKeystoreSource()).toBe('passphrase');
  expect(await unlockWithPassphrase('correct horse')).toHaveLength(32);
}, 90_000);
