/** Every use of a key derivation, and how much work it costs whoever guesses. */
import type { Argon2idParams } from '#lib/data/rules/argon2idParams.ts';

export type { Argon2idParams };

/**
 * Argon2 counts memory in KiB, so 65536 is 64 MiB. One lane and a 32-byte result are common to all
 * profiles.
 */
const params = (memorySize: number, iterations: number): Argon2idParams => ({
  memorySize,
  iterations,
  parallelism: 1,
  hashLength: 32,
});

/**
 * Changing a number here affects consumers with the rule "current". What was derived earlier still
 * opens, because its consumers take the parameters stored with the data.
 */
const KDF_PROFILES = {
  /** Archives can leave the device. */
  'archive-password': params(65536, 3),
  'journal-passphrase': params(49152, 2),
  /** Four digits are few; the rest of their secret stays on this device. */
  'pin-encryption': params(65536, 4),
  'biometric-prf': params(49152, 2),
  'recovery-key': params(49152, 2),
};

export type KdfProfileName = keyof typeof KDF_PROFILES;

export interface CredentialConsumer {
  /**
   * The name that credentialConsumer searches for; it has to be unique, since the first match
   * wins.
   */
  readonly consumer: string;
  readonly profile: KdfProfileName;
  /** Today's parameters of the profile, or those stored with the data. */
  readonly selectionRule: 'current' | 'persisted';
  readonly purpose: string;
}

const row = (
  consumer: string,
  profile: KdfProfileName,
  selectionRule: CredentialConsumer['selectionRule'],
  purpose: string,
): CredentialConsumer => ({ consumer, profile, selectionRule, purpose });

/**
 * Rows that make a new secret or archive use "current", and rows that open something existing use
 * "persisted". A new row has to keep to this: opening with today's numbers would derive another
 * key as soon as a profile changes.
 */
export const CREDENTIAL_CONSUMERS: readonly CredentialConsumer[] = [
  row('journal-passphrase-setup', 'journal-passphrase', 'current', 'a new journal'),
  row('journal-passphrase-add', 'journal-passphrase', 'current', 'a new way into the open journal'),
  row('journal-passphrase-unlock', 'journal-passphrase', 'persisted', 'opening the journal'),
  row('journal-passphrase-change', 'journal-passphrase', 'current', 'a new passphrase'),
  row('archive-export', 'archive-password', 'current', 'a new backup archive'),
  row('archive-import', 'archive-password', 'persisted', 'opening a backup archive'),
  row('journal-pin-setup', 'pin-encryption', 'current', 'a new journal'),
  row('journal-pin-add', 'pin-encryption', 'current', 'a new way into the open journal'),
  row('journal-pin-unlock', 'pin-encryption', 'persisted', 'opening the journal'),
  row('journal-pin-change', 'pin-encryption', 'current', 'a new PIN'),
  row('journal-biometric-setup', 'biometric-prf', 'current', 'a new journal'),
  row('journal-biometric-add', 'biometric-prf', 'current', 'a new way into the open journal'),
  row('journal-biometric-unlock', 'biometric-prf', 'persisted', 'opening the journal'),
  row('journal-recovery-add', 'recovery-key', 'current', 'a new recovery key'),
  row('journal-recovery-unlock', 'recovery-key', 'persisted', 'opening with the recovery key'),
];

export class UnknownCredentialConsumerError extends Error {
  override readonly name = 'UnknownCredentialConsumerError';

  constructor(consumer: string) {
    super(`unknown credential consumer: ${consumer}`);
  }
}

/**
 * Thrown when a caller names the wrong profile, brings no stored parameters where they are needed,
 * or brings them where they don't belong.
 */
export class CredentialConsumerMismatchError extends Error {
  override readonly name = 'CredentialConsumerMismatchError';
}

/**
 * An unknown name throws instead of falling back to some profile, so a misspelling shows at the
 * first call.
 */
export const credentialConsumer = (name: string): CredentialConsumer => {
  const found = CREDENTIAL_CONSUMERS.find(({ consumer }) => consumer === name);
  if (!found) throw new UnknownCredentialConsumerError(name);
  return found;
};

interface KdfChoice {
  readonly profile?: KdfProfileName;
  readonly persistedParams?: Argon2idParams;
}

/**
 * Picks the parameters by the consumer's rule. "journal-pin-setup" without a choice gets 65536 and
 * 4 iterations; "journal-pin-unlock" gets back the very parameters it passed in, whatever the
 * profile says today.
 */
export const kdfParamsFor = (
  consumer: string,
  { profile: expected, persistedParams }: KdfChoice = {},
): Argon2idParams => {
  const { profile, selectionRule } = credentialConsumer(consumer);
  // The expected profile is optional, a cross-check for callers that know which one they mean.
  if (expected && expected !== profile) {
    throw new CredentialConsumerMismatchError(
      `${consumer} uses the ${profile} profile, not ${expected}`,
    );
  }
  // No fallback to the current profile here: other parameters give another key, and the failure
  // would look like a wrong password.
  if (selectionRule === 'persisted') {
    if (persistedParams) return persistedParams;
    throw new CredentialConsumerMismatchError(
      `${consumer} requires persisted ${profile} parameters`,
    );
  }
  // Stored parameters would carry an old cost over into a new secret, so they are refused rather
  // than silently ignored.
  if (persistedParams) {
    throw new CredentialConsumerMismatchError(
      `${consumer} uses the current ${profile} profile, not persisted parameters`,
    );
  }
  // This is the shared object of the profile, not a copy, so callers must not change it.
  return KDF_PROFILES[profile];
};
