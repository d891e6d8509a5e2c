/** The passphrase as a way into the journal. */
import { claimCredentialChange } from '../keys/credentialLock.ts';
import { setUpNewJournal } from '../keys/journalPresence.ts';
import { readKeystore, writeKeystore } from '../keys/keystoreFile.ts';
import { KeystoreUnreadableError } from '../keys/keystoreFormat.ts';
import {
  addKeystoreWrap,
  createKeystore,
  handOverKey,
  openKeystore,
  rewrapKeystore,
  sameBytes,
  type DataKey,
  type KeystoreMetadata,
} from '../keys/keyWrapping.ts';
import { withoutPendingRecoveryKey } from '../recovery/recoveryKey.ts';
import type { Check } from '../keys/unlockGuard.ts';

/** Screens refuse a shorter new passphrase; an old one of any length still opens the journal. */
export const MIN_PASSPHRASE_LENGTH = 8;

export const setUpPassphraseJournal = (passphrase: string): Promise<DataKey> =>
  setUpNewJournal(async () => {
    const { metadata, dataKey } = await createKeystore(passphrase);
    return handOverKey(dataKey, () => writeKeystore(metadata));
  });

export const addPassphraseWrap = async (dataKey: Uint8Array, passphrase: string, check: Check) => {
  const metadata = await addKeystoreWrap(dataKey, passphrase);
  check();
  await writeKeystore(metadata, check);
};

export const openKeystoreForUnlock = async (secret: string) => {
  const metadata = await readKeystore();
  if (!metadata) {
    throw new KeystoreUnreadableError(
      'no keystore to unlock - boot decides setup vs unlock before calling this',
    );
  }
  const { secretSource } = metadata;
  if (secretSource !== 'passphrase') {
    throw new KeystoreUnreadableError(
      `this journal is unlocked by ${secretSource}, not by a passphrase`,
    );
  }
  return { metadata, ...(await openKeystore(metadata, secret)) };
};

export const unlockWithPassphrase = async (passphrase: string): Promise<DataKey> => {
  const { metadata, dataKey, rawSpelling } = await openKeystoreForUnlock(passphrase);
  if (rawSpelling) await rewrapPassphraseNfc(metadata, dataKey, passphrase);
  return dataKey;
};

export const checkPassphrase = async (passphrase: string): Promise<DataKey> =>
  (await openKeystoreForUnlock(passphrase)).dataKey;

/** Leaves a keystore alone that somebody wrote since it was read. */
export const rewrapPassphraseNfc = async (
  read: KeystoreMetadata,
  dataKey: Uint8Array,
  passphrase: string,
) => {
  try {
    const rewrapped = await addKeystoreWrap(dataKey, passphrase, read.params);
    await claimCredentialChange(async () => {
      const stored = await readKeystore();
      if (stored && sameBytes(stored.salt, read.salt)) await writeKeystore(rewrapped);
    });
  } catch (error) {
    console.warn('could not rewrap the passphrase under its NFC form', error);
  }
};

export const changePassphrase = (oldPassphrase: string, newPassphrase: string) =>
  claimCredentialChange(async () => {
    const stored = await readKeystore();
    if (!stored) throw new Error('no keystore to rewrap');
    const rewrapped = await rewrapKeystore(stored, oldPassphrase, newPassphrase);
    await withoutPendingRecoveryKey(() => writeKeystore(rewrapped));
  });
