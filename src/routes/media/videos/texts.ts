/**
 * Gives the empty videos screen its line, in Polish or English by LOCALE.
 */
const en = {
  noneYet: 'No video notes yet',
};

const pl: typeof en = {
  noneYet: 'Nie ma jeszcze notatek wideo',
};

export const texts = LOCALE === 'pl' ? pl : en;
