import { expect, test, vi } from 'vitest';
import { BiometricUnavailableError } from './biometric.ts';
import { claimCredentialChange } from '../keys/credentialLock.ts';
import { freshAuthenticationGuard, verifyCurrentAccess } from './reauthentication.ts';
import { noCheck, UnlockCancelledError } from '../keys/unlockGuard.ts';

const request = () => ({
  current: vi.fn(),
  readCredential: vi.fn(async () => 'the keystore'),
  authenticate: vi.fn(async () => {}),
  mutate: vi.fn(async () => 'changed'),
});

test('a change runs once, with a proof, and not again after it failed', async () => {
  const parts = request();
  parts.authenticate.mockRejectedValueOnce(new Error('wrong PIN'));
  parts.mutate.mockRejectedValueOnce(new Error('disk full'));
  const change = freshAuthenticationGuard(parts);

  await expect(change('0000')).rejects.toThrow('wrong PIN');
  expect(parts.mutate).not.toHaveBeenCalled();
  const second = change('1234');
  await expect(change('1234')).rejects.toBeInstanceOf(UnlockCancelledError);
  await expect(second).rejects.toThrow('disk full');
  await expect(change('1234')).rejects.toBeInstanceOf(UnlockCancelledError);
  expect(parts.mutate).toHaveBeenCalledOnce();

  expect(await freshAuthenticationGuard(request())()).toBe('changed');
});

test('a change is off as soon as anything has moved since it was asked for', async () => {
  const moves: ((parts: ReturnType<typeof request>) => unknown)[] = [
    // Another tab wrote a credential, before or while the person proved themselves.
    (parts) => parts.readCredential.mockResolvedValue('another keystore'),
    (parts) =>
      parts.authenticate.mockImplementation(async () => {
        parts.readCredential.mockResolvedValue('another keystore');
      }),
    (parts) =>
      parts.authenticate.mockImplementation(async () => {
        parts.current.mockImplementation(() => {
          throw new UnlockCancelledError();
        });
      }),
    () => claimCredentialChange(async () => {}),
  ];
  for (const move of moves) {
    const parts = request();
    const change = freshAuthenticationGuard(parts);
    await move(parts);
    await expect(change()).rejects.toBeInstanceOf(UnlockCancelledError);
    expect(parts.mutate).not.toHaveBeenCalled();
  }
});

const openKey = () => new Uint8Array(32).fill(7);

const proofs = {
  pin: async (secret: string) => (secret === '1234' ? openKey() : new Uint8Array(32)),
  passphrase: async () => openKey(),
  biometric: async () => openKey(),
  recovery: async () => openKey(),
  androidBiometric: async () => 'authenticated',
  androidScreenLock: async () => 'authenticated',
};

const answering = (androidBiometric: string, androidScreenLock = 'failed') => ({
  androidBiometric: async () => androidBiometric,
  androidScreenLock: async () => androidScreenLock,
});

test.each([
  ['a PIN', { mode: 'pin', secret: '1234' }, undefined],
  ['a PIN of another journal', { mode: 'pin', secret: '9999' }, UnlockCancelledError],
  ['a browser that opens by itself', { mode: 'device-bound' }, undefined],
  ['an open mode that browsers lack', { mode: 'unlocked' }, BiometricUnavailableError],
  ['a phone', { mode: 'device-bound', native: true }, undefined],
  [
    'a phone with a new fingerprint',
    { mode: 'device-bound', native: true, ...answering('biometricsChanged', 'authenticated') },
    undefined,
  ],
  [
    'a phone without a fingerprint',
    { mode: 'unlocked', native: true, ...answering('unenrolled', 'authenticated') },
    undefined,
  ],
  [
    'a phone without any lock',
    { mode: 'unlocked', native: true, ...answering('unenrolled', 'noDeviceCredential') },
    undefined,
  ],
  [
    'a phone that has lost its lock',
    { mode: 'device-bound', native: true, ...answering('unenrolled', 'noDeviceCredential') },
    BiometricUnavailableError,
  ],
  [
    'a cancelled prompt',
    { mode: 'unlocked', native: true, ...answering('cancelled') },
    UnlockCancelledError,
  ],
  [
    'a finger that failed',
    { mode: 'unlocked', native: true, ...answering('failed') },
    BiometricUnavailableError,
  ],
  [
    'a recovery key in place of the prompt',
    { mode: 'unlocked', native: true, secret: 'written', ...answering('failed') },
    undefined,
  ],
] as const)('the proof by %s', async (_, { mode, ...given }, refusal) => {
  const access = { native: false, secret: '', dataKey: openKey(), check: noCheck, ...given };
  const verified = verifyCurrentAccess({ ...access, mode, proofs: { ...proofs, ...given } });
  if (refusal) await expect(verified).rejects.toBeInstanceOf(refusal);
  else await verified;
  expect(access.dataKey).toEqual(openKey());
});
