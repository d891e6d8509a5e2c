/** What every search of the journal says. */
import { plural } from '#lib/messages/plural.ts';

const en = {
  search: 'Search',
  clear: 'Clear the search',
  nothingFound: 'Nothing found',
  tryShorterWord: 'Try a shorter word.',
  elsewhere: 'Elsewhere in the journal',
  countResults: (count: number) => `${count} ${plural(count, { one: 'result', other: 'results' })}`,
  feltSense: 'Felt sense',
  marginNote: 'Margin note',
};
/**
 * Typed after the English table, so a missing or misspelt key fails the type check.
 */
const pl: typeof en = {
  search: 'Szukaj',
  clear: 'Wyczyść wyszukiwanie',
  nothingFound: 'Nic nie znaleziono',
  tryShorterWord: 'Spróbuj krótszego słowa.',
  elsewhere: 'Poza wpisami',
  // Polish needs three forms: 1 wynik, 2 wyniki, 5 wyników.
  countResults: (count) =>
    `${count} ${plural(count, { one: 'wynik', few: 'wyniki', other: 'wyników' })}`,
  feltSense: 'Odczucia',
  marginNote: 'Notatka na marginesie',
};

/**
 * Chosen once, when the module loads; callers read one table and never ask for the language.
 */
export const searchTexts = LOCALE === 'pl' ? pl : en;
