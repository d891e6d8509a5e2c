/*
 * Checks where titles get no-break spaces; `LOCALE` is read on each call, so one test can stub
 * both languages in turn.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { holdShortWords } from './shortWords.ts';

afterEach(() => vi.unstubAllGlobals());

test('a Polish title never ends a line with a word of one letter', () => {
  vi.stubGlobal('LOCALE', 'pl');
  // In 'I w domu' each match takes its own space along, so both neighbours are joined.
  expect(['Blokada i odzyskiwanie', 'I w domu', 'Są u nas'].map(holdShortWords)).toEqual([
    'Blokada i\u00a0odzyskiwanie',
    'I\u00a0w\u00a0domu',
    'Są u\u00a0nas',
  ]);
  vi.stubGlobal('LOCALE', 'en');
  expect(holdShortWords('Choose a PIN')).toBe('Choose a PIN');
});

test('an amount stays with its unit', () => {
  for (const locale of ['en', 'pl']) {
    vi.stubGlobal('LOCALE', locale);
    expect(holdShortWords('Estradiol 4.5 mg, 12 tablets')).toBe(
      'Estradiol 4.5\u00a0mg, 12 tablets',
    );
  }
});
