/** AES-256-GCM with the nonce in front: how media files, drafts and key files are sealed. */

import { freeBytes } from './freeBytes.ts';

const NONCE_BYTES = 12;

/** What sealing adds: the nonce in front and the tag behind. */
export const SEALED_OVERHEAD_BYTES = 28;

/** The key doesn't fit, or the data were changed. */
export class DecryptionFailedError extends Error {
  override readonly name = 'DecryptionFailedError';

  constructor(cause?: unknown) {
    super('wrong password', { cause });
  }
}

type Bytes = Uint8Array<ArrayBuffer>;

export interface SealedParts {
  readonly nonce: Bytes;
  /** With the tag at its end. */
  readonly ciphertext: Bytes;
}

/** 32 raw bytes, or a key that the browser made and keeps to itself. */
type SealingKey = Uint8Array | CryptoKey;

/** Copies the key's bytes at once, since a lock overwrites them. */
export const importSealingKey = async (key: SealingKey) =>
  key instanceof CryptoKey
    ? key
    : crypto.subtle.importKey('raw', key as Bytes, 'AES-GCM', false, ['encrypt', 'decrypt']);

const isOverwritten = (key: SealingKey) =>
  !(key instanceof CryptoKey) && key.every((byte) => byte === 0);

const algorithm = (nonce: Uint8Array, additionalData?: Uint8Array): AesGcmParams => ({
  name: 'AES-GCM',
  iv: nonce as Bytes,
  ...(additionalData && { additionalData: additionalData as Bytes }),
});

export const aesGcmEncrypt = async (
  key: SealingKey,
  plaintext: Uint8Array,
  additionalData?: Uint8Array,
): Promise<SealedParts> => {
  // Nobody could ever open what such a key has sealed.
  if (isOverwritten(key)) throw new Error('this key has been overwritten');
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const ciphertext = await crypto.subtle.encrypt(
    algorithm(nonce, additionalData),
    await importSealingKey(key),
    plaintext as Bytes,
  );
  return { nonce, ciphertext: new Uint8Array(ciphertext) };
};

export const aesGcmDecrypt = async (
  key: SealingKey,
  nonce: Uint8Array,
  ciphertext: Uint8Array,
  additionalData?: Uint8Array,
): Promise<Bytes> => {
  try {
    const plaintext = await crypto.subtle.decrypt(
      algorithm(nonce, additionalData),
      await importSealingKey(key),
      ciphertext as Bytes,
    );
    return new Uint8Array(plaintext);
  } catch (error) {
    throw new DecryptionFailedError(error);
  }
};

export const sealBytes = async (
  key: SealingKey,
  plaintext: Uint8Array,
  additionalData?: Uint8Array,
): Promise<Bytes> => {
  const { nonce, ciphertext } = await aesGcmEncrypt(key, plaintext, additionalData);
  const sealed = new Uint8Array(NONCE_BYTES + ciphertext.length);
  sealed.set(nonce);
  sealed.set(ciphertext, NONCE_BYTES);
  freeBytes(ciphertext);
  return sealed;
};

export const openSealedBytes = (key: SealingKey, sealed: Uint8Array, additionalData?: Uint8Array) =>
  aesGcmDecrypt(key, sealed.subarray(0, NONCE_BYTES), sealed.subarray(NONCE_BYTES), additionalData);
