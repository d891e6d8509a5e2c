/*
 * Exercises the lock screens against a real PIN journal that is set up and booted once for all the
 * tests. They run in order and share that journal. The first opens it and locks it again, the
 * second leaves it locked, and the later ones render lock screens over that state. The passphrase
 * test also replaces the stored keystore, so the original PIN no longer fits afterwards. New tests
 * that need an unlocked journal or that PIN belong before it.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice } from '../../../../test/device.ts';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { liveRegions } from '#lib/shell/toasts/announcer.svelte.ts';
import { bootState, currentBoot } from '../start/boot.svelte.ts';
import { writeKeystore } from '../keys/keystoreFile.ts';
import { createKeystore } from '../keys/keyWrapping.ts';
import { lockJournalNow, lockOnLeave } from '../session/leaving.ts';
import { setUpPinJournal } from '../ways-in/pin.ts';
import { startBoot } from '../startBoot.ts';
import { needsUnlock } from '../session/unlockState.svelte.ts';
import SessionLockScreen from './SessionLockScreen.svelte';
import UnlockGate from './UnlockGate.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Undefined while no pad is on screen. The values met below are 'idle', 'busy', 'wrong' and
 * 'throttled'.
 */
const status = () => find('[data-pin-status]')?.dataset.pinStatus;
const filledDots = () => document.querySelectorAll('.pin-dot.is-filled').length;

/**
 * Clicks the keys one after another, as a finger would. The keys must be enabled already, which is
 * why callers poll for that after rendering.
 */
const press = async (digits: string) => {
  for (const digit of digits) await userEvent.click(find(`[data-key="${digit}"]`)!);
};

beforeAll(async () => {
  await emptyDevice();
  document.documentElement.dataset.a11yMotion = 'normal';
  await setUpPinJournal('1234');
  // Otherwise the journal would have the page load anew in the browser's language.
  prefs.language = LOCALE;
  startBoot();
  await vi.waitUntil(() => bootState.status === 'needs-unlock');
});

test('a PIN opens the journal, after a wait when two were wrong, and again after a lock', async () => {
  const gate = await render(UnlockGate);
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();

  // Deleting from an empty PIN must change nothing. After that, two digits less one leave one dot,
  // and the three nines that follow make four digits, which submits 9999 without a button.
  await userEvent.click(find('[data-backspace]')!);
  await press('99');
  await userEvent.click(find('[data-backspace]')!);
  expect(filledDots()).toBe(1);
  await press('999');
  await expect.poll(status, { timeout: 10_000 }).toBe('wrong');
  await expect.element(page.getByText(accessMessages.wrongPin)).toBeVisible();
  expect(filledDots()).toBe(0);
  expect(find('[data-refusal="again"]')).not.toBeNull();

  await press('999');
  // Kept so that the focus can be compared after the wait: the pad mustn't lose it while the keys
  // are held back.
  const lastKey = find('[data-key="9"]')!;
  // The fourth digit completes the second wrong PIN, and this time a wait follows instead of a
  // plain refusal.
  await press('9');
  await expect.poll(status, { timeout: 10_000 }).toBe('throttled');
  expect(find('[data-pin-pad]')!.classList.contains('is-waiting')).toBe(true);
  // The length of the wait reaches the stylesheet as a custom property, so it has to be a valid
  // CSS time such as "950.5ms".
  expect(find('.pin-wait > i')!.style.getPropertyValue('--wait')).toMatch(/^\d+(\.\d+)?ms$/);
  // The start of the wait interrupts a screen reader, while its end is announced politely.
  await expect.poll(() => liveRegions.assertive).toBe(accessMessages.pinWait(1));
  await expect.poll(() => liveRegions.polite, { timeout: 3000 }).toBe(accessMessages.pinWaitOver);
  expect(document.activeElement).toBe(lastKey);

  // Typed on the keyboard this time, so both ways of entering a PIN are covered.
  await userEvent.keyboard('1234');
  await expect.poll(() => currentBoot().status, { timeout: 45_000 }).toBe('ready');
  // A right PIN clears the stored count of attempts. Otherwise the next single mistake would be
  // counted on top of the old ones.
  await expect.poll(() => localStorage.getItem('tavelind-pin-attempts')).toBeNull();
  await gate.unmount();

  prefs.lockAfter = 'one-minute';
  // Written before the lock and read after it, to show that the same journal is usable again and
  // not merely that the screen has gone.
  const id = await journal.entries.upsertEntry({ epochDay: 20_000, mood: 4, note: 'still here' });
  await lockOnLeave(lockJournalNow);
  expect(needsUnlock('pin')).toBe(true);
  const screen = await render(SessionLockScreen, { mode: 'pin' });
  await expect
    .element(page.getByText(sharedMessages.lockAfterGateNote['one-minute']))
    .toBeVisible();
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
  await press('1234');
  await expect.poll(() => needsUnlock('pin'), { timeout: 45_000 }).toBe(false);
  expect(await journal.entries.getEntry(id)).toMatchObject({ note: 'still here' });
  await screen.unmount();
}, 60_000);

