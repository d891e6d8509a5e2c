/** Search finds words whatever their capitals and accents: text is folded the same way in SQL. */

const FOLD_TABLE: Readonly<Record<string, string>> = {
  a: 'ąàáâä',
  c: 'ćç',
  e: 'ęèéêë',
  l: 'ł',
  n: 'ńñ',
  o: 'óòôö',
  s: 'śš',
  z: 'żźž',
};

const baseLetters = new Map(
  Object.entries(FOLD_TABLE).flatMap(([base, letters]) =>
    [...letters].map((letter) => [letter, base] as const),
  ),
);
const foldable = new RegExp(`[${[...baseLetters.keys()].join('')}]`, 'g');

/** The capital of one letter; letters such as "ß", whose capital is two letters, stay as they are. */
const capitalOf = (letter: string) => {
  const capital = letter.toUpperCase();
  return capital.length === letter.length ? capital : letter;
};

export const foldText = (text: string): string =>
  text.toLowerCase().replace(foldable, (letter) => baseLetters.get(letter)!);

/**
 * The SQL that folds a column as `foldText` folds a text, for the letters of these words. SQLite lower-cases
 * ASCII only, so all other letters that fold to one of theirs are replaced by it.
 */
export const sqlFoldExpression = (column: string, words: readonly string[]): string =>
  [...new Set(words.join(''))]
    .flatMap((letter) => {
      const accented = [...(FOLD_TABLE[letter] ?? '')];
      const variants = new Set([...accented, ...[letter, ...accented].map(capitalOf)]);
      return [...variants]
        .filter((one) => one > '\x7f' && one !== letter)
        .map((one) => [one, letter]);
    })
    .reduce(
      (expression, [variant, letter]) => `replace(${expression}, '${variant}', '${letter}')`,
      `lower(${column})`,
    );

/** In a text that was copied from a PDF or a file's name, accents can be signs of their own. */
const foldQuery = (query: string) => foldText(query.normalize('NFC')).trim();

/** Some accents remain signs of their own, such as that of a small "İ". They don't end the word. */
const searchWords = (query: string): string[] =>
  foldQuery(query).match(/[\p{L}\p{N}][\p{L}\p{N}\p{M}]*/gu) ?? [];

/** What the full-text index is asked for: every word of the query, as the beginning of one. */
export const ftsMatchQuery = (query: string): string | undefined =>
  searchWords(query)
    .map((word) => `"${word}"*`)
    .join(' AND ') || undefined;

/** The words to look for in records: there, "50%" is more than a number. */
export const recordSearchWords = (query: string): string[] =>
  (foldQuery(query).match(/[\p{L}\p{N}%_]+/gu) ?? []).filter((word) => /[\p{L}\p{N}]/u.test(word));

/** The pattern for a LIKE that has the backslash as its escape. */
export const likePattern = (word: string): string => `%${word.replace(/[\\%_]/g, '\\$&')}%`;

interface Labelled {
  readonly id: string;
  readonly label: string;
}

export const matchLabels = (query: string, items: readonly Labelled[]): string[] => {
  const folded = foldQuery(query);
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
  const wanted = foldQuery(query);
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
