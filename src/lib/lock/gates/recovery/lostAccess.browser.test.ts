/*
 * Drives one long recovery against the browser's own storage. A passphrase journal gets a recovery
 * key and then loses its keystore file, so the boot ends in device recovery and the typed key
 * opens the journal. The screen for choosing a new way in is rendered next, and a lock is forced
 * underneath it. The first attempt must therefore fail and ask for the recovery key again before
 * the new passphrase is accepted. Each step builds on the state the one before left on the device.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { emptyDevice } from '../../../../../test/device.ts';
import { JOURNAL_FILE_NAME, poolDirectoryName } from '#lib/data/journal/journalStorage.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { bootState } from '../../start/boot.svelte.ts';
import { removeKeystoreFile } from '../../keys/keystoreFile.ts';
import { lockJournalNow, lockOnLeave } from '../../session/leaving.ts';
import { setUpPassphraseJournal, unlockWithPassphrase } from '../../ways-in/passphrase.ts';
import { makeRecoveryKey } from '../../recovery/recoveryKey.ts';
import { recoveryUnlock } from '../../recovery/recoverySession.svelte.ts';
import { startBoot } from '../../startBoot.ts';
import { noCheck } from '../../keys/unlockGuard.ts';
import { unlockJournalWithRecoveryKey } from '../../ways-in/unlocking.ts';
import { needsUnlock } from '../../session/unlockState.svelte.ts';
import PostRecoveryAccessMode from '../access-mode/PostRecoveryAccessMode.svelte';
import { texts } from '../texts.ts';

/**
 * Waits for the element first, because a row or button may appear only after the previous step has
 * rendered. It is looked up again for the click, so the click goes to the element present then.
 */
const press = async (selector: string) => {
  await expect.poll(() => document.querySelector(selector)).not.toBeNull();
  await userEvent.click(document.querySelector(selector)!);
};

test('who lost the passphrase’s file may choose a passphrase anew, also after leaving the page', async () => {
  await emptyDevice();
  // The key has to be made while the data key is at hand: setting up the passphrase yields it, and
  // nothing can be unwrapped from the keystore after the next line.
  const recoveryKey = await makeRecoveryKey(await setUpPassphraseJournal('long ago'), noCheck);
  await removeKeystoreFile();
  // What a journal leaves that was opened once.
  await (
    await navigator.storage.getDirectory()
  ).getDirectoryHandle(poolDirectoryName(JOURNAL_FILE_NAME), { create: true });
  prefs.language = LOCALE;
  startBoot();
  await vi.waitUntil(() => bootState.status === 'needs-device-recovery');
  await unlockJournalWithRecoveryKey(recoveryKey);
  await vi.waitUntil(() => bootState.status === 'ready', { timeout: 45_000 });

  await render(PostRecoveryAccessMode);
  // The lock comes after the screen is rendered, so the screen is already showing when the
  // recovery session is interrupted.
  await lockOnLeave(lockJournalNow);
  // There is no passphrase that a lock screen could ask for.
  expect(needsUnlock(bootState.accessMode)).toBe(false);
  vi.spyOn(console, 'error').mockReturnValue();
  await press('[data-list-row="passphrase"]');
  await press('[data-access-continue]');
  await page.getByLabelText(accessMessages.passphrase, { exact: true }).fill('correct horse');
  await page.getByLabelText(accessMessages.passphraseAgain, { exact: true }).fill('correct horse');
  await userEvent.keyboard('{Enter}');

  // Somebody else may have come back to the page.
  await expect.element(page.getByText(texts.attemptUnfinished)).toBeVisible();
  // Only the recovery key is typed again here. The new passphrase filled in above still has to be
  // the one that is saved.
  await page.getByLabelText(accessMessages.recoveryKey, { exact: true }).fill(recoveryKey);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => recoveryUnlock.used, { timeout: 10_000 }).toBe(false);
  expect(needsUnlock(bootState.accessMode)).toBe(false);
  // Proves that the new passphrase really unwraps a 32-byte key from what is now stored, not just
  // that the screen reported success.
  expect(await unlockWithPassphrase('correct horse')).toHaveLength(32);
}, 60_000);
