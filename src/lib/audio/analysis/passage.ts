/** The passage that somebody reads aloud: which one it is, how long it is, how fast it was read. */
import type { Locale } from '#lib/messages/locale.ts';

const splitWords = (text: string) => text.split(/\s+/).filter((word) => word !== '');

export const countWords = (text: string): number => splitWords(text).length;

/** Polish words are longer. */
const READING_SECONDS_PER_WORD: Readonly<Record<Locale, number>> = { en: 0.083, pl: 0.112 };

/** Nobody reads the words aloud with less voice than this. */
export const getReadingFloorSeconds = (wordCount: number, locale: Locale): number =>
  wordCount * READING_SECONDS_PER_WORD[locale];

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

const RATE_CAP_WPM: Readonly<Record<Locale, number>> = { en: 300, pl: 200 };

/** Whether somebody can have read so fast; else a part of the passage was left out. */
export const isRateKept = (wordsPerMinute: number, passageKey: string): boolean =>
  wordsPerMinute <= RATE_CAP_WPM[getPassageLocale(passageKey) ?? 'en'];
