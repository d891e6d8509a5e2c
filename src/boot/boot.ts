/**
 * Runs inline in the start page, before anything is painted and before any module is parsed. It
 * leans on nothing: a browser without storage, or with a damaged one, starts all the same.
 */
import { LOCALE_STORAGE_KEY, type Locale } from '#lib/messages/locale.ts';
import { checkBrowser } from './browserCheck.ts';
import { startEngine, type EnginePage } from './earlyEngine.ts';
import { scheduleHintRelease, writeHints } from './moduleHints.ts';
import { selectLocale } from './selectLocale.ts';
import { readBootMirror, stampDocument } from './stampDocument.ts';
import { watchStart } from './unstarted.ts';

/** What each language loads; the start script below it in the page reads the chosen one. */
export interface LocaleGraph {
  readonly app: string;
  readonly hints: readonly string[];
}

/** Both are put in by the build; the development server has one language and knows neither. */
declare const LOCALE_GRAPHS: Record<Locale, LocaleGraph> | undefined;
declare const DATABASE_WORKER: string | undefined;

interface BootWindow extends Window, EnginePage {
  localeGraph?: LocaleGraph;
  androidDisguiseState?: { isDisguised(): boolean };
}

const page = window as BootWindow;

/*
 * Another page could lay the app over itself, unseen, so that a press meant for that page deletes the
 * journal. A policy that forbids it can't stand in a page, only in what a host sends along.
 */
if (page.self !== page.top) {
  page.stop();
  throw new Error('This app doesn’t run inside another page');
}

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

const mirror = readBootMirror(() => localStorage);
/** Without a mirror there is no journal yet: a first visit needs a screen, not the engine. */
const isFirstVisit = Object.keys(mirror).length === 0;
const inPhoneShell = 'phoneShell' in page;
const opensJournal = !isFirstVisit && !inPhoneShell;
if (isFirstVisit && !inPhoneShell) checkBrowser();
try {
  if (DATABASE_WORKER && opensJournal) startEngine(page, DATABASE_WORKER);
} catch {
  // The app starts the engine later.
}

try {
  const shell = page.androidDisguiseState;
  stampDocument(document, mirror, readSavedLocale(), {
    language: navigator.language ?? '',
    darkScheme: matchMedia('(prefers-color-scheme: dark)').matches,
    reducedMotion: matchMedia('(prefers-reduced-motion: reduce)').matches,
    launcherIsDisguised: shell && (() => shell.isDisguised()),
  });
} catch {
  // What was stamped so far stays.
}

if (LOCALE_GRAPHS) scheduleHintRelease(document);
watchStart(document, locale);
