import { expect, test } from 'vitest';
import { isMp4Bytes, isStorableFileName } from './fileNames.ts';

test('only a plain name can name a file', () => {
  expect(['a'.repeat(200), 'ą.jpg'].every(isStorableFileName)).toBe(true);
  const refused = ['', ' a', '.a', 'a/b', 'a\\b', 'a..b', 'a\n', 'a\u007f', `${'ą'.repeat(100)}a`];
  expect(refused.filter(isStorableFileName)).toEqual([]);
});

test('a video is told by its first bytes', () => {
  const text = (value: string) => new TextEncoder().encode(value);
  expect([text('....ftyp'), text('....fty'), text('ftyp....')].map(isMp4Bytes)).toEqual([
    true,
    false,
    false,
  ]);
});
