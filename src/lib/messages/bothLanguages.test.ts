import { globSync } from 'node:fs';
import { resolve } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';

/** The texts of every screen, wherever they stand. */
const textModules = globSync([
  'src/**/{texts,*Texts,*Messages,screenNames}.ts',
  'src/lib/messages/{access,vocabulary}/*.ts',
]);

/** What the texts are given: none of these numbers stands in a text of its own. */
const VALUES = [7001, 7002, 7003, 7004];

const collect = (value: unknown, path: string, texts: Map<string, string>) => {
  if (typeof value === 'string') texts.set(path, value);
  else if (typeof value === 'function' && value.length > 0) {
    collect(value(...VALUES), path, texts);
  } else if (typeof value === 'object' && value !== null) {
    for (const [key, inner] of Object.entries(value)) collect(inner, `${path}.${key}`, texts);
  }
};

const textsIn = async (locale: 'en' | 'pl') => {
  vi.stubGlobal('LOCALE', locale);
  vi.resetModules();
  const texts = new Map<string, string>();
  for (const path of textModules) {
    for (const [name, value] of Object.entries(await import(resolve(path)))) {
      if (typeof value === 'object') collect(value, `${path} ${name}`, texts);
    }
  }
  return texts;
};

/** Every module with texts is loaded twice, and on a fresh machine first of all compiled. */
const TIME_TO_READ_ALL_TEXTS = 60_000;

afterEach(() => vi.unstubAllGlobals());

const valuesIn = (text: string) => VALUES.filter((value) => text.includes(`${value}`));
/** Names, and loanwords of one or two words, may be the same. */
const isSentence = (text: string) => /\p{L}+ \p{L}+ \p{L}+/u.test(text);

test(
  'Polish says all that English says',
  async () => {
    const en = await textsIn('en');
    const pl = await textsIn('pl');
    expect([...pl.keys()]).toEqual([...en.keys()]);

    const faults = [...en].filter(([path, english]) => {
      const polish = pl.get(path)!;
      return (
        (english !== '' && polish === '') ||
        (isSentence(english) && english === polish) ||
        `${valuesIn(polish)}` !== `${valuesIn(english)}`
      );
    });
    expect(faults.map(([path, english]) => [path, english, pl.get(path)])).toEqual([]);
  },
  TIME_TO_READ_ALL_TEXTS,
);
