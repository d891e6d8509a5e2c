/*
 * Ends the app while a file is being saved, starts it again on the same phone, and checks which
 * toast tells the outcome and whether the backup was counted. `startApp` stands for both starts:
 * it tears down the effects and toasts of the earlier one, while the phone's memory stays under
 * the same id.
 */
import { flushSync } from 'svelte';
import { afterEach, expect, test, vi } from 'vitest';
import { enterPhone } from '../../../test/device.ts';
import { SAVE_OUTCOME, savedFileKey } from '../../phone-shell/FileDelivery.ts';
import { deliverStreamedFile } from '#lib/data/archive/fileDelivery.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { stopBackgroundTransfers } from '#lib/lock/eraseJournal.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { followRestoredFiles } from './restoredFiles.svelte.ts';

const name = 'backup-2026-03-05.tvl';
const messages = () => toasts().map(({ message }) => message);

let stop = () => {};
/** The app starts on a phone that was there before; its journal is open at once. */
const startApp = (phone: string) => {
  stop();
  toasts().forEach(({ id }) => dismissToast(id));
  const { memory } = enterPhone(phone);
  stop = $effect.root(() => followRestoredFiles(() => 'a journal'));
  // Runs the effects at once, so the listener is being added and held results are asked for before
  // the test goes on.
  flushSync();
  return memory;
};

afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

async function* oneByte() {
  yield new Uint8Array(1);
}
/** Ends with the app. */
async function* neverReady() {
  // One byte lets the transfer begin; the promise that never settles keeps it unfinished.
  yield new Uint8Array(1);
  await new Promise(() => {});
}
/**
 * Not awaited, since these saves are meant to be cut off by the next start.
 */
const save = (body: AsyncIterable<Uint8Array<ArrayBuffer>>) =>
  void deliverStreamedFile({ fileName: name, type: '', body, recordBackup: true });

test('a backup saved after the app had ended counts, and is told at the next start', async () => {
  const phone = crypto.randomUUID();
  const memory = startApp(phone);
  // Keeps the save dialog without an answer, so the app can end while it is up.
  await memory.set(SAVE_OUTCOME, 'open');
  save(oneByte());
  const dialogIsUp = async () =>
    (await memory.get<{ file?: File }>('file-delivery-transfer'))?.file !== undefined;
  await expect.poll(dialogIsUp).toBe(true);
  await memory.delete(SAVE_OUTCOME);
  // An old time and a dismissed notice, so that the changes made by the restored result can be
  // seen.
  prefs.lastBackupAt = 5;
  prefs.backupNoticeDismissed = true;

  startApp(phone);
  await expect.poll(messages).toEqual([sharedMessages.exportSaved]);
  expect(await memory.get(savedFileKey(name))).toBeDefined();
  expect(prefs.lastBackupAt).toBeGreaterThan(Date.now() - 60_000);
  expect(prefs.backupNoticeDismissed).toBe(false);
});

test('a file that the app did not finish is told, unless everything was erased', async () => {
  const phone = crypto.randomUUID();
  const memory = startApp(phone);
  const isBegun = async () => (await memory.get('file-delivery-transfer')) !== undefined;
  save(neverReady());
  await expect.poll(isBegun).toBe(true);
  startApp(phone);
  await expect.poll(messages).toEqual([sharedMessages.exportFailed]);

  save(neverReady());
  await expect.poll(isBegun).toBe(true);
  // Erasing runs what was registered through `onErase`, which drops the phone's transfer.
  await stopBackgroundTransfers();
  expect(await isBegun()).toBe(false);
});
