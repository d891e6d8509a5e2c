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

const hasWord = (folded: string) => /[\p{L}\p{N}]/u.test(folded);

/** For a LIKE with the backslash as its escape; none when nothing can be looked for. */
export const likePattern = (query: string): string | undefined => {
  const folded = foldText(query).trim();
  return hasWord(folded) ? `%${folded.replace(/[\\%_]/g, '\\$&')}%` : undefined;
};

interface Labelled {
  readonly id: string;
  readonly label: string;
}

export const matchLabels = (query: string, items: readonly Labelled[]): string[] => {
  const folded = foldText(query).trim();
  if (!folded) return [];
  return items.filter(({ label }) => foldText(label).includes(folded)).map(({ id }) => id);
};

const SNIPPET_BEFORE = 30;
const SNIPPET_AFTER = 110;

export interface TextSnippet {
  readonly before: string;
  readonly match: string;
  readonly after: string;
}

/** The place in a text where something was found, with a little of what stands around it. */
export const matchSnippet = (text: string, query: string): TextSnippet | undefined => {
  const wanted = foldText(query).trim();
  const folded = foldText(text);
  // A letter that grows when it is folded shifts all places after it.
  const start = wanted && folded.length === text.length ? folded.indexOf(wanted) : -1;
  if (start < 0) return undefined;
  const end = start + wanted.length;
  const from = Math.max(0, start - SNIPPET_BEFORE);
  const to = Math.min(text.length, end + SNIPPET_AFTER);
  return {
    before: (from > 0 ? '…' : '') + text.slice(from, start),
    match: text.slice(start, end),
    after: text.slice(end, to) + (to < text.length ? '…' : ''),
  };
};

export const slugify = (text: string): string =>
  foldText(text)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
