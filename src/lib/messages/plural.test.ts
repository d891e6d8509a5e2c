/*
 * Checks pluralIn with the locale passed in, so no LOCALE global has to be stubbed.
 */
import { expect, test } from 'vitest';
import { pluralIn } from './plural.ts';

test('a count takes its own word in each language', () => {
  const polish = { one: 'wpis', few: 'wpisy', many: 'wpisów', other: 'wpisu' };
  const english = { one: 'entry', other: 'entries' };

  // The last digit alone does not decide: 12 takes many, but 22 takes few. Only the fraction 1.5
  // falls to other.
  expect([0, 1, 3, 12, 22, 1.5].map((count) => pluralIn('pl', count, polish))).toEqual([
    'wpisów',
    'wpis',
    'wpisy',
    'wpisów',
    'wpisy',
    'wpisu',
  ]);
  expect([0, 1, 2].map((count) => pluralIn('en', count, english))).toEqual([
    'entries',
    'entry',
    'entries',
  ]);
});
