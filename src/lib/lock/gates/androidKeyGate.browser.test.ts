/*
 * Runs `AndroidKeyGate` and `SessionLockScreen` against the phone that `enterPhone` sets up,
 * steering its answers through `PROMPT_OUTCOME` in its memory or through a spy on `unlock`. The
 * tests share this phone and the key created before the first of them, so their order matters: the
 * last one erases that key and sets up a PIN. Before each test a survey event tells the boot state
 * that there is a journal and a device key that asks for authentication. Boot effects are only
 * noted down, not carried out.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice, enterPhone } from '../../../../test/device.ts';
import { PROMPT_OUTCOME } from '../../../phone-shell/Keystore.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { bootState, dispatchBootEvent, provideBootEffects } from '../start/boot.svelte.ts';
import { nativeKeystore } from '../keys/keystoreBridge.ts';
import { lockOnLeave } from '../session/leaving.ts';
import { readAndroidPinAccounting } from '../session/lockTimingBridge.ts';
import { setUpPinJournal } from '../ways-in/pin.ts';
import { makeRecoveryKey } from '../recovery/recoveryKey.ts';
import { noCheck } from '../keys/unlockGuard.ts';
import { needsUnlock } from '../session/unlockState.svelte.ts';
import AndroidKeyGate from './AndroidKeyGate.svelte';
import SessionLockScreen from './SessionLockScreen.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = (selector: string) => userEvent.click(find(selector)!);
const status = () => find('[data-key-status]')?.textContent.trim();
/**
 * The result follows the order of this array, not the order on the screen, so expected lists have
 * to be written in the same order.
 */
const ways = () =>
  ['data-key-retry', 'data-key-device-credential', 'data-check-again', 'data-open-reset'].filter(
    (handle) => find(`[${handle}]`),
  );

let phone: ReturnType<typeof enterPhone>;
const effects: string[] = [];

beforeAll(async () => {
  await emptyDevice();
  phone = enterPhone();
  await nativeKeystore.create({ authRequired: true });
  // Keeps just the names of the effects. An 'open-journal' in this list shows that opening was
  // asked for, not that a journal was opened.
  provideBootEffects(({ type }) => effects.push(type));
});
afterAll(() => vi.unstubAllGlobals());
beforeEach(() =>
  dispatchBootEvent({
    type: 'android-surveyed',
    keystoreSecretSource: null,
    nativeDeviceKeyExists: true,
    nativeDeviceKeyAuthRequired: true,
    plaintextJournalPresent: false,
    journalPresent: true,
  }),
);

test('the phone is asked once by itself, and each refusal leads to the step that can help', async () => {
  const keystore = phone.plugins.Keystore as typeof nativeKeystore;
  const unlock = vi.spyOn(keystore, 'unlock');
  // Stays in the phone's memory until it is overwritten or deleted, unlike `mockResolvedValueOnce`
  // below, which serves a single call.
  await phone.memory.set(PROMPT_OUTCOME, 'cancelled');
  const { unmount } = await render(AndroidKeyGate);
  // Read without polling: this sentence stands there before the phone has answered. The change to
  // the next one comes without any press, from the one prompt the gate starts by itself.
  expect(status()).toBe(accessMessages.confirmToOpen);
  await expect.poll(status).toBe(accessMessages.cancelled);
  expect(unlock).toHaveBeenCalledTimes(1);

  const both = ['data-key-retry', 'data-key-device-credential'];
  // Outcome, sentence, and the ways that must remain. Only 'failed' keeps the retry button; the
  // other four leave just the device credential.
  const cases: [string, string, string[]][] = [
    ['failed', accessMessages.didNotWork, both],
    ['lockedOut', accessMessages.biometricLockedOut, [both[1]]],
    ['unenrolled', accessMessages.biometricUnenrolled, [both[1]]],
    ['unavailable', accessMessages.biometricUnavailable('tavelind'), [both[1]]],
    ['biometricsChanged', accessMessages.biometricPaused, [both[1]]],
  ];
  for (const [outcome, text, expected] of cases) {
    unlock.mockResolvedValueOnce({ outcome });
    // This button is on the screen after every one of the outcomes, so each case can start from
    // where the one before it ended.
    await press('[data-key-device-credential]');
    await expect.poll(status).toBe(text);
    await expect.poll(ways).toEqual(expected);
  }
  expect(unlock).toHaveBeenLastCalledWith(expect.objectContaining({ deviceCredential: true }));

  await phone.memory.set(PROMPT_OUTCOME, 'noDeviceCredential');
  await press('[data-key-device-credential]');
  await expect.poll(ways).toEqual(['data-check-again']);
  await unmount();

  // Counted after the first gate is gone. If the number is still the same later, the new gate
  // hasn't asked the phone by itself.
  const asked = unlock.mock.calls.length;
  await render(AndroidKeyGate);
  // A call that must not happen can't be polled for, so the test gives it 200 ms to show up.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(unlock).toHaveBeenCalledTimes(asked);
  await phone.memory.delete(PROMPT_OUTCOME);
  await press('[data-check-again]');
  // `effects` grows through the whole file and is never emptied, so only its last two entries
  // belong to this step.
  await expect.poll(() => effects.slice(-2)).toEqual(['mark-unlocked', 'open-journal']);
});

