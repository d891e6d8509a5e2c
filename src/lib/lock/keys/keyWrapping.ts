/**
 * The journal's data key is never stored as it is. Each way into the journal keeps it wrapped:
 * sealed under a key that is derived from a secret which only the person or the device has.
 */
import {
  aesGcmDecrypt,
  aesGcmEncrypt,
  DecryptionFailedError,
} from '#lib/data/rules/sealedBytes.ts';
import { kdfParamsFor, type Argon2idParams } from './credentialConsumers.ts';
import { deriveArgon2idKey, randomSalt } from './keyDerivation.ts';

export type DataKey = Uint8Array<ArrayBuffer>;

/**
 * Counted in bytes, which makes it a 256-bit key; newDataKey fills that many with random values.
 */
export const DATA_KEY_LENGTH = 32;
const SHORTEST_SALT = 8;
export const KEYSTORE_FORMAT_VERSION = 2;
/**
 * Typed as unknown so that includes can take the version field straight from parsed JSON, before
 * anything has checked its type.
 */
export const READABLE_KEYSTORE_VERSIONS: readonly unknown[] = [1, 2];
export const SECRET_SOURCES = ['passphrase', 'pin', 'biometric'] as const;
export const PIN_BINDING_KINDS = ['browser', 'keystore'] as const;

export type SecretSource = (typeof SECRET_SOURCES)[number];
export type PinBindingKind = (typeof PIN_BINDING_KINDS)[number];

/**
 * Holds what unwrapDataKey needs besides the secret. The salt and params have to be kept as they
 * were at wrapping time, since the same secret with a different salt or cost derives a different
 * key, and the nonce has to be the one that the encryption returned.
 */
export interface KeyWrap {
  readonly kdf: 'argon2id';
  readonly params: Argon2idParams;
  readonly salt: Uint8Array;
  readonly nonce: Uint8Array;
  readonly wrappedKey: Uint8Array;
}

export interface KeystoreMetadata extends KeyWrap {
  readonly version: typeof KEYSTORE_FORMAT_VERSION;
  readonly secretSource: SecretSource;
  readonly biometric?: { readonly credentialId: Uint8Array; readonly prfSalt: Uint8Array };
  readonly pinBinding?: PinBindingKind;
}

type KeystoreUse = 'setup' | 'add' | 'unlock' | 'change';

/** An authenticator's secret can't be chosen anew: changing it is adding another. */
const consumerOf = (source: SecretSource, use: KeystoreUse) =>
  `journal-${source}-${source === 'biometric' && use === 'change' ? 'add' : use}`;

export const newDataKey = (): DataKey => crypto.getRandomValues(new Uint8Array(DATA_KEY_LENGTH));

/** A flow hands its key out only when its last steps succeed, too; else the key is cleared. */
export const handOverKey = async (
  dataKey: DataKey,
  lastSteps: () => Promise<unknown>,
): Promise<DataKey> => {
  // The caller gets the same array back, not a copy. After a rejection its own reference to
  // dataKey therefore holds zeros and must not be used to encrypt anything.
  try {
    await lastSteps();
    return dataKey;
  } catch (error) {
    dataKey.fill(0);
    throw error;
  }
};

/**
 * Each call draws a fresh salt, so wrapping one data key twice under one secret still derives two
 * different wrapping keys. The data key is only read here; clearing it stays with the caller.
 */
export const wrapDataKey = async (
  dataKey: Uint8Array,
  secret: string,
  params: Argon2idParams,
): Promise<KeyWrap> => {
  const salt = randomSalt();
  const wrappingKey = await deriveArgon2idKey(secret, salt, params);
  try {
    const { nonce, ciphertext } = await aesGcmEncrypt(wrappingKey, dataKey);
    return { kdf: 'argon2id', params, salt, nonce, wrappedKey: ciphertext };
  } finally {
    wrappingKey.fill(0);
  }
};

/**
 * A salt that is too short ends in the same error class as a failed decryption, so callers need no
 * extra case for it. The params are used as stored: openKeystore and openRecoveryWrap both pass
 * them to kdfParamsFor before they come here.
 */
export const unwrapDataKey = async (wrap: KeyWrap, secret: string): Promise<DataKey> => {
  // Argon2id takes no shorter one; nothing was ever wrapped with it.
  if (wrap.salt.length < SHORTEST_SALT) throw new DecryptionFailedError();
  const wrappingKey = await deriveArgon2idKey(secret, wrap.salt, wrap.params);
  try {
    // The await has to stay. Without it the finally block would run as soon as the call returned
    // its promise, and could zero the wrapping key while the decryption still needed it.
    return await aesGcmDecrypt(wrappingKey, wrap.nonce, wrap.wrappedKey);
  } finally {
    wrappingKey.fill(0);
  }
};

