import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { emptyDevice, enterPhone } from '../../../../test/device.ts';
import { PROMPT_OUTCOME } from '../../../phone-shell/Keystore.ts';
import { applyAccessModeChange, setUpAccessMode } from './accessSetup.ts';
import { androidKeyAnswer, EMPTY_PROMPT } from '../keys/androidKey.ts';
import { nativeKeystore } from '../keys/keystoreBridge.ts';
import { readKeystore } from '../keys/keystoreFile.ts';
import { makeRecoveryWrap, recoveryFiles } from '../keys/recoveryFiles.ts';
import { sessionLock } from '../session/openJournal.ts';
import { setUpPinJournal, unlockWithPin } from './pin.ts';
import { makeRecoveryKey, recoveryKeyFileState } from '../recovery/recoveryKey.ts';
import { noCheck } from '../keys/unlockGuard.ts';
import type { DatabaseDriver } from '#lib/data/journal/journalStorage.ts';

beforeEach(emptyDevice);
afterEach(async () => {
  vi.restoreAllMocks();
  await sessionLock.lock();
  vi.unstubAllGlobals();
});

test('a phone that refuses the key leaves the PIN, and takes its place only when it holds the key', async () => {
  const { memory } = enterPhone();
  const dataKey = await setUpPinJournal('1234');
  sessionLock.adopt(dataKey, { close: async () => {} } as DatabaseDriver);
  await makeRecoveryKey(dataKey, noCheck);

  for (const refusal of ['cancelled', 'lockedOut', 'noDeviceCredential']) {
    await memory.set(PROMPT_OUTCOME, refusal);
    await expect(applyAccessModeChange('device-bound', '', noCheck)).rejects.toThrow();
    expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
    expect(await recoveryKeyFileState()).toEqual({ active: false, pending: true });
  }

  await memory.delete(PROMPT_OUTCOME);
  await applyAccessModeChange('device-bound', '', noCheck);
  expect(await readKeystore()).toBeNull();
  expect(await recoveryKeyFileState()).toEqual({ active: false, pending: false });
  expect(await androidKeyAnswer(nativeKeystore, EMPTY_PROMPT)).toEqual({ kind: 'key', dataKey });
});

test('a new journal has no recovery key, though an erase was cut short and left one', async () => {
  for (const phone of [false, true]) {
    if (phone) enterPhone();
    await recoveryFiles.active.write(await makeRecoveryWrap(new Uint8Array(32), 'EARLIER'));
    await setUpPinJournal('1234');
    expect(await recoveryKeyFileState()).toEqual({ active: false, pending: false });
    await emptyDevice();
  }
});

test('a device without room for a journal says so at the first setup', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const full = new DOMException('', 'QuotaExceededError');
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw full;
  });
  expect(await setUpAccessMode('pin', '1234')).toBe('storage-full');
});
