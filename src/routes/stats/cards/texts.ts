/*
 * Titles for the cards that look back, in the language of `LOCALE`.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  weekWrapped: 'Your week, wrapped',
  monthWrapped: (month: string) => `Your ${month}, wrapped`,
  yearWrapped: (year: number) => `Your ${year}, wrapped`,
  /** Below their number. */
  entries: (count: number) => plural(count, { one: 'Entry', other: 'Entries' }),
  goodDay: 'A good day from your past',
  /** A letter brings back its day, whatever the day was like. */
  letter: 'A letter from your past',
};

const pl: typeof en = {
  weekWrapped: 'Podsumowanie tygodnia',
  // The name follows a colon, so it can stay in its basic form.
  monthWrapped: (month) => `Podsumowanie: ${month}`,
  yearWrapped: (year) => `Podsumowanie roku ${year}`,
  // Just the noun, as the number stands above it; Polish needs three forms.
  entries: (count) => plural(count, { one: 'wpis', few: 'wpisy', other: 'wpisów' }),
  goodDay: 'Dobry dzień z przeszłości',
  letter: 'List z przeszłości',
};

export const texts = LOCALE === 'pl' ? pl : en;
