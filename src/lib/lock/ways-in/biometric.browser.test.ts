import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { isOnErrand } from '#lib/shell/errands.ts';
import { emptyDevice } from '../../../../test/device.ts';
import {
  addBiometricWrap,
  biometricUnlockAvailable,
  setUpBiometricJournal,
  unlockWithBiometric,
} from './biometric.ts';
import { readKeystoreText } from '../keys/keystoreFile.ts';
import { setUpPassphraseJournal } from './passphrase.ts';
import { noCheck } from '../keys/unlockGuard.ts';

/** The browser's stand-in for a fingerprint reader. */
const devtools = cdp() as unknown as {
  send(command: string, options?: object): Promise<{ authenticatorId: string }>;
};

let authenticatorId: string | undefined;

const plugIn = async (options: object = {}) => {
  ({ authenticatorId } = await devtools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      ctap2Version: 'ctap2_1',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
      hasPrf: true,
      automaticPresenceSimulation: true,
      ...options,
    },
  }));
};

beforeEach(async () => {
  await emptyDevice();
  await devtools.send('WebAuthn.enable');
});
afterEach(() => {
  vi.restoreAllMocks();
  return devtools.send('WebAuthn.disable');
});

test('a fingerprint makes a journal and opens it again', async () => {
  await plugIn();
  // While the device asks, the page may be hidden: nobody has left then.
  const onErrand: boolean[] = [];
  const watched = (name: 'create' | 'get') => {
    const ask = navigator.credentials[name].bind(navigator.credentials);
    vi.spyOn(navigator.credentials, name).mockImplementation((options?: object) => {
      onErrand.push(isOnErrand());
      return ask(options);
    });
  };
  watched('create');
  watched('get');
  expect(await biometricUnlockAvailable()).toBe(true);
  const dataKey = await setUpBiometricJournal();
  expect(await unlockWithBiometric()).toEqual(dataKey);
  expect([...new Set(onErrand), isOnErrand()]).toEqual([true, false]);

  await devtools.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false });
  await expect(unlockWithBiometric()).rejects.toMatchObject({
    name: 'BiometricUnavailableError',
    message: expect.stringMatching(/^the authenticator did not release a secret: ./),
  });
});

test('an authenticator that keeps no secret leaves the old way in as it was', async () => {
  await plugIn({ hasPrf: false });
  const dataKey = await setUpPassphraseJournal('a long secret');
  const before = await readKeystoreText();
  await expect(addBiometricWrap(dataKey, noCheck)).rejects.toThrow('(no PRF)');
  expect(await readKeystoreText()).toBe(before);
  await expect(unlockWithBiometric()).rejects.toThrow(
    'this journal is unlocked by passphrase, not by a biometric',
  );
});
