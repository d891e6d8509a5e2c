/*
 * Follows recovery keys through their life on an emptied device: made, confirmed, replaced,
 * discarded and removed. A new key waits in the pending file until it is typed back or used to
 * unlock, and then takes over the active one. The tests look at both sides of this, at which typed
 * keys still open the shared data key and at which files remain. Failures halfway are played
 * through too: damaged files, a change that throws, a confirmation that was cut short and an
 * unlock that was overtaken.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { deviceFileNames, emptyDevice, writeDeviceFile } from '../../../../test/device.ts';
import { queueCredentialOperation } from '../keys/credentialLock.ts';
import { recoveryFiles } from '../keys/recoveryFiles.ts';
import {
  checkRecoveryKey,
  confirmPendingRecoveryKey,
  discardPendingRecoveryKey,
  makeRecoveryKey,
  openWithRecoveryKey,
  recoveryKeyFileState,
  removeRecoveryKey,
  RecoveryKeyAbsentError,
  RecoveryKeyNotPendingError,
  RecoveryWrapUnreadableError,
  unlockWithRecoveryKey,
  withoutPendingRecoveryKey,
} from './recoveryKey.ts';
import { noCheck, UnlockCancelledError } from '../keys/unlockGuard.ts';

const dataKey = crypto.getRandomValues(new Uint8Array(32));
const makeKey = () => makeRecoveryKey(dataKey, noCheck);
const opens = async (key: string) => {
  expect(await checkRecoveryKey(key, noCheck)).toEqual(dataKey);
};
const isRefused = (key: string) =>
  expect(checkRecoveryKey(key, noCheck)).rejects.toBeInstanceOf(DecryptionFailedError);

beforeEach(emptyDevice);
afterEach(() => vi.restoreAllMocks());

test('a new key counts at once beside the old one, and alone once it is confirmed', async () => {
  const first = await makeKey();
  // Lower case is accepted, so the typed text is normalised before use. Confirming the same key
  // again on the next line must succeed too, although nothing is pending any more.
  await confirmPendingRecoveryKey(first.toLowerCase());
  await confirmPendingRecoveryKey(first);
  const second = await makeKey();
  await opens(first);
  await opens(second);
  expect(await recoveryKeyFileState()).toEqual({ active: true, pending: true });
  // While the second key is pending, the first one simply doesn't fit it. After the takeover the
  // same call further down fails differently, because no key is waiting then.
  await expect(confirmPendingRecoveryKey(first)).rejects.toBeInstanceOf(DecryptionFailedError);

  // Opening the journal with it is as good as typing it back.
  expect(await unlockWithRecoveryKey(second, noCheck)).toEqual(dataKey);
  expect(await recoveryKeyFileState()).toEqual({ active: true, pending: false });
  await isRefused(first);
  await expect(confirmPendingRecoveryKey(first)).rejects.toBeInstanceOf(RecoveryKeyNotPendingError);

  const third = await makeKey();
  await discardPendingRecoveryKey();
  await isRefused(third);
  await removeRecoveryKey();
  await expect(checkRecoveryKey(second, noCheck)).rejects.toBeInstanceOf(RecoveryKeyAbsentError);
  expect(await deviceFileNames()).toEqual([]);
});

test('a damaged file hides no key that still fits', async () => {
  // The reader refuses version 2, so this file counts as unreadable. With no other wrap to try,
  // the check reports the damage rather than a wrong key.
  await writeDeviceFile('recovery-key.json', '{"version":2}');
  const typed = '00000-00000-00000-00000-00000';
  await expect(checkRecoveryKey(typed, noCheck)).rejects.toBeInstanceOf(
    RecoveryWrapUnreadableError,
  );
  await expect(confirmPendingRecoveryKey(typed)).rejects.toBeInstanceOf(RecoveryKeyNotPendingError);
  const key = await makeKey();
  // The damaged active file is still there; the key opens through the pending one. Once that is
  // broken as well, the state below reports neither.
  await opens(key);
  await writeDeviceFile('recovery-key-pending.json', 'broken');
  expect(await recoveryKeyFileState()).toEqual({ active: false, pending: false });
});

test('a change of credentials drops a waiting key, but only once it is complete', async () => {
  const key = await makeKey();
  // The change throws, so the pending key has to survive it. That the next call can still open the
  // journal with this key proves it.
  const failing = withoutPendingRecoveryKey(async () => {
    throw new Error('full');
  });
  await expect(failing).rejects.toThrow('full');
  // Whoever ends the app here still has a key that opens the journal.
  await withoutPendingRecoveryKey(async () =>
    expect(await openWithRecoveryKey(key, noCheck)).toEqual(dataKey),
  );
  expect(await deviceFileNames()).toEqual([]);
});

test('a confirmation that was cut short is finished later, when the lock is free', async () => {
  const key = await makeKey();
  const wrap = (await recoveryFiles.pending.read())!;
  // Having the same wrap in both files is the state left behind when the app stops after the
  // active file is written but before the pending one is removed.
  await recoveryFiles.active.write(wrap);
  const held = Promise.withResolvers<void>();
  // Keeps the credential lock busy so that the cleanup can't run yet. The state must already
  // report nothing pending, while both files are still there.
  const holding = queueCredentialOperation(() => held.promise);
  expect(await recoveryKeyFileState()).toEqual({ active: true, pending: false });
  expect(await deviceFileNames()).toHaveLength(2);
  held.resolve();
  await holding;
  // Polling is needed because the cleanup runs on its own after the lock is free, and the test
  // holds no promise for it.
  await expect.poll(deviceFileNames).toEqual(['recovery-key.json']);
  await opens(key);
});

test('an unlock that was overtaken hands out no key and confirms none', async () => {
  const key = await makeKey();
  let asked = 0;
  const overtaken = () => {
    // The first two checks pass and the third throws, which places the cancellation after the data
    // key has been opened.
    if ((asked += 1) > 2) throw new UnlockCancelledError();
  };
  // Counts the arrays that are cleared on this thread; a worker has a Uint8Array of its own, which
  // the spy doesn't see.
  const fill = vi.spyOn(Uint8Array.prototype, 'fill');
  await expect(unlockWithRecoveryKey(key, overtaken)).rejects.toBeInstanceOf(UnlockCancelledError);
  // The derived key and the opened data key.
  expect(fill.mock.calls).toEqual([[0], [0]]);
  // The key is still pending, so an unlock that was cancelled must not have counted as typing it
  // back.
  expect(await recoveryKeyFileState()).toEqual({ active: false, pending: true });
});
