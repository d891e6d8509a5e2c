/*
 * Renders `UnlockGate` and `DeviceBoundRecovery` on an emptied device and checks how they answer
 * when the state around them changes. `survey` tells the boot state what was found, which decides
 * the gate that is shown; the tests then change the shared chrome, crash, preference and PIN
 * attempt state directly. That state lives in modules and not in the components, so flags set here
 * are put back by the test that set them.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice } from '../../../../test/device.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { startupCrashState } from '#lib/shell/crash/startupCrash.svelte.ts';
import { dispatchBootEvent, provideBootEffects } from '../start/boot.svelte.ts';
import { pinAttemptStore } from '../session/pinAttemptRecord.ts';
import { makeRecoveryKey } from '../recovery/recoveryKey.ts';
import { noCheck } from '../keys/unlockGuard.ts';
import DeviceBoundRecovery from './recovery/DeviceBoundRecovery.svelte';
import { recoveryKeyState, refreshRecoveryKeyState } from './recovery/recoveryKeyState.svelte.ts';
import { provideReportOffer } from './failure/reportOffer.ts';
import { texts } from './texts.ts';
import UnlockGate from './UnlockGate.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);

/**
 * With 'pin' the gate shows the PIN pad; with null and legacy storage present it refuses the
 * plaintext journal.
 */
const survey = (source: 'pin' | null, legacyStoragePresent = false) =>
  dispatchBootEvent({
    type: 'web-surveyed',
    keystoreSecretSource: source,
    deviceBoundKeystoreExists: false,
    legacyStoragePresent,
    journalPresent: true,
  });

beforeEach(async () => {
  await emptyDevice();
  provideBootEffects(() => {});
});

test('a lock that cuts the way into the app short leaves a pad that takes a PIN', async () => {
  survey('pin');
  await render(UnlockGate);
  const pad = find('[data-pin-pad]');
  chromeState.appOpening = true;
  await new Promise(requestAnimationFrame);
  // Compares the element itself: while the app is opening, the old pad stays mounted.
  expect(find('[data-pin-pad]')).toBe(pad);
  chromeState.appOpening = false;
  // The opening was taken back without the gate going away, so a new pad must replace the old one,
  // and its keys must become enabled.
  await expect.poll(() => find('[data-pin-pad]')).not.toBe(pad);
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
});

test('wrong PINs typed in another tab make this pad wait, too', async () => {
  survey('pin');
  await render(UnlockGate);
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
  // Written behind the mounted pad, as another tab would do it. The 8000 ms match what
  // `wrongTryDelayMs` gives for five wrong tries: 1000 * 2 ** (5 - 2) = 8000, below the limit of
  // 60,000.
  pinAttemptStore.write({ wrongAttempts: 5, acceptingFrom: Date.now() + 8000 });
  await userEvent.keyboard('1234');
  await expect.poll(() => find('[data-pin-status]')!.dataset.pinStatus).toBe('throttled');
  // The typed digits must not stay in the pad while it waits.
  expect(document.querySelectorAll('.pin-dot.is-filled')).toHaveLength(0);
});

test('after two failed starts a gate offers to report the problem', async () => {
  // Any component will do for the button.
  provideReportOffer(() => import('#lib/kit/list/KitCheck.svelte') as never);
  // One failed start isn't enough, so the gate has just its usual single way; at two the offer
  // joins it.
  startupCrashState.failedStartsBefore = 1;
  await render(UnlockGate);
  expect(find('.gate-ways')!.children).toHaveLength(1);
  startupCrashState.failedStartsBefore = 2;
  await expect.poll(() => find('.gate-ways')!.children.length).toBe(2);
  // A report names the app.
  prefs.disguise = true;
  await expect.poll(() => find('.gate-ways')!.children.length).toBe(1);
  prefs.disguise = false;

  // Moves the mounted gate to another screen, where the offer has its own place. It appears
  // because the count is still 2 and the disguise is off again.
  survey(null, true);
  await expect.element(page.getByText(accessMessages.plaintextRefused)).toBeVisible();
  await expect.poll(() => find('.gate-report')?.children.length).toBe(1);
  expect(find('.gate-ways')).toBeNull();
  startupCrashState.failedStartsBefore = 0;
});

test('a lost device key is told plainly, with what can still help', async () => {
  // Reads the state anew after the device was emptied, so that the first render knows there is no
  // recovery key.
  await refreshRecoveryKeyState();
  const { unmount } = await render(DeviceBoundRecovery);
  const restore = () => find('[data-open-archive-recovery]')!.classList;
  await expect.element(page.getByText(texts.tiedForGood(sharedMessages.appName))).toBeVisible();
  await expect.element(page.getByText(texts.noRecoveryKeyHere)).toBeVisible();
  // Without a recovery key, restoring a backup is the main way. Once a key exists, the same button
  // steps back to 'btn-soft'.
  expect(restore()).toContain('btn-primary');
  await unmount();

  await makeRecoveryKey(new Uint8Array(32), noCheck);
  await render(DeviceBoundRecovery, { missingAccess: true });
  await expect.element(page.getByText(texts.accessMissingRecoverable)).toBeVisible();
  expect(restore()).toContain('btn-soft');
  await userEvent.click(find('[data-open-device-reset]')!);
  const sheet = () => find('[data-sheet]')?.textContent;
  // Because a recovery key exists, the sheet has to point to it before anything is deleted, along
  // with the consequences.
  await expect.poll(sheet).toContain(accessMessages.recoveryKeyIsForThis);
  expect(sheet()).toContain(accessMessages.startOverConsequences);
  expect(recoveryKeyState).toMatchObject({ known: true, exists: true, pending: true });
});
