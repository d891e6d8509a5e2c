/*
 * Words the recordings screen in Polish or English, picked once by LOCALE, with the noun bent to
 * fit the count.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  noneYet: 'No recordings yet',
  countAndTotal: (count: number, total: string) =>
    `${count} ${plural(count, { one: 'recording', other: 'recordings' })}, ${total} in all`,
  openEntry: (date: string) => `Open the entry from ${date}`,
};

const pl: typeof en = {
  noneYet: 'Nie ma jeszcze nagrań',
  countAndTotal: (count, total) => {
    // By the Polish plural rules 1 takes `one`, 3 takes `few` and 5 takes `many`; `other` is left
    // for fractions.
    const recordings = plural(count, {
      one: 'nagranie',
      few: 'nagrania',
      many: 'nagrań',
      other: 'nagrań',
    });
    return `${count} ${recordings}, łącznie ${total}`;
  },
  openEntry: (date) => `Otwórz wpis z dnia ${date}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