test('a key that went with the screen lock leaves the recovery key, or a new start', async () => {
  // Has to exist before the gate is drawn, so that the sentence and the button for the recovery
  // key can be expected.
  await makeRecoveryKey(new Uint8Array(32), noCheck);
  dispatchBootEvent({ type: 'boot-failed', message: 'start again' });
  dispatchBootEvent({ type: 'android-key-answered', result: { kind: 'invalidated' } });
  // Rendering waits until the boot state has moved from the failure to the gate.
  await expect.poll(() => bootState.status).toBe('needs-authentication');
  await render(AndroidKeyGate);
  await expect
    .poll(() => find('[data-key-invalidated]')?.textContent.trim())
    .toBe(accessMessages.keyGoneRecoverable);
  await press('[data-use-recovery-key]');
  expect(find('[data-recovery-gate]')).not.toBeNull();
  await press('[data-recovery-key-back]');
  // Back from the recovery key, a new start is the only one of these four ways left: asking the
  // phone again can't help once its key is invalidated.
  expect(ways()).toEqual(['data-open-reset']);
});

test('after a lock the phone only has to say yes', async () => {
  await phone.memory.set(PROMPT_OUTCOME, 'cancelled');
  await render(SessionLockScreen, { mode: 'device-bound' });
  const said = () => find('[data-pin-status]')?.textContent.trim();
  expect(said()).toBe('');
  // The device credential is offered only after the phone's check has been tried; the press
  // further down relies on it having appeared.
  expect(find('[data-session-device-credential]')).toBeNull();
  await press('[data-session-device-lock]');
  await expect.poll(said).toBe(accessMessages.cancelled);
  // A cancelled prompt leaves the session locked.
  expect(needsUnlock('device-bound')).toBe(true);
  await phone.memory.delete(PROMPT_OUTCOME);
  await press('[data-session-device-credential]');
  await expect.poll(() => needsUnlock('device-bound')).toBe(false);
});

test('the phone counts wrong PINs, and forgets them after the right one', async () => {
  // Removes the key that the earlier tests share, to make room for a PIN. A test added below this
  // one can't count on that key.
  await nativeKeystore.erase();
  await setUpPinJournal('1234');
  await lockOnLeave(() => {});
  const screen = await render(SessionLockScreen, { mode: 'pin' });
  const said = () => find('[data-pin-status]')?.dataset.pinStatus;
  // The first wrong PIN costs nothing, the second starts a wait. The keys have to be enabled again
  // before each round, or the digits wouldn't be taken.
  for (const expected of ['wrong', 'throttled']) {
    await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
    await userEvent.keyboard('9999');
    await expect.poll(said, { timeout: 10_000 }).toBe(expected);
  }
  // When the wait is over the pad goes back from 'throttled' to 'wrong', and the right PIN can be
  // typed.
  await expect.poll(said, { timeout: 3000 }).toBe('wrong');
  await userEvent.keyboard('1234');
  await expect.poll(() => needsUnlock('pin'), { timeout: 10_000 }).toBe(false);
  await screen.unmount();
  // Asks the phone itself, without handing it the page's copy of the count.
  expect(await readAndroidPinAccounting()).toEqual({ wrongAttempts: 0, remainingMs: 0 });
}, 30_000);
