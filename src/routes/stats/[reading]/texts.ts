/**
 * Wording for an address whose reading is not known.
 */
const en = { noSuchReading: 'No such reading' };
const pl: typeof en = { noSuchReading: 'Nie ma takiego odczytu' };

export const texts = LOCALE === 'pl' ? pl : en;
