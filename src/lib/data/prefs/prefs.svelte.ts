/**
 * The person's preferences: read them as properties, assign to change them. Changes are saved into
 * the open journal; while none is open they wait, and are saved as soon as one is.
 */
import { untrack } from 'svelte';
import { withSpareRoom } from '../sqlite/spareRoom.ts';
import {
  isPreferenceKey,
  PREFERENCE_DEFAULTS,
  UNASKED_PREFERENCE_KEYS,
  type PreferenceKey,
  type Preferences,
} from './preferenceTables.ts';
import type { AcknowledgementStore } from './acknowledgements.ts';
import type { PreferenceStore } from './preferenceStore.ts';

/** Values are replaced whole, never changed inside: a change inside would not be saved. */
class Cell {
  value = $state.raw<unknown>();

  constructor(value: unknown) {
    this.value = value;
  }
}

const cells = Object.fromEntries(
  Object.entries(PREFERENCE_DEFAULTS).map(([key, value]) => [key, new Cell(value)]),
) as Record<PreferenceKey, Cell>;

let store: PreferenceStore | undefined;
let attached = $state(false);
/** Changed while no journal was open; the value is the one at the time of saving. */
const queued = new Set<PreferenceKey>();
const pending = new Set<Promise<unknown>>();

const valueOf = <Key extends PreferenceKey>(key: Key) =>
  untrack(() => cells[key].value) as Preferences[Key];

const track = <Result>(save: Promise<Result>) => {
  const settled = save.then(
    () => undefined,
    () => undefined,
  );
  pending.add(settled);
  void settled.then(() => pending.delete(settled));
  return save;
};

const reportFailure = (key: PreferenceKey, error: unknown) =>
  console.error(`Could not save the "${key}" preference`, error);

let tellUnsaved: (error: unknown) => void = () => {};

/** A changed setting shows at once. If it can't be saved, the person must hear that it won't last. */
export const onPreferenceUnsaved = (tell: typeof tellUnsaved) => {
  tellUnsaved = tell;
};

/** On a full device, a setting that a person changes may use the room that the journal holds in reserve. */
const storeDespiteFullDevice = (key: PreferenceKey, write: () => Promise<void>) =>
  UNASKED_PREFERENCE_KEYS.includes(key) ? write() : withSpareRoom(write);

const save = (key: PreferenceKey) => {
  const bound = store;
  if (!bound) {
    queued.add(key);
    return;
  }
  track(storeDespiteFullDevice(key, () => bound.set(key, valueOf(key)))).catch((error) => {
    reportFailure(key, error);
    if (!UNASKED_PREFERENCE_KEYS.includes(key)) tellUnsaved(error);
  });
};

export const prefs: Preferences = new Proxy({} as Preferences, {
  get: (_, key) => (isPreferenceKey(key) ? cells[key].value : undefined),
  has: (_, key) => isPreferenceKey(key),
  ownKeys: () => Object.keys(PREFERENCE_DEFAULTS),
  getOwnPropertyDescriptor: (_, key) =>
    isPreferenceKey(key)
      ? { value: cells[key].value, enumerable: true, configurable: true, writable: true }
      : undefined,
  set(_, key, value) {
    if (!isPreferenceKey(key)) return false;
    cells[key].value = value;
    save(key);
    return true;
  },
  defineProperty: () => false,
  deleteProperty: () => false,
});

/** What the rules for letters and notices read and write. */
export const acknowledgementsAccess: AcknowledgementStore = {
  read: () => prefs.acknowledgements,
  write: (value) => (prefs.acknowledgements = value),
};

/** True once a journal's preferences have been read. */
export const preferencesAttached = () => attached;

/**
 * Takes values without saving them: those of the boot mirror, or the defaults after an erase. A setting
 * that still waits to be saved keeps its value. Otherwise the colours of the disguise would be saved in
 * its place.
 */
