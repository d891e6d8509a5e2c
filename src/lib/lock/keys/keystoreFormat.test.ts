/*
 * Checks the keystore's text form in both directions: what is read and written back, what is
 * refused and with which message. The cases grow out of one valid passphrase keystore, to which
 * each adds or changes a few fields before it goes through parseKeystore. Round trips compare the
 * exact text, so the order of fields counts as well as their values. The last test holds the
 * recovery file's reader against the same data, since both formats share the code that reads a key
 * wrap.
 */
import { expect, test } from 'vitest';
import { parseKeystore, serializeKeystore } from './keystoreFormat.ts';
import { parseRecoveryWrap } from './recoveryFiles.ts';

const params = { memorySize: 49152, iterations: 2, parallelism: 1, hashLength: 32 };
const wrap = { kdf: 'argon2id', params, salt: 'AQID', nonce: 'BAUG', wrappedKey: 'BwgJ' };
/**
 * The kdf is taken out so that it can be put back behind version. JSON.stringify keeps the order
 * of insertion, and this object has to list its fields just as serializeKeystore does.
 */
const { kdf, ...rest } = wrap;
const passphrase = { version: 2, kdf, secretSource: 'passphrase', ...rest };

test.each([
  ['a passphrase', passphrase],
  ['a PIN', { ...passphrase, secretSource: 'pin', pinBinding: 'keystore' }],
  [
    'a fingerprint',
    { ...passphrase, secretSource: 'biometric', credentialId: 'CgsM', prfSalt: 'DQ4P' },
  ],
])('a keystore under %s is written as it was read', (_, stored) => {
  const text = JSON.stringify(stored);
  expect(serializeKeystore(parseKeystore(text))).toBe(text);
});

test('a keystore of the first version is read, and written as the second', () => {
  // The first version names no secret source, which is read as passphrase. Its pinBinding is
  // dropped on the way, because only a PIN keystore keeps one.
  const stored = JSON.stringify({ version: 1, ...wrap, pinBinding: 'browser' });
  expect(serializeKeystore(parseKeystore(stored))).toBe(JSON.stringify(passphrase));
});

const range = 'keystore file has KDF parameters outside the supported range';

test.each([
  ['null', 'keystore file is not JSON'],
  ['[]', 'keystore file is not JSON'],
  ['{"version":', 'keystore file is not JSON'],
  [{ version: '2' }, 'keystore format version 2 is not one this build reads (1, 2)'],
  [
    { secretSource: 'device-bound' },
    'keystore names a secret source this build does not have: device-bound',
  ],
  [{ kdf: 'scrypt' }, 'keystore file is missing fields'],
  [{ nonce: undefined }, 'keystore file is missing fields'],
  [{ params: { ...params, parallelism: undefined } }, 'keystore file has no usable KDF parameters'],
  [{ params: { ...params, memorySize: 65537 } }, range],
  [{ params: { ...params, hashLength: 16 } }, range],
  [{ params: { ...params, iterations: 2.5 } }, range],
  [{ salt: 'A' }, 'keystore file has unreadable base64'],
  [
    { secretSource: 'biometric', credentialId: 'CgsM' },
    'a biometric keystore is missing its credential id or PRF salt',
  ],
  [
    { secretSource: 'pin', pinBinding: 'cloud' },
    'keystore names a PIN binding this build does not have: cloud',
  ],
])('a keystore with %o is refused', (fault, message) => {
  // A string stands for the whole file, while an object is laid over the valid keystore. A field
  // set to undefined disappears, as JSON.stringify leaves it out, and that is how the cases with
  // missing fields are made.
  const text = typeof fault === 'string' ? fault : JSON.stringify({ ...passphrase, ...fault });
  expect(() => parseKeystore(text)).toThrow(
    expect.objectContaining({ name: 'KeystoreUnreadableError', message }),
  );
});

test('a keystore that could never be opened again is not written', () => {
  // The binding is missing in this text, so parsing fills in browser. The next line has to take it
  // away again to reach the refusal.
  const pin = parseKeystore(JSON.stringify({ ...passphrase, secretSource: 'pin' }));
  expect(() => serializeKeystore({ ...pin, pinBinding: undefined })).toThrow('has to name the key');
  expect(() => serializeKeystore({ ...pin, secretSource: 'biometric' })).toThrow('PRF salt');
});

test('a recovery file is told from a keystore', () => {
  // The keystore is turned away by its version, 2 instead of 1, before its fields are looked at.
  // The second case passes the version check and fails on the numeric salt, which shows that the
  // shared reader uses the recovery file's own error class and wording.
  expect(() => parseRecoveryWrap(JSON.stringify(passphrase))).toThrow(
    'recovery file version 2 is not one this build reads',
  );
  expect(() => parseRecoveryWrap(JSON.stringify({ ...wrap, version: 1, salt: 4 }))).toThrow(
    expect.objectContaining({
      name: 'RecoveryWrapUnreadableError',
      message: 'the recovery file is missing fields',
    }),
  );
});
