import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { emptyDevice, enterPhone, writeDeviceFile } from '../../../../test/device.ts';
import { CredentialsBusyError } from '../keys/credentialLock.ts';
import { deleteDeviceKeyDatabase } from '../keys/deviceKey.ts';
import { readKeystore, readKeystoreText } from '../keys/keystoreFile.ts';
import { readAndroidPinAccounting } from '../session/lockTimingBridge.ts';
import { setUpPassphraseJournal } from './passphrase.ts';
import {
  addPinWrap,
  changePin,
  checkPin,
  pinEnvironment,
  removePinBindings,
  setUpPinJournal,
  unlockWithPin,
} from './pin.ts';
import { browserPinBinding } from './pinBinding.ts';
import { noCheck, UnlockCancelledError } from '../keys/unlockGuard.ts';

beforeEach(emptyDevice);
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const isWrong = (pin: string) =>
  expect(checkPin(pin, noCheck)).rejects.toBeInstanceOf(DecryptionFailedError);
const isUnbound = { name: 'DeviceBindingUnavailableError' };
describe.each(['a browser', 'a phone'])('in %s', (place) => {
  test('a PIN opens its journal on this device only, and can be changed', async () => {
    if (place === 'a phone') enterPhone();
    const dataKey = await setUpPinJournal('1234');
    expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
    await isWrong('4321');
    const binding = await pinEnvironment().binding.read();
    await expect(changePin('4321', '0000')).rejects.toBeInstanceOf(DecryptionFailedError);
    await changePin('1234', '0000');
    expect(await pinEnvironment().binding.read()).toBe(binding);
    expect(await checkPin('0000', noCheck)).toEqual(dataKey);
    await isWrong('1234');

    await removePinBindings();
    await expect(unlockWithPin('0000', noCheck)).rejects.toMatchObject(isUnbound);
  });

  test('a forgotten PIN opens the journal until another has taken its place', async () => {
    if (place === 'a phone') enterPhone();
    const dataKey = await setUpPinJournal('1234');
    let asked = 0;
    const overtaken = () => {
      if ((asked += 1) > 1) throw new UnlockCancelledError();
    };
    await expect(addPinWrap(dataKey, '9999', overtaken)).rejects.toThrow(UnlockCancelledError);
    expect(await checkPin('1234', noCheck)).toEqual(dataKey);
    await addPinWrap(dataKey, '9999', noCheck);
    expect(await checkPin('9999', noCheck)).toEqual(dataKey);
    await isWrong('1234');
  });
});

test('PINs that several tabs try at the same moment are one try, even if one is right', async () => {
  const start = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(start);
  const dataKey = await setUpPinJournal('1234');
  await isWrong('0000');
  const tries = await Promise.allSettled(
    ['1111', '2222', '1234'].map((pin) => unlockWithPin(pin, noCheck)),
  );
  const refusals = tries.map((result) => result.status === 'rejected' && result.reason.name);
  expect(refusals).toEqual(['DecryptionFailedError', 'PinWaitError', 'PinWaitError']);
  expect(JSON.parse(localStorage.getItem('tavelind-pin-attempts')!).wrongAttempts).toBe(2);

  clock.mockReturnValue(start + 1000);
  expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
  expect(localStorage.getItem('tavelind-pin-attempts')).toBeNull();
});

test.each(['123', '12345', '12a4', '١٢٣٤', '1234\n'])('%j is no PIN', async (pin) => {
  await expect(setUpPinJournal(pin)).rejects.toThrow('a PIN is exactly 4 digits');
  await expect(browserPinBinding().read()).rejects.toMatchObject(isUnbound);
});

test('an open journal gets a PIN, whatever became of its old way in', async () => {
  const dataKey = await setUpPassphraseJournal('a long secret');
  await addPinWrap(dataKey, '1234', noCheck);
  expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
  await isWrong('0000');
  await deleteDeviceKeyDatabase();
  await addPinWrap(dataKey, '5678', noCheck);
  expect(localStorage.getItem('tavelind-pin-attempts')).toBeNull();
  expect(await unlockWithPin('5678', noCheck)).toEqual(dataKey);
  await writeDeviceFile('keystore.json', '{"version":3}');
  await addPinWrap(dataKey, '9999', noCheck);
  expect(await unlockWithPin('9999', noCheck)).toEqual(dataKey);
});

test('a PIN whose device key went with the browser data says so', async () => {
  await setUpPinJournal('1234');
  await deleteDeviceKeyDatabase();
  await expect(unlockWithPin('1234', noCheck)).rejects.toMatchObject(isUnbound);
  await writeDeviceFile(
    'keystore.json',
    JSON.stringify({ ...JSON.parse((await readKeystoreText())!), pinBinding: 'keystore' }),
  );
  await expect(unlockWithPin('1234', noCheck)).rejects.toThrow(
    "this journal's PIN is bound to a key store this platform does not have (keystore)",
  );
});

test('a phone moves a PIN that an older build bound to the browser, but only at the gate', async () => {
  const dataKey = await setUpPinJournal('1234');
  enterPhone();
  expect(await checkPin('1234', noCheck)).toEqual(dataKey);
  expect((await readKeystore())!.pinBinding).toBe('browser');
  expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
  expect((await readKeystore())!.pinBinding).toBe('keystore');
  await expect(browserPinBinding().read()).rejects.toMatchObject(isUnbound);
  expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
});

test('a phone counts every try that did not end well, and makes the next one wait', async () => {
  enterPhone();
  const dataKey = await setUpPinJournal('1234');
  await isWrong('0000');
  let asked = 0;
  const overtaken = () => {
    if ((asked += 1) > 2) throw new UnlockCancelledError();
  };
  await expect(unlockWithPin('1234', overtaken)).rejects.toBeInstanceOf(UnlockCancelledError);
  const { wrongAttempts, remainingMs } = await readAndroidPinAccounting();
  expect(wrongAttempts).toBe(2);
  expect(remainingMs).toBeGreaterThan(0);
  await expect(unlockWithPin('1234', noCheck)).rejects.toBeInstanceOf(CredentialsBusyError);

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + remainingMs });
  expect(await unlockWithPin('1234', noCheck)).toEqual(dataKey);
  const mirrored = { wrongAttempts: 2, acceptingFrom: 0 };
  expect(await readAndroidPinAccounting(mirrored)).toEqual({ wrongAttempts: 0, remainingMs: 0 });
});