export const applyCachedBootPreferences = (cached: Readonly<Record<string, unknown>>) => {
  for (const [key, value] of Object.entries(cached)) {
    if (isPreferenceKey(key) && !queued.has(key)) cells[key].value = value;
  }
};

const adoptFrom = (source: PreferenceStore, except: ReadonlySet<PreferenceKey> = new Set()) => {
  for (const [key, value] of Object.entries(source.all()) as [PreferenceKey, unknown][]) {
    if (!except.has(key)) cells[key].value = value;
  }
};

/** What the person changed before the unlock wins over the journal; all else is the journal's. */
export const attachPreferences = async (opened: PreferenceStore) => {
  const setupLanguage = readSetupLanguage();
  if (setupLanguage && !queued.has('language')) {
    cells.language.value = setupLanguage;
    queued.add('language');
  }
  adoptFrom(opened, queued);
  store = opened;
  attached = true;

  const waiting = [...queued];
  queued.clear();
  waiting.forEach(save);
  // The language may reload the page next, which would cut these saves short.
  if (waiting.length > 0) await flushPreferences();
  writeSetupLanguage(null);
};

export const flushPreferences = async () => {
  await Promise.all(pending);
};

export const detachPreferences = async () => {
  store = undefined;
  await flushPreferences();
};

export const hasOpenPreferenceStore = () => store !== undefined;

/** Changes a preference only once the journal has taken it. */
export const setPreferenceDurably = async <Key extends PreferenceKey>(
  key: Key,
  value: Preferences[Key],
) => {
  const bound = store;
  if (!bound) {
    prefs[key] = value;
    return;
  }
  try {
    await track(storeDespiteFullDevice(key, () => bound.set(key, value)));
  } catch (error) {
    reportFailure(key, error);
    return;
  }
  if (store === bound) cells[key].value = value;
};

/** Brings the preferences in line with what a restore has written past them. */
export const preparePreferencePublication = () => {
  let noted: PreferenceStore | undefined;
  let adopt: (() => void) | undefined;

  return {
    /**
     * A lock may interrupt a restore, which then writes the preferences in the next session. By then that
     * session has read the old ones.
     */
    capture(values: Partial<Preferences>) {
      noted = store;
      adopt = noted?.prepareCommittedValues(values);
    },

    async publish(): Promise<boolean> {
      // A change made while these were awaited is saved too, before the journal's values are taken.
      while (pending.size > 0) await flushPreferences();
      if (!noted || store !== noted || !adopt) return false;
      adopt();
      adoptFrom(noted);
      return true;
    },
  };
};

/** What was tried becomes the person's name, on their other devices, too. */
export const adoptName = (name: string) => {
  prefs.name = name;
  // A clock that was ahead may have dated the name before.
  prefs.nameAdoptedAt = Math.max(Date.now(), (prefs.nameAdoptedAt ?? 0) + 1);
};

/** What the charts plot: a scale, or the mood. */
export const selectMetric = (dimension: string | null) => {
  prefs.metricKind = dimension ? 'dimension' : 'mood';
  prefs.metricDimension = dimension;
};

export const activeMetricKey = ({
  metricKind,
  metricDimension,
}: Pick<Preferences, 'metricKind' | 'metricDimension'>): string =>
  (metricKind === 'dimension' && metricDimension) || 'mood';

/** Carries a language chosen before there is a journal over the reload that it causes. */
const SETUP_LANGUAGE_KEY = 'setup-language';

const readSetupLanguage = () => {
  try {
    const language = localStorage.getItem(SETUP_LANGUAGE_KEY);
    return language === 'en' || language === 'pl' ? language : undefined;
  } catch {
    return undefined;
  }
};

export const writeSetupLanguage = (language: string | null) => {
  try {
    if (language) localStorage.setItem(SETUP_LANGUAGE_KEY, language);
    else localStorage.removeItem(SETUP_LANGUAGE_KEY);
  } catch {
    // The language can be chosen again in the settings.
  }
};
