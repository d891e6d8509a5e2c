import { expect, test } from 'vitest';
import { describeAccessMode, offeredAccessModes } from './accessModeTexts.ts';
import { chooserBackToDetail, chooserDetail, chooserToSecret } from './chooserStage.ts';

test('a device offers the ways that it can keep, without the one in force', () => {
  const web = { native: false, biometricAvailable: false, current: null };
  expect(offeredAccessModes(web)).toEqual(['device-bound', 'pin', 'passphrase']);
  expect(offeredAccessModes({ ...web, current: 'pin' })).toEqual(['device-bound', 'passphrase']);
  expect(offeredAccessModes({ ...web, biometricAvailable: true })).toContain('biometric');
  const phone = { native: true, biometricAvailable: true, current: null };
  expect(offeredAccessModes(phone)).toEqual(['device-bound', 'unlocked', 'pin', 'passphrase']);
});

test('a key that only a browser holds locks nothing, and is called so', () => {
  const unlocked = describeAccessMode('unlocked', true);
  expect(describeAccessMode('device-bound', false)).toBe(unlocked);
  expect(describeAccessMode('device-bound', true)).not.toBe(unlocked);
  expect(describeAccessMode('pin')).toMatch(/^4/);
});

test('only a PIN and a passphrase have a screen for the secret', () => {
  const biometric = chooserDetail('biometric');
  expect(chooserToSecret(biometric)).toBe(biometric);
  const secret = chooserToSecret(chooserDetail('pin'));
  expect(secret).toEqual({ screen: 'secret', mode: 'pin' });
  expect(chooserBackToDetail(secret)).toEqual(chooserDetail('pin'));
  expect(chooserBackToDetail({ screen: 'list' })).toEqual({ screen: 'list' });
});
