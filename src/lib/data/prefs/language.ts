/** The interface language that the person chose, and the reload that brings it. */
import { activeLocale, setLocale } from '#lib/messages/locale.ts';
import { selectLocale } from '../../../boot/selectLocale.ts';
import {
  hasOpenPreferenceStore,
  prefs,
  setPreferenceDurably,
  writeSetupLanguage,
} from './prefs.svelte.ts';
import type { LanguageChoice } from './preferenceTables.ts';

/** Makes the running language follow the preference, as the start page would choose it. */
export const activateLanguagePreference = () => {
  const wanted = selectLocale(prefs.language, navigator.languages ?? []);
  if (wanted === activeLocale()) return;
  try {
    setLocale(wanted);
  } catch (error) {
    // Where storage refuses it, a reload would choose the same language again.
    console.warn('could not switch to the language of the journal', error);
  }
};

export const chooseLanguage = async (language: LanguageChoice) => {
  if (hasOpenPreferenceStore()) {
    await setPreferenceDurably('language', language);
  } else {
    writeSetupLanguage(language === 'system' ? null : language);
    prefs.language = language;
  }
  activateLanguagePreference();
};
