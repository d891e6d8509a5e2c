/*
 * Checks that fresh keys can be read back in the ways people write them, and that slips are
 * refused. Keys are random, so the tests hold for any key and not for one chosen example.
 */
import { expect, test } from 'vitest';
import {
  newRecoveryKeyText,
  normaliseRecoveryKey,
  RECOVERY_KEY_ALPHABET,
} from './recoveryKeyText.ts';

const slip = 'that is not quite a recovery key - one character is off';

test('a key survives being written down and typed back', () => {
  const shown = newRecoveryKeyText();
  expect(shown).toMatch(/^([0-9A-HJKMNP-TV-Z]{5}-){4}[0-9A-HJKMNP-TV-Z]{5}$/);
  const key = shown.replaceAll('-', '');
  expect(normaliseRecoveryKey(shown)).toBe(key);
  // Lower case, spaces for dashes, and the letters o and l for the digits 0 and 1.
  const asWritten = shown.toLowerCase().replaceAll('-', ' ').replace(/0/g, 'o').replace(/1/g, 'l');
  expect(normaliseRecoveryKey(` ${asWritten}\n`)).toBe(key);
  for (const dash of ['–', ' — ', '‑', '−', '\u200B-']) {
    expect(normaliseRecoveryKey(shown.replaceAll('-', dash))).toBe(key);
  }
});

test('one wrong character and two swapped neighbours are always noticed', () => {
  const key = normaliseRecoveryKey(newRecoveryKeyText());
  for (let index = 0; index < key.length; index += 1) {
    const before = key.slice(0, index);
    // Tries the 31 other characters in each of the 25 places, 775 wrong keys in all.
    for (const other of RECOVERY_KEY_ALPHABET.replace(key[index], '')) {
      expect(() => normaliseRecoveryKey(before + other + key.slice(index + 1))).toThrow(slip);
    }
    // The last character has no neighbour and is paired with itself. Swapping equal characters
    // changes nothing, so both cases are skipped.
    const [first, second = first] = key.slice(index);
    if (first === second) continue;
    const swapped = before + second + first + key.slice(index + 2);
    expect(() => normaliseRecoveryKey(swapped)).toThrow(slip);
  }
});

test.each([
  ['0'.repeat(24), 'a recovery key is 25 characters, and this one is 24'],
  [`${'0'.repeat(24)}u`, 'a recovery key has no U in it'],
])('%s is refused', (typed, message) => {
  expect(() => normaliseRecoveryKey(typed)).toThrow(
    expect.objectContaining({ name: 'RecoveryKeyMistypedError', message }),
  );
});
