/*
 * Checks the rules that turn what lies on a device into a boot outcome and an access mode. Each
 * table row changes a few findings of an empty device, and the same survey goes through both
 * resolvers, so the two answers can't drift apart unnoticed.
 */
import { expect, test } from 'vitest';
import { resolveAccessMode, resolveAndroidAccess, resolveWebAccess } from './accessMode.ts';

const emptyBrowser = {
  keystoreSecretSource: null,
  deviceBoundKeystoreExists: false,
  legacyStoragePresent: false,
  journalPresent: false,
} as const;

// Each row holds the changed findings, the outcome and the mode. The last one shows that old
// storage outranks a PIN in the outcome, while the mode is still 'pin'.
test.each([
  [{}, 'needs-setup', null],
  [{ journalPresent: true }, 'needs-recovery', null],
  [{ deviceBoundKeystoreExists: true }, 'auto-unlock', 'device-bound'],
  [{ keystoreSecretSource: 'pin', deviceBoundKeystoreExists: true }, 'needs-unlock', 'pin'],
  [{ keystoreSecretSource: 'unreadable', deviceBoundKeystoreExists: true }, 'needs-recovery', null],
  [{ keystoreSecretSource: 'pin', legacyStoragePresent: true }, 'legacy-refused', 'pin'],
] as const)('a browser with %o: %s', (found, outcome, mode) => {
  const survey = { ...emptyBrowser, ...found };
  expect(resolveWebAccess(survey)).toBe(outcome);
  expect(resolveAccessMode(survey)).toBe(mode);
});

const emptyPhone = {
  keystoreSecretSource: null,
  nativeDeviceKeyExists: false,
  plaintextJournalPresent: false,
  journalPresent: false,
} as const;

// Where `nativeDeviceKeyAuthRequired` is left out it counts as true, so a bare device key needs
// authentication.
test.each([
  [{}, 'needs-setup', null],
  [{ plaintextJournalPresent: true, journalPresent: true }, 'plaintext-error', null],
  [{ journalPresent: true }, 'needs-recovery', null],
  [{ nativeDeviceKeyExists: true }, 'needs-authentication', 'device-bound'],
  [{ nativeDeviceKeyExists: true, nativeDeviceKeyAuthRequired: false }, 'auto-unlock', 'unlocked'],
  [{ keystoreSecretSource: 'pin', nativeDeviceKeyExists: true }, 'needs-unlock', 'pin'],
  [{ keystoreSecretSource: 'unreadable', nativeDeviceKeyExists: true }, 'needs-recovery', null],
] as const)('a phone with %o: %s', (found, outcome, mode) => {
  const survey = { ...emptyPhone, ...found };
  expect(resolveAndroidAccess(survey)).toBe(outcome);
  // The mode resolver knows the phone's own key under the browser's field name, so it is passed on
  // under that one.
  const deviceBoundKeystoreExists = survey.nativeDeviceKeyExists;
  expect(resolveAccessMode({ ...survey, deviceBoundKeystoreExists })).toBe(mode);
});
