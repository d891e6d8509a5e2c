/*
 * Holds the form's wording in English and Polish and exports the table that `LOCALE` selects while
 * the module loads.
 */
import { scaleSpan } from '#lib/messages/vocabularyNames.ts';

const en = {
  notSet: 'Not set',
  clearScale: (name: string) => `Clear: ${name}`,
  dimensionRange: (name: string, low: string, high: string) => `${name}: ${low} to ${high}`,
  mood: 'Mood',
  highlightMode: 'Highlight mode',

  cost: 'Cost',
  currency: 'Currency',
  costExample: 'e.g. 250',
  oneAmount: 'One amount, like 250 or 250.50.',
};
/**
 * Typed by the English table, so a missing key or a changed parameter list fails the type check.
 */
const pl: typeof en = {
  notSet: 'Nie ustawiono',
  clearScale: (name) => `Wyczyść: ${name}`,
  dimensionRange: (name, low, high) => `${name}: ${scaleSpan(low, high)}`,
  mood: 'Nastrój',
  highlightMode: 'Wyróżnianie prezentacji',

  cost: 'Koszt',
  currency: 'Waluta',
  costExample: 'np. 250',
  oneAmount: 'Jedna kwota, np. 250 albo 250,50.',
};

export const formTexts = LOCALE === 'pl' ? pl : en;
