/*
 * Holds the wording of the tag readings in English and Polish and exports the one that fits
 * LOCALE. Fixed labels are strings, and whatever carries a number or a name is a function that
 * puts it into the sentence.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  doseDay: 'dose day',
  withTheTag: (metric: string, withTag: string, without: string) =>
    `${metric}: ${withTag} with the tag, ${without} without`,
  // Only the noun goes through plural; the count itself is put in before it.
  withAndWithout: (withTag: string, without: string, count: number) =>
    `${withTag} with · ${without} without · ${count} ${plural(count, { one: 'entry', other: 'entries' })}`,
  metricRange: (metric: string, min: number, max: number) => `${metric} · ${min}-${max}`,
  averageInEntries: 'Average in entries with the tag, against the rest.',
  mostRecent: (shown: number) => `Showing the ${shown} most recent.`,
  whatYouWriteAbout: 'What you write about',
  whichDays: 'Which days',
  everyDay: 'Every day',
  goodDays: 'On good days',
  everythingElse: 'Everything else',
  /** Below their number. */
  tagUses: (count: number) =>
    plural(count, { one: 'tag use in range', other: 'tag uses in range' }),
  noTagsOnGoodDays: 'No tags on good days in this range yet.',
};
/**
 * The type makes a key that is missing here, or one that English lacks, a compile error.
 */
const pl: typeof en = {
  doseDay: 'dzień dawki',
  withTheTag: (metric, withTag, without) => `${metric}: ${withTag} z tagiem, ${without} bez`,
  // Polish needs four forms: 1 wpis, 3 wpisy, 5 wpisów, and "other" for fractions.
  withAndWithout: (withTag, without, count) =>
    `z: ${withTag} · bez: ${without} · ${count} ${plural(count, {
      one: 'wpis',
      few: 'wpisy',
      many: 'wpisów',
      other: 'wpisu',
    })}`,
  metricRange: (metric, min, max) => `${metric} · ${min}–${max}`,
  averageInEntries: 'Średnia we wpisach z tagiem w porównaniu z resztą.',
  // With the number after the colon, the noun needs no form that agrees with it.
  mostRecent: (shown) => `Najnowsze wpisy: ${shown}.`,
  whatYouWriteAbout: 'O czym piszesz',
  whichDays: 'Które dni',
  everyDay: 'Każdego dnia',
  goodDays: 'W dobre dni',
  everythingElse: 'Cała reszta',
  // Gives the words alone, without the count.
  tagUses: (count) =>
    plural(count, {
      one: 'użycie tagu w tym okresie',
      few: 'użycia tagów w tym okresie',
      many: 'użyć tagów w tym okresie',
      other: 'użycia tagów w tym okresie',
    }),
  noTagsOnGoodDays: 'Na razie brak tagów w dobre dni z tego okresu.',
};

/**
 * Chosen once, as the module loads.
 */
export const texts = LOCALE === 'pl' ? pl : en;