test('a lock that comes while the PIN is checked wins, and says nothing', async () => {
  await lockOnLeave(lockJournalNow);
  const screen = await render(SessionLockScreen, { mode: 'pin' });
  await expect.poll(() => find('[data-key="1"]:enabled')).not.toBeNull();
  await press('1234');
  // Checked without polling: the fourth digit must put the pad into its busy state at once, and
  // the lock below has to arrive during that check.
  expect(status()).toBe('busy');
  await lockOnLeave(lockJournalNow);
  // The PIN was right, so 'wrong' would be false and an open journal would override the newer
  // lock. The pad just returns to its empty state.
  await expect.poll(status, { timeout: 45_000 }).toBe('idle');
  expect(needsUnlock('pin')).toBe(true);
  expect(filledDots()).toBe(0);
  await screen.unmount();
}, 30_000);

test('a disguised gate names no app and shows no flag', async () => {
  prefs.disguise = true;
  // The mode needn't match the stored keystore here, since nothing is submitted.
  const { container } = await render(SessionLockScreen, { mode: 'passphrase' });
  const title = page.getByRole('heading', { level: 1 });
  await expect.element(title).toHaveTextContent(sharedMessages.decoyName);
  expect(find('[data-gate-title]')!.classList.contains('visually-hidden')).toBe(false);
  expect(find('[data-flag-sun]')).toBeNull();
  expect(container.textContent).not.toContain(sharedMessages.appName);
  // Switched back while the screen is still rendered, which shows that it follows the preference
  // and also leaves no disguise for the tests after it.
  prefs.disguise = false;
  await expect.poll(() => find('[data-flag-sun]')).not.toBeNull();
});

test('a passphrase is called wrong only when it is, and not for what fails besides', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const screen = await render(SessionLockScreen, { mode: 'passphrase' });
  // Hides the outer `status` on purpose: here the message itself matters, not the name of the
  // state.
  const status = () => find('[data-pin-status]')?.textContent.trim();
  const submit = async () => {
    await page.getByLabelText(accessMessages.journalPassphrase).fill('correct horse');
    await userEvent.keyboard('{Enter}');
  };
  // Makes each file read fail as if the device were busy. Such a failure says nothing about the
  // passphrase, so it mustn't be called wrong.
  const reading = vi.spyOn(FileSystemFileHandle.prototype, 'getFile');
  reading.mockRejectedValue(new DOMException('busy', 'NotReadableError'));
  await submit();
  await expect.poll(status).toBe(accessMessages.didNotOpen);
  reading.mockRestore();
  // It opens with a PIN now, chosen in another tab.
  await submit();
  await expect.poll(status).toBe(accessMessages.accessUnreadable);
  // Now the keystore does belong to a passphrase, only to a different one. This is the one case of
  // the three in which "wrong" is true.
  await writeKeystore((await createKeystore('another one')).metadata);
  await submit();
  await expect.poll(status, { timeout: 10_000 }).toBe(accessMessages.wrongPassphrase);
  // Whoever types the right one now needs no click, and adds nothing to the wrong one.
  await userEvent.keyboard('battery');
  await expect
    .element(page.getByLabelText(accessMessages.journalPassphrase))
    .toHaveValue('battery');
  await screen.unmount();
}, 30_000);

test('whoever can’t get in may start over, and hears when that fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await render(SessionLockScreen, { mode: 'pin' });
  await userEvent.click(find('[data-forgot]')!);
  await expect
    .poll(() => find('[data-sheet]')?.textContent)
    .toContain(accessMessages.forgottenPinReopen);

  // Replaced by the promise's own resolver once the queued operation runs. Until it is called,
  // that operation occupies the queue and the reset can't get its turn.
  let release = () => {};
  const { queueCredentialOperation } = await import('../keys/credentialLock.ts');
  const running = queueCredentialOperation(
    () => new Promise<void>((resolve) => (release = resolve)),
  );
  await userEvent.click(find('[data-confirm-reset]')!);
  await expect.element(page.getByRole('alert')).toHaveTextContent(accessMessages.resetFailed);
  // Without the `create` option `getFileHandle` rejects for a missing file, so this line fails if
  // the reset deleted the keystore despite its error.
  expect(
    await navigator.storage.getDirectory().then((root) => root.getFileHandle('keystore.json')),
  ).toBeDefined();
  release();
  await running;
  await userEvent.click(page.getByText(accessMessages.keepTrying));
  await expect.poll(() => find('[data-sheet]')).toBeNull();
});
