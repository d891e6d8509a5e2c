/** A recovery key as people write it down: 25 characters, the last of which catches slips. */

export const RECOVERY_KEY_ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
const RECOVERY_KEY_LENGTH = 25;
const BODY_BYTES = 15;
/** A prime above 32: one wrong character or two swapped neighbours never give the same remainder. */
const CHECK_MODULUS = 37;

export class RecoveryKeyMistypedError extends Error {
  override readonly name = 'RecoveryKeyMistypedError';
}

export const recoveryChecksum = (text: string): number =>
  [...text].reduce(
    (value, character) => (value * 32 + RECOVERY_KEY_ALPHABET.indexOf(character)) % CHECK_MODULUS,
    0,
  );

/** Undefined where the alphabet has no character for the value. */
export const recoveryCheckCharacter = (body: string): string | undefined =>
  RECOVERY_KEY_ALPHABET[
    (CHECK_MODULUS - ((recoveryChecksum(body) * 32) % CHECK_MODULUS)) % CHECK_MODULUS
  ];

const encodeBase32 = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => byte.toString(2).padStart(8, '0'))
    .join('')
    .match(/.{5}/g)!
    .map((bits) => RECOVERY_KEY_ALPHABET[parseInt(bits, 2)])
    .join('');

export const groupRecoveryKey = (key: string) => key.match(/.{5}/g)!.join('-');

/** A new key, in the form that is shown. */
export const newRecoveryKeyText = (): string => {
  for (;;) {
    const body = encodeBase32(crypto.getRandomValues(new Uint8Array(BODY_BYTES)));
    const check = recoveryCheckCharacter(body);
    if (check) return groupRecoveryKey(body + check);
  }
};

/** What may stand between the groups: keyboards make longer dashes, and programs copy invisible marks. */
const BETWEEN_GROUPS = /[\s\p{Dash_Punctuation}\p{Format}\u2212]/gu;

/** Reads what a hand may write for another character; the result is the secret. */
export const normaliseRecoveryKey = (typed: string): string => {
  const key = typed
    .replace(BETWEEN_GROUPS, '')
    .toUpperCase()
    .replace(/[IL]/g, '1')
    .replace(/O/g, '0');
  if (key.length !== RECOVERY_KEY_LENGTH) {
    throw new RecoveryKeyMistypedError(
      `a recovery key is 25 characters, and this one is ${key.length}`,
    );
  }
  const foreign = [...key].find((character) => !RECOVERY_KEY_ALPHABET.includes(character));
  if (foreign) throw new RecoveryKeyMistypedError(`a recovery key has no ${foreign} in it`);
  if (recoveryChecksum(key) !== 0) {
    throw new RecoveryKeyMistypedError('that is not quite a recovery key - one character is off');
  }
  return key;
};
