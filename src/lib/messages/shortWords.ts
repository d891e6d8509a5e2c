/**
 * For titles, whose lines are few and large: in Polish a word of one letter stays with the word
 * behind it, and never ends a line.
 */
export const holdShortWords = (title: string): string =>
  LOCALE === 'pl'
    ? title.replace(/\S+ /g, (word) => (/^[aiouwz] $/i.test(word) ? `${word[0]}\u00a0` : word))
    : title;
