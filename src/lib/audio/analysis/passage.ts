/** The passage that somebody reads aloud: which one it is, how long it is, how fast it was read. */
import type { Locale } from '#lib/messages/locale.ts';

const splitWords = (text: string) => text.split(/\s+/).filter((word) => word !== '');

export const countWords = (text: string): number => splitWords(text).length;

/** In words a minute. Polish words are longer. */
const FASTEST_READING: Readonly<Record<Locale, number>> = { en: 300, pl: 200 };

/** Somebody who took less than two thirds of the shortest time can't have read the whole passage. */
export const getReadingFloorSeconds = (wordCount: number, locale: Locale): number =>
  (2 / 3) * ((wordCount / FASTEST_READING[locale]) * 60);

/** Null when nothing was spoken. */
export const computeWordsPerMinute = (wordCount: number, spokenSeconds: number): number | null =>
  spokenSeconds > 0 ? (wordCount / spokenSeconds) * 60 : null;

const BUILT_IN = 'builtin-';

/** Names the passage of a benchmark: only readings of the same text compare. */
export const makePassageKey = (locale: Locale, ownText: string | null): string =>
  ownText === null ? `${BUILT_IN}${locale}` : `custom-${hashPassageText(ownText)}`;

/** Null for the person's own passage. */
export const getPassageLocale = (passageKey: string): Locale | null => {
  if (!passageKey.startsWith(BUILT_IN)) return null;
  return passageKey === `${BUILT_IN}pl` ? 'pl' : 'en';
};

/** The same for texts that differ only in case and spacing. */
export const hashPassageText = (text: string): string => {
  let hash = 2_166_136_261;
  // Stored keys come from the first half of a character that has two, such as an emoji.
  for (const character of splitWords(text.toLowerCase()).join(' ')) {
    hash = Math.imul(hash ^ character.charCodeAt(0), 16_777_619);
  }
  return (hash >>> 0).toString(16).padStart(8, '0');
};

/** Whether somebody can have read so fast; else a part of the passage was left out. */
export const isRateKept = (wordsPerMinute: number, passageKey: string): boolean =>
  wordsPerMinute <= FASTEST_READING[getPassageLocale(passageKey) ?? 'en'];
