import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import {
  deviceFileNames,
  emptyDevice,
  enterPhone,
  writeDeviceFile,
} from '../../../../test/device.ts';
import { journalExists, JournalAlreadyExistsError } from '../keys/journalPresence.ts';
import type { KeystorePlugin } from '../keys/keystoreBridge.ts';
import { readKeystore, readKeystoreText, writeKeystore } from '../keys/keystoreFile.ts';
import { serializeKeystore } from '../keys/keystoreFormat.ts';
import { addKeystoreWrap, createKeystore } from '../keys/keyWrapping.ts';
import {
  changePassphrase,
  checkPassphrase,
  setUpPassphraseJournal,
  unlockWithPassphrase,
} from './passphrase.ts';
import { makeRecoveryKey, recoveryKeyFileState } from '../recovery/recoveryKey.ts';
import { noCheck } from '../keys/unlockGuard.ts';

beforeEach(emptyDevice);
afterEach(() => vi.unstubAllGlobals());

const passphrase = 'żółta łódź';
/** The same letters, as some keyboards spell them. */
const spelledApart = passphrase.normalize('NFD');

test('of two setups at once one makes the journal, and only its passphrase opens it', async () => {
  const [first, second] = await Promise.allSettled([
    setUpPassphraseJournal(passphrase),
    setUpPassphraseJournal('another one'),
  ]);
  expect(second).toMatchObject({ reason: expect.any(JournalAlreadyExistsError) });
  expect(first).toMatchObject({ value: await unlockWithPassphrase(spelledApart) });
  for (const wrong of ['another one', 'żółta łódż', '']) {
    await expect(unlockWithPassphrase(wrong)).rejects.toBeInstanceOf(DecryptionFailedError);
  }
});

test('a write that was called off leaves what was there', async () => {
  const { metadata } = await createKeystore(passphrase);
  /** Holds when the write begins, and not any more when it is to take effect. */
  const overtaken = () => {
    let calls = 0;
    return () => {
      if ((calls += 1) === 2) throw new Error('overtaken');
    };
  };
  await expect(writeKeystore(metadata, overtaken())).rejects.toThrow('overtaken');
  expect(await journalExists()).toBe(false);

  const dataKey = await setUpPassphraseJournal(passphrase);
  await expect(writeKeystore(metadata, overtaken())).rejects.toThrow('overtaken');
  expect(await checkPassphrase(passphrase)).toEqual(dataKey);
});

test('a change needs the old passphrase, and drops a recovery key nobody confirmed', async () => {
  const dataKey = await setUpPassphraseJournal(passphrase);
  await makeRecoveryKey(dataKey, noCheck);
  const before = await readKeystoreText();
  await expect(changePassphrase('wrong', 'a new one')).rejects.toBeInstanceOf(
    DecryptionFailedError,
  );
  expect(await readKeystoreText()).toBe(before);
  expect(await recoveryKeyFileState()).toEqual({ active: false, pending: true });

  await changePassphrase(spelledApart, 'a new one');
  expect(await checkPassphrase('a new one')).toEqual(dataKey);
  await expect(checkPassphrase(passphrase)).rejects.toBeInstanceOf(DecryptionFailedError);
  expect(await recoveryKeyFileState()).toEqual({ active: false, pending: false });
});

test('a keystore in another spelling opens as typed, and in every spelling from then on', async () => {
  const dataKey = crypto.getRandomValues(new Uint8Array(32));
  const params = { memorySize: 1024, iterations: 1, parallelism: 1, hashLength: 32 };
  // A PIN's secret is taken as it is spelled; that is how an older build left a passphrase.
  const asSpelled = await addKeystoreWrap(dataKey, spelledApart, params, 'pin');
  await writeKeystore({ ...asSpelled, secretSource: 'passphrase' });

  await expect(unlockWithPassphrase(passphrase)).rejects.toBeInstanceOf(DecryptionFailedError);
  expect(await checkPassphrase(spelledApart)).toEqual(dataKey);
  expect((await readKeystore())!.salt).toEqual(asSpelled.salt);
  expect(await unlockWithPassphrase(spelledApart)).toEqual(dataKey);
  expect(await unlockWithPassphrase(passphrase)).toEqual(dataKey);
  const rewrapped = await readKeystore();
  expect(rewrapped!.params).toEqual(params);
  expect(rewrapped!.salt).not.toEqual(asSpelled.salt);
});

test('a phone takes the keystore of an older build over, and loses it in no case', async () => {
  const { metadata, dataKey } = await createKeystore(passphrase);
  await writeDeviceFile('keystore.json', serializeKeystore(metadata));
  const keystore = enterPhone().plugins.Keystore as KeystorePlugin;
  vi.spyOn(keystore, 'adoptCredential').mockResolvedValueOnce({});
  expect(await checkPassphrase(passphrase)).toEqual(dataKey);
  expect(await deviceFileNames()).toContain('keystore.json');

  expect(await checkPassphrase(passphrase)).toEqual(dataKey);
  expect(await deviceFileNames()).not.toContain('keystore.json');
  // From now on a file that turns up means nothing.
  await writeDeviceFile('keystore.json', 'broken');
  await changePassphrase(passphrase, 'a new one');
  expect(await checkPassphrase('a new one')).toEqual(dataKey);
  expect(await deviceFileNames()).not.toContain('keystore.json');
});