/** Keyboards spell the same letters differently; only passphrases hold such letters. */
export const normalizeSecretSpelling = (secret: string, source: SecretSource) =>
  source === 'passphrase' ? secret.normalize('NFC') : secret;

/**
 * The spelling is normalized here, so new, added and changed keystores agree on it. The result
 * carries neither biometric nor pinBinding; for those two sources the caller must add the matching
 * field, or serializeKeystore refuses the metadata.
 */
export const buildKeystoreMetadata = async (
  dataKey: Uint8Array,
  secret: string,
  params: Argon2idParams,
  source: SecretSource,
): Promise<KeystoreMetadata> => ({
  version: KEYSTORE_FORMAT_VERSION,
  secretSource: source,
  ...(await wrapDataKey(dataKey, normalizeSecretSpelling(secret, source), params)),
});

/**
 * On success the caller owns the data key and has to clear it. The params are looked up inside the
 * try block so that a failure there clears the new key as well.
 */
export const createKeystore = async (secret: string, source: SecretSource = 'passphrase') => {
  const dataKey = newDataKey();
  try {
    const params = kdfParamsFor(consumerOf(source, 'setup'));
    return { metadata: await buildKeystoreMetadata(dataKey, secret, params, source), dataKey };
  } catch (error) {
    dataKey.fill(0);
    throw error;
  }
};

/**
 * Wraps a data key that is already open under a further secret. Params that are passed in win;
 * otherwise they are looked up under a name such as journal-passphrase-add.
 */
export const addKeystoreWrap = (
  dataKey: Uint8Array,
  secret: string,
  params?: Argon2idParams,
  source: SecretSource = 'passphrase',
) =>
  buildKeystoreMetadata(dataKey, secret, params ?? kdfParamsFor(consumerOf(source, 'add')), source);

/** `rawSpelling` says that only the text exactly as typed fitted. */
export const openKeystore = async (
  metadata: KeystoreMetadata,
  secret: string,
): Promise<{ dataKey: DataKey; rawSpelling: boolean }> => {
  const { secretSource, params } = metadata;
  // The return value is dropped on purpose: the derivation must run with the params stored beside
  // the wrap, because other ones would give a key that doesn't fit.
  kdfParamsFor(consumerOf(secretSource, 'unlock'), { persistedParams: params });
  const normalized = normalizeSecretSpelling(secret, secretSource);
  try {
    return { dataKey: await unwrapDataKey(metadata, normalized), rawSpelling: false };
  } catch (error) {
    // A second try makes sense only if normalizing changed the text and the first try failed at
    // decryption. For example, e followed by U+0301 becomes the single letter U+00E9; a keystore
    // wrapped under the two-character form opens only with the raw text. A wrong passphrase with
    // such letters thus costs two derivations.
    if (normalized === secret || !(error instanceof DecryptionFailedError)) throw error;
    return { dataKey: await unwrapDataKey(metadata, secret), rawSpelling: true };
  }
};

export const openKeystoreKey = async (metadata: KeystoreMetadata, secret: string) =>
  (await openKeystore(metadata, secret)).dataKey;

/**
 * The data key stays the same and only its wrap is new, so what it encrypts needn't be touched.
 * Nothing is stored here, and the old biometric or pinBinding fields aren't carried over to the
 * result.
 */
export const rewrapKeystore = async (
  metadata: KeystoreMetadata,
  oldSecret: string,
  newSecret: string,
) => {
  const { secretSource } = metadata;
  const dataKey = await openKeystoreKey(metadata, oldSecret);
  try {
    const params = kdfParamsFor(consumerOf(secretSource, 'change'));
    return await buildKeystoreMetadata(dataKey, newSecret, params, secretSource);
  } finally {
    dataKey.fill(0);
  }
};

/**
 * The loop runs through all of a without stopping at the first mismatch, so its length doesn't
 * tell where the arrays differ. Unequal lengths count from the start: for [1, 2] and [1, 2, 0] the
 * loop finds nothing, but 2 ^ 3 is 1, so the answer is false.
 */
export const sameBytes = (a: Uint8Array, b: Uint8Array) => {
  let difference = a.length ^ b.length;
  for (let index = 0; index < a.length; index += 1) difference |= a[index] ^ (b[index] ?? 0);
  return difference === 0;
};
