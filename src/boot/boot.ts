/**
 * Runs inline in the start page, before anything is painted and before any module is parsed. It
 * leans on nothing: a browser without storage, or with a damaged one, starts all the same.
 */
import { LOCALE_STORAGE_KEY, type Locale } from '#lib/messages/locale.ts';
import { scheduleHintRelease, writeHints } from './moduleHints.ts';
import { selectLocale } from './selectLocale.ts';
import { readBootMirror, stampDocument } from './stampDocument.ts';

/** What each language loads; the start script below it in the page reads the chosen one. */
export interface LocaleGraph {
  readonly app: string;
  readonly hints: readonly string[];
}

/** Put in by the build; the development server has one language and no graphs. */
declare const LOCALE_GRAPHS: Record<Locale, LocaleGraph> | undefined;

interface BootWindow extends Window {
  localeGraph?: LocaleGraph;
  androidDisguiseState?: { isDisguised(): boolean };
}

const page = window as BootWindow;

const readSavedLocale = () => {
  try {
    return localStorage.getItem(LOCALE_STORAGE_KEY);
  } catch {
    return null;
  }
};

const chooseLocale = () => {
  const locale = selectLocale(readSavedLocale(), navigator.languages ?? []);
  try {
    localStorage.setItem(LOCALE_STORAGE_KEY, locale);
  } catch {
    // The next start chooses again.
  }
  document.documentElement.lang = locale;
  return locale;
};

const locale = chooseLocale();
if (LOCALE_GRAPHS) {
  page.localeGraph = LOCALE_GRAPHS[locale];
  writeHints(document, page.localeGraph.hints);
}

try {
  const shell = page.androidDisguiseState;
  stampDocument(
    document,
    readBootMirror(() => localStorage),
    readSavedLocale(),
    {
      language: navigator.language ?? '',
      darkScheme: matchMedia('(prefers-color-scheme: dark)').matches,
      reducedMotion: matchMedia('(prefers-reduced-motion: reduce)').matches,
      launcherIsDisguised: shell && (() => shell.isDisguised()),
    },
  );
} catch {
  // What was stamped so far stays.
}

if (LOCALE_GRAPHS) scheduleHintRelease(document);
