/** The data key wrapped under a recovery key, in a file of its own beside the keystore. */
import { kdfParamsFor } from './credentialConsumers.ts';
import { parseJsonObject, readStoredKeyWrap, writeStoredKeyWrap } from './keystoreFormat.ts';
import { unwrapDataKey, wrapDataKey, type KeyWrap } from './keyWrapping.ts';
import { readPrivateFile, removePrivateFile, writePrivateFile } from './privateFiles.ts';
import type { Check } from './unlockGuard.ts';

const RECOVERY_FORMAT_VERSION = 1;

export interface RecoveryWrap extends KeyWrap {
  readonly version: typeof RECOVERY_FORMAT_VERSION;
}

export class RecoveryWrapUnreadableError extends Error {
  override readonly name = 'RecoveryWrapUnreadableError';
}

/**
 * The key must arrive in its normalised form, because it goes into the derivation as it is. The
 * same form has to be given to openRecoveryWrap, or the wrap won't open.
 */
export const makeRecoveryWrap = async (
  dataKey: Uint8Array,
  normalisedKey: string,
): Promise<RecoveryWrap> => ({
  version: RECOVERY_FORMAT_VERSION,
  ...(await wrapDataKey(dataKey, normalisedKey, kdfParamsFor('journal-recovery-add'))),
});

/**
 * This function isn't async, so an error thrown by kdfParamsFor leaves it at once instead of as a
 * rejected promise. The derivation itself uses the params stored in the wrap.
 */
export const openRecoveryWrap = (wrap: RecoveryWrap, normalisedKey: string) => {
  kdfParamsFor('journal-recovery-unlock', { persistedParams: wrap.params });
  return unwrapDataKey(wrap, normalisedKey);
};

export const serializeRecoveryWrap = (wrap: RecoveryWrap) =>
  JSON.stringify({ version: wrap.version, ...writeStoredKeyWrap(wrap) });

export const parseRecoveryWrap = (text: string): RecoveryWrap => {
  const fields = parseJsonObject(text);
  if (!fields) throw new RecoveryWrapUnreadableError('the recovery file is not JSON');
  // The version is compared before the other fields are read, so a file of another version is
  // reported as such and not as damaged.
  if (fields.version !== RECOVERY_FORMAT_VERSION) {
    throw new RecoveryWrapUnreadableError(
      `recovery file version ${fields.version} is not one this build reads`,
    );
  }
  return {
    version: RECOVERY_FORMAT_VERSION,
    ...readStoredKeyWrap(fields, 'the recovery file', RecoveryWrapUnreadableError),
  };
};

export interface RecoveryFileStore {
  readText(): Promise<string | null>;
  read(): Promise<RecoveryWrap | null>;
  write(wrap: RecoveryWrap, check?: Check): Promise<void>;
  remove(): Promise<void>;
}

/** The confirmed key, and a newer one that the person hasn't typed back yet. */
export interface RecoveryFiles {
  readonly active: RecoveryFileStore;
  readonly pending: RecoveryFileStore;
}

const recoveryFileStore = (name: string): RecoveryFileStore => ({
  readText: () => readPrivateFile(name),
  async read() {
    // A missing file and an empty one both come back as null; text that can't be parsed throws
    // RecoveryWrapUnreadableError instead.
    const text = await readPrivateFile(name);
    return text === null ? null : parseRecoveryWrap(text);
  },
  // The check is passed on to run once the draft is written, just before it would replace the
  // file. If it is left out, writePrivateFile falls back to noCheck.
  write: (wrap, check) => writePrivateFile(name, serializeRecoveryWrap(wrap), check),
  remove: () => removePrivateFile(name),
});

export const recoveryFiles: RecoveryFiles = {
  active: recoveryFileStore('recovery-key.json'),
  pending: recoveryFileStore('recovery-key-pending.json'),
};

/**
 * For callers to whom a damaged file is as good as none. Other errors, such as a failing storage,
 * still go through, so that they aren't mistaken for an absent key.
 */
export const readRecoveryWrapOrNull = async (store: RecoveryFileStore) => {
  try {
    return await store.read();
  } catch (error) {
    if (error instanceof RecoveryWrapUnreadableError) return null;
    throw error;
  }
};

/**
 * Two absent wraps don't count as the same. Each wrap gets its own random salt, so wrapping the
 * same data key again under the same recovery key doesn't match; a copy of one wrap in both files
 * does.
 */
export const sameRecoveryWrap = (a: RecoveryWrap | null, b: RecoveryWrap | null) =>
  a !== null && b !== null && serializeRecoveryWrap(a) === serializeRecoveryWrap(b);
