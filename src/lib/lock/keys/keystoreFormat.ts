/** The keystore as text. Version 1 is still read; version 2 is written. */
import {
  ARGON2ID_PARAM_NAMES,
  isWithinCeiling,
  type Argon2idParams,
} from '#lib/data/rules/argon2idParams.ts';
import { decodeBase64, encodeBase64 } from '#lib/data/rules/base64.ts';
import {
  KEYSTORE_FORMAT_VERSION,
  PIN_BINDING_KINDS,
  READABLE_KEYSTORE_VERSIONS,
  SECRET_SOURCES,
  type KeystoreMetadata,
  type KeyWrap,
} from './keyWrapping.ts';

export class KeystoreUnreadableError extends Error {
  override readonly name = 'KeystoreUnreadableError';
}

type Fields = Readonly<Record<string, unknown>>;
/**
 * The error class is handed in so that the keystore and the recovery file can share one reader
 * while their callers still tell the failures apart with instanceof.
 */
type Refusal = new (message: string) => Error;

/** An object written as JSON, or undefined for anything else. */
export const parseJsonObject = (text: string): Fields | undefined => {
  try {
    const value: unknown = JSON.parse(text);
    // Both null and arrays have the type object in JavaScript, so each needs its own exclusion.
    const isObject = typeof value === 'object' && value !== null && !Array.isArray(value);
    return isObject ? (value as Fields) : undefined;
  } catch {
    return undefined;
  }
};

/** `subject` opens each message: which file is at fault. */
export const readStoredKeyWrap = (fields: Fields, subject: string, Refused: Refusal): KeyWrap => {
  // It never returns, yet callers write return in front of it: that shows the type checker that
  // the path ends there, so salt, nonce and wrappedKey count as strings further down.
  const refuse = (what: string): never => {
    throw new Refused(`${subject} ${what}`);
  };
  const { kdf, salt, nonce, wrappedKey } = fields;
  if (
    kdf !== 'argon2id' ||
    typeof salt !== 'string' ||
    typeof nonce !== 'string' ||
    typeof wrappedKey !== 'string'
  ) {
    return refuse('is missing fields');
  }
  // The cast proves nothing by itself; the next condition does, by asking for a number under each
  // expected name. Params of another type, such as a string, fail there too.
  const params = fields.params as Argon2idParams | null | undefined;
  if (!params || ARGON2ID_PARAM_NAMES.some((name) => typeof params[name] !== 'number')) {
    return refuse('has no usable KDF parameters');
  }
  // The ceiling is applied while reading, before a derivation can start with costs taken from a
  // file. A memorySize of 49152 passes, for instance, and 65537 is refused.
  if (!isWithinCeiling(params)) return refuse('has KDF parameters outside the supported range');
  try {
    return {
      kdf,
      params,
      salt: decodeBase64(salt),
      nonce: decodeBase64(nonce),
      wrappedKey: decodeBase64(wrappedKey),
    };
  } catch {
    return refuse('has unreadable base64');
  }
};

/**
 * The order of these fields ends up in the stored text, and sameRecoveryWrap compares such texts,
 * so both sides must be written by this function.
 */
export const writeStoredKeyWrap = ({ kdf, params, salt, nonce, wrappedKey }: KeyWrap) => ({
  kdf,
  params,
  salt: encodeBase64(salt),
  nonce: encodeBase64(nonce),
  wrappedKey: encodeBase64(wrappedKey),
});

/**
 * Refuses metadata that would not come back the same. A biometric keystore without its fields
 * could not be parsed again, and a PIN keystore without a binding would be read as bound to
 * browser.
 */
export const serializeKeystore = (metadata: KeystoreMetadata): string => {
  const { version, secretSource, biometric, pinBinding } = metadata;
  if (secretSource === 'biometric' && !biometric) {
    throw new KeystoreUnreadableError(
      'a biometric keystore needs its credential id and PRF salt to be openable',
    );
  }
  if (secretSource === 'pin' && !pinBinding) {
    throw new KeystoreUnreadableError('a PIN keystore has to name the key its PIN was bound to');
  }
  const { kdf, ...wrap } = writeStoredKeyWrap(metadata);
  // A pinBinding that is undefined is left out by JSON.stringify, and spreading a missing
  // biometric adds nothing, so a passphrase keystore holds neither.
  return JSON.stringify({
    version,
    kdf,
    secretSource,
    ...wrap,
    ...(biometric && {
      credentialId: encodeBase64(biometric.credentialId),
      prfSalt: encodeBase64(biometric.prfSalt),
    }),
    pinBinding,
  });
};

/**
 * The cast only satisfies the parameter type of includes. The comparison stays strict, so a value
 * of another type gives false.
 */
const isOneOf = <Value extends string>(value: unknown, values: readonly Value[]): value is Value =>
  values.includes(value as Value);

const readBiometricFields = ({ credentialId, prfSalt }: Fields) => {
  if (typeof credentialId !== 'string' || typeof prfSalt !== 'string') {
    throw new KeystoreUnreadableError(
      'a biometric keystore is missing its credential id or PRF salt',
    );
  }
  try {
    return { credentialId: decodeBase64(credentialId), prfSalt: decodeBase64(prfSalt) };
  } catch {
    throw new KeystoreUnreadableError('keystore file has unreadable base64');
  }
};

export const parseKeystore = (text: string): KeystoreMetadata => {
  const fields = parseJsonObject(text);
  if (!fields) throw new KeystoreUnreadableError('keystore file is not JSON');
  // The defaults stand in for absent fields only. An explicit null is not replaced, and is refused
  // below as an unknown source or, for a PIN, an unknown binding.
  const { version, secretSource = 'passphrase', pinBinding = 'browser' } = fields;
  // No conversion takes place: the text "2" is refused although the message then prints a plain 2.
  if (!READABLE_KEYSTORE_VERSIONS.includes(version)) {
    throw new KeystoreUnreadableError(
      `keystore format version ${version} is not one this build reads (${READABLE_KEYSTORE_VERSIONS.join(', ')})`,
    );
  }
  if (!isOneOf(secretSource, SECRET_SOURCES)) {
    throw new KeystoreUnreadableError(
      `keystore names a secret source this build does not have: ${secretSource}`,
    );
  }
  // The version is set to the current one whatever was read, so an old keystore becomes version 2
  // at its next write.
  const metadata: KeystoreMetadata = {
    version: KEYSTORE_FORMAT_VERSION,
    secretSource,
    ...readStoredKeyWrap(fields, 'keystore file', KeystoreUnreadableError),
  };
  // Fields that belong to another source are ignored here rather than refused, and they are gone
  // once the metadata is written again.
  if (secretSource === 'biometric') return { ...metadata, biometric: readBiometricFields(fields) };
  if (secretSource !== 'pin') return metadata;
  if (!isOneOf(pinBinding, PIN_BINDING_KINDS)) {
    throw new KeystoreUnreadableError(
      `keystore names a PIN binding this build does not have: ${pinBinding}`,
    );
  }
  return { ...metadata, pinBinding };
};
