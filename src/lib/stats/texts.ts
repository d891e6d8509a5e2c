/*
 * Holds the wording for figures about moods, scales, tags and periods, in English and in Polish,
 * and exports the set for the running locale. Texts with values in them are functions: averages
 * and scale values come in as finished strings, counts as plain numbers.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  fromTo: (low: string, high: string) => `from ${low} to ${high}`,
  scaleThatMovedFurthest: 'The scale that moved furthest',
  scaleMovedFromTo: (name: string, from: string, to: string) => `${name}, ${from} to ${to}`,
  observationsNotConclusions: 'Observations, not conclusions. Tags under 3 entries are hidden.',
  withAndWithoutTag: (count: number, withTag: string, without: string) =>
    `${count} entries · avg ${withTag} with · ${without} without`,
  openCompare: 'Open compare',
  comparePeriods: 'Compare periods',
  entriesLogged: 'Entries logged',
  daysAtEachMood: 'Days at each mood',
  /** For a place that is too narrow for the word. */
  daysShort: (count: number) => `${count}d`,
  averageMood: 'Average mood',
  averageOf: (scale: string) => `Average ${scale}`,
};
/**
 * Typed by the English set, so a key left out here fails type checking.
 */
const pl: typeof en = {
  fromTo: (low, high) => `od ${low} do ${high}`,
  scaleThatMovedFurthest: 'Skala z największą zmianą',
  scaleMovedFromTo: (name, from, to) => `${name}, z ${from} na ${to}`,
  observationsNotConclusions: 'Obserwacje, nie wnioski. Tagi z mniej niż 3 wpisami są ukryte.',
  // With the noun ahead of a colon, the count needs no plural form.
  withAndWithoutTag: (count, withTag, without) =>
    `wpisy: ${count} · śr. ${withTag} z tagiem · ${without} bez`,
  openCompare: 'Otwórz porównanie',
  comparePeriods: 'Porównaj okresy',
  entriesLogged: 'Liczba wpisów',
  daysAtEachMood: 'Dni według nastroju',
  // Unlike the English letter, the Polish noun changes with the count: 1 gives "1 dzień", 2 and 5
  // give "2 dni" and "5 dni".
  daysShort: (count) => `${count} ${plural(count, { one: 'dzień', few: 'dni', other: 'dni' })}`,
  averageMood: 'Średni nastrój',
  averageOf: (scale) => `Średnia: ${scale}`,
};

export const statsMessages = LOCALE === 'pl' ? pl : en;
