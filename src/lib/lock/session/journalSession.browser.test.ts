/*
 * Runs whole journal sessions in a real browser, with its own file storage and workers: set up,
 * open, lock, unlock and change the way in. A test gets a data key from one of the ways in, and
 * open sends it through the boot events, whose effects are wired up before each test. After a
 * lock, reopenAfterUnlock takes the key from a new unlock. Storage is shared between tests, so it
 * is emptied first, and the session is locked at the end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { writeDeviceFile } from '../../../../test/device.ts';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { JOURNAL_FILE_NAME, poolDirectoryName } from '#lib/data/journal/journalStorage.ts';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { applyAccessModeChange } from '../ways-in/accessSetup.ts';
import { currentBoot, dispatchBootEvent, provideBootEffects } from '../start/boot.svelte.ts';
import { deviceBoundKeystoreExists } from '../keys/deviceKey.ts';
import { JournalAlreadyExistsError } from '../keys/journalPresence.ts';
import { lockJournalNow } from './leaving.ts';
import {
  openJournalEffect,
  reopenAfterUnlock,
  reopenJournalEffect,
  sessionLock,
} from './openJournal.ts';
import { setUpPassphraseJournal, unlockWithPassphrase } from '../ways-in/passphrase.ts';
import { setUpPinJournal, unlockWithPin } from '../ways-in/pin.ts';
import { makeRecoveryKey, unlockWithRecoveryKey } from '../recovery/recoveryKey.ts';
import { noCheck } from '../keys/unlockGuard.ts';
import { markUnlocked } from './unlockState.svelte.ts';
import type { AccessMode } from '../keys/accessMode.ts';
import type { DataKey } from '../keys/keyWrapping.ts';

/** On a busy machine, workers of the test before may still be letting go of their files. */
const emptyDevice = () =>
  vi.waitFor(
    async () => {
      // Removing an entry fails while a worker holds one of its files open, so the whole sweep is
      // repeated every 200 ms, for up to 20 seconds.
      const root = await navigator.storage.getDirectory();
      for await (const name of root.keys()) await root.removeEntry(name, { recursive: true });
    },
    { timeout: 20_000, interval: 200 },
  );

/**
 * Dispatching returns before the journal is open, so the boot status is polled until it is
 * 'ready'.
 */
const open = async (dataKey: DataKey, accessMode: AccessMode) => {
  dispatchBootEvent({ type: 'key-obtained', dataKey, accessMode, unlocked: true });
  await expect.poll(() => currentBoot().status, { timeout: 45_000 }).toBe('ready');
};

beforeEach(async () => {
  await emptyDevice();
  // Only these three effects are acted on. The opening ones aren't awaited; their outcome shows in
  // the boot status.
  provideBootEffects((effect) => {
    if (effect.type === 'mark-unlocked') markUnlocked();
    if (effect.type === 'open-journal') void openJournalEffect(effect.dataKey);
    if (effect.type === 'reopen-journal') void reopenJournalEffect(effect.dataKey);
  });
});
afterEach(async () => {
  // Locks before the mocks are restored, and before the next test empties the device.
  await sessionLock.lock();
  vi.restoreAllMocks();
});

/** No journal opens until the room that is held back for this is given up. */
const fillDevice = async () => {
  // Simulates a full device without filling it. Messages to a worker that contain anything but
  // 'attach' are answered with a quota error, under the ids they came with, until something
  // removes the 'spare-room' file. From then on they go through to the real worker.
  await writeDeviceFile('spare-room', 'some');
  const removals = vi.spyOn(FileSystemDirectoryHandle.prototype, 'removeEntry');
  const send = Worker.prototype.postMessage;
  vi.spyOn(Worker.prototype, 'postMessage').mockImplementation(function (this: Worker, message) {
    // The spy still performs the removals; its calls only serve to show whether the spare file has
    // been given up.
    const isFull = removals.mock.calls.every(([name]) => name !== 'spare-room');
    const opens = Array.isArray(message) && message.some(({ op }) => op !== 'attach');
    if (!isFull || !opens) return send.call(this, message);
    const replies = message.map(({ id }) => ({ id, ok: false, error: 'QuotaExceededError: full' }));
    this.dispatchEvent(new MessageEvent('message', { data: replies }));
  });
};

test('a journal that disappears while it is locked does not come back as an empty one', async () => {
  await open(await setUpPinJournal('1234'), 'pin');
  await lockJournalNow();
  const root = await navigator.storage.getDirectory();
  // The PIN still unlocks, since only the pool directory of the database is removed. The reopening
  // has to notice the loss.
  await root.removeEntry(poolDirectoryName(JOURNAL_FILE_NAME), { recursive: true });
  const reopening = reopenAfterUnlock(await unlockWithPin('1234', noCheck));
  await expect(reopening).rejects.toThrow('missing or empty');
  expect(currentBoot()).toMatchObject({ status: 'error', failure: 'unreadable' });
}, 60_000);

test('what was written is there again after a lock, and after a change of the way in', async () => {
  await open(await setUpPinJournal('1234'), 'pin');
  // A second set-up is refused while a journal exists, so it can't replace the first one's key.
  await expect(setUpPassphraseJournal('another one')).rejects.toBeInstanceOf(
    JournalAlreadyExistsError,
  );
  const id = await journal.entries.upsertEntry({
    epochDay: todayEpochDay(),
    mood: 4,
    note: 'kept safe',
  });
  // Made but never confirmed, so it is stored only as the pending key.
  const recoveryKey = await makeRecoveryKey(sessionLock.key.current!, noCheck);

  await lockJournalNow();
  expect(sessionLock.key.current).toBeUndefined();
  // A wrong PIN is rejected and leaves the right one working, as the next line shows.
  await expect(unlockWithPin('4321', noCheck)).rejects.toBeInstanceOf(DecryptionFailedError);
  await reopenAfterUnlock(await unlockWithPin('1234', noCheck));
  expect(await journal.entries.getEntry(id)).toMatchObject({ note: 'kept safe' });

  await applyAccessModeChange('passphrase', 'a longer secret', noCheck);
  await lockJournalNow();
  await expect(unlockWithPin('1234', noCheck)).rejects.toThrow('unlocked by passphrase');
  // A key that was never typed back doesn't outlive the change.
  await expect(unlockWithRecoveryKey(recoveryKey, noCheck)).rejects.toThrow('no recovery key');
  // From here the reopening succeeds only if it frees the spare room and tries again.
  await fillDevice();
  await reopenAfterUnlock(await unlockWithPassphrase('a longer secret'));
  expect(await journal.entries.getEntry(id)).toMatchObject({ note: 'kept safe' });

  await applyAccessModeChange('unlocked', '', noCheck);
  // The mode asked for was 'unlocked', but here it ends as 'device-bound', with a keystore to
  // match.
  expect(currentBoot().accessMode).toBe('device-bound');
  expect(await deviceBoundKeystoreExists()).toBe(true);
}, 60_000);
