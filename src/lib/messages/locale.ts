/** The language of this build, and the way to the other one. */

export const SUPPORTED_LOCALES = ['en', 'pl'] as const;

export type Locale = (typeof SUPPORTED_LOCALES)[number];

/**
 * Where the chosen language is kept. It must not begin with "tavelind-":
 * such keys are deleted at every start without a journal.
 */
export const LOCALE_STORAGE_KEY = 'interface-locale';

/** The language never changes while the app runs. */
export const activeLocale = (): Locale => LOCALE;

/** Remembers the language, and reloads when this build speaks the other one. */
export const setLocale = (locale: Locale) => {
  localStorage.setItem(LOCALE_STORAGE_KEY, locale);
  if (locale !== activeLocale()) location.reload();
};
