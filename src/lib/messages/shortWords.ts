/** An amount stays on one line with its unit, or with any word as short. */
const holdAmounts = (title: string) =>
  title.replace(/(\d) (?=[\p{L}µ]{1,3}(?!\p{L}))/gu, '$1\u00a0');

/**
 * For titles, whose lines are few and large: in Polish a word of one letter stays with the word
 * behind it, and never ends a line.
 */
export const holdShortWords = (title: string): string =>
  LOCALE === 'pl'
    ? holdAmounts(title).replace(/\S+ /g, (word) =>
        /^[aiouwz] $/i.test(word) ? `${word[0]}\u00a0` : word,
      )
    : holdAmounts(title);
