/** A journal on the web that opens without a secret: whoever can use this browser can read it. */
import { aesGcmDecrypt, aesGcmEncrypt } from '#lib/data/rules/sealedBytes.ts';
import { DeviceBoundKeyUnavailableError, deviceKeyRecord } from './deviceKeyDatabase.ts';
import {
  deviceBoundFileExists,
  DeviceBoundMetadataUnreadableError,
  readDeviceBoundWrap,
  removeDeviceBoundFile,
  writeDeviceBoundWrap,
  type DeviceBoundWrap,
} from './deviceKeyFile.ts';
import { setUpNewJournal } from './journalPresence.ts';
import { handOverKey, newDataKey, type DataKey } from './keyWrapping.ts';
import type { Check } from './unlockGuard.ts';

export { deleteDeviceKeyDatabase, DeviceBoundKeyUnavailableError } from './deviceKeyDatabase.ts';
export { deviceBoundFileExists as deviceBoundKeystoreExists } from './deviceKeyFile.ts';

const deviceKey = deviceKeyRecord('journal-device-key');

/**
 * Uses the stored key again where there is one, because a wrap already sealed under it could not
 * be opened with a new one. A new key is saved before it is returned, so no wrap is written for a
 * key that was not kept.
 */
const obtainDeviceKey = async () => {
  const stored = await deviceKey.load();
  if (stored) return stored;
  const algorithm = { name: 'AES-GCM', length: 256 };
  // The false makes the key not extractable: scripts can use it for encrypting and decrypting but
  // can't export its bytes.
  const made = await crypto.subtle.generateKey(algorithm, false, ['encrypt', 'decrypt']);
  await deviceKey.save(made);
  return made;
};

const sealUnderDeviceKey = async (dataKey: DataKey): Promise<DeviceBoundWrap> => {
  const { nonce, ciphertext } = await aesGcmEncrypt(await obtainDeviceKey(), dataKey);
  return { nonce, wrappedKey: ciphertext };
};

/**
 * setUpNewJournal looks for an existing journal under the credential lock before this callback
 * runs, so a new data key is made only for a device without one.
 */
export const setUpDeviceBoundJournal = (): Promise<DataKey> =>
  setUpNewJournal(async () => {
    const dataKey = newDataKey();
    return handOverKey(dataKey, async () =>
      writeDeviceBoundWrap(await sealUnderDeviceKey(dataKey)),
    );
  });

/**
 * Sealing takes time, so check runs after it and goes along to the write as well; it throws if a
 * credential changed meanwhile. A device key made on the way stays stored, and the next attempt
 * uses it.
 */
export const addDeviceBoundWrap = async (dataKey: DataKey, check: Check) => {
  const wrap = await sealUnderDeviceKey(dataKey);
  check();
  await writeDeviceBoundWrap(wrap, check);
};

/**
 * Only unreadable metadata is translated into the error that unlocking reports; a failure to read
 * storage passes through unchanged.
 */
const readWrapForUnlock = async () => {
  try {
    return await readDeviceBoundWrap();
  } catch (error) {
    if (!(error instanceof DeviceBoundMetadataUnreadableError)) throw error;
    throw new DeviceBoundKeyUnavailableError(
      'the stored device-bound journal metadata is unreadable',
    );
  }
};

export const unlockDeviceBound = async (): Promise<DataKey> => {
  const wrap = await readWrapForUnlock();
  if (!wrap) {
    throw new DeviceBoundKeyUnavailableError('there is no device-bound journal metadata to unlock');
  }
  // Loads and doesn't create: a fresh key could not open this wrap and would hide that the old one
  // is gone.
  const key = await deviceKey.load();
  if (!key) {
    throw new DeviceBoundKeyUnavailableError(
      'the browser no longer has the local key this journal was tied to',
    );
  }
  try {
    // AES-GCM verifies what it decrypts, so a wrong key or altered bytes end in the catch and not
    // in a wrong data key.
    return await aesGcmDecrypt(key, wrap.nonce, wrap.wrappedKey);
  } catch (error) {
    throw new DeviceBoundKeyUnavailableError(
      'the browser refused to use its stored device-bound key',
      { cause: error },
    );
  }
};

/** Succeeds only when both halves are seen to be gone. */
export const removeDeviceBoundKey = async () => {
  // The key goes first. If it can't be removed, the file stays, and the two halves still match.
  await deviceKey.remove();
  const keyIsLeft = (await deviceKey.load()) !== null;
  if (!keyIsLeft) await removeDeviceBoundFile();
  // An unreadable file counts as present here, so it makes the removal fail too.
  if (keyIsLeft || (await deviceBoundFileExists())) {
    throw new Error('device-bound journal key material is still present');
  }
};
