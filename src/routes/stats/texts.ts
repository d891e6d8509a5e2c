/**
 * The labels of the statistics screen itself, in English and Polish, with one of the two exported.
 */
const en = {
  newEntry: 'New entry',
  nothingYet: 'Nothing on the timeline yet',
  startsWith: 'The timeline starts with your first entry, milestone or era.',
  readings: 'Readings',
  nameStretch: 'Name this stretch?',
  erasWork: 'Eras work in Calendar, Wrapped and Compare periods.',
  nameEra: 'Name this era',
};

/**
 * Typed after the English object, so both have the same keys.
 */
const pl: typeof en = {
  newEntry: 'Nowy wpis',
  nothingYet: 'Oś czasu jest jeszcze pusta',
  startsWith: 'Oś czasu zaczyna się od pierwszego wpisu, kamienia milowego lub ery.',
  readings: 'Odczyty',
  nameStretch: 'Nazwać ten okres?',
  erasWork: 'Ery widać w kalendarzu, Wrapped i porównaniach okresów.',
  nameEra: 'Nazwij tę erę',
};

/**
 * LOCALE is looked at once, on load.
 */
export const texts = LOCALE === 'pl' ? pl : en;
