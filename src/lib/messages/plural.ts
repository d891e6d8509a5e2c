/** The word that goes with a count. */
import { activeLocale, type Locale } from './locale.ts';

/** English needs `one` and `other`; Polish also `few` (2 to 4) and `many` (0, 5 and up). */
export interface PluralForms {
  readonly one: string;
  readonly few?: string;
  readonly many?: string;
  readonly other: string;
}

const rules: Partial<Record<Locale, Intl.PluralRules>> = {};

export const pluralIn = (locale: Locale, count: number, forms: PluralForms): string => {
  const category = (rules[locale] ??= new Intl.PluralRules(locale)).select(count);
  return forms[category as keyof PluralForms] ?? forms.other;
};

export const plural = (count: number, forms: PluralForms) => pluralIn(activeLocale(), count, forms);
