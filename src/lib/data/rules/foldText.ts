/** Search finds words whatever their capitals and accents: text is folded the same way in SQL. */

const FOLD_TABLE = {
  a: 'ąàáâä',
  c: 'ćç',
  e: 'ęèéêë',
  l: 'ł',
  n: 'ńñ',
  o: 'óòôö',
  s: 'śš',
  z: 'żźž',
} as const;

const CYRILLIC_CAPITALS = 'АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯҐЄІЇЎ';

const baseLetters = new Map(
  Object.entries(FOLD_TABLE).flatMap(([base, letters]) =>
    [...letters].map((letter) => [letter, base] as const),
  ),
);
const foldable = new RegExp(`[${[...baseLetters.keys()].join('')}]`, 'g');

export const foldText = (text: string): string =>
  text.toLowerCase().replace(foldable, (letter) => baseLetters.get(letter)!);

/** SQLite lower-cases ASCII only, so each other letter is replaced by itself. */
export const sqlFoldExpression = (column: string): string => {
  const replacements = [
    ...[...baseLetters].flatMap(([letter, base]) => [
      [letter, base],
      [letter.toUpperCase(), base],
    ]),
    ...[...CYRILLIC_CAPITALS].map((letter) => [letter, letter.toLowerCase()]),
  ];
  return replacements.reduce(
    (expression, [letter, base]) => `replace(${expression}, '${letter}', '${base}')`,
    `lower(${column})`,
  );
};

export const searchWords = (text: string): string[] =>
  foldText(text).match(/[\p{L}\p{N}]+/gu) ?? [];

/** What the full-text index is asked for: every word of the query, as the beginning of one. */
export const ftsMatchQuery = (query: string): string | undefined =>
  searchWords(query)
    .map((word) => `"${word}"*`)
    .join(' AND ') || undefined;
