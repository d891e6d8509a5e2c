import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { openPreferenceStore } from './preferenceStore.ts';

const other = LOCALE === 'en' ? 'pl' : 'en';
const reload = vi.fn();

/** The page as a reload leaves it: only what is stored is left. */
const startPage = async () => {
  vi.resetModules();
  return { ...(await import('./language.ts')), ...(await import('./prefs.svelte.ts')) };
};

beforeEach(() => {
  reload.mockClear();
  vi.stubGlobal('localStorage', makeMemoryStorage());
  vi.stubGlobal('location', { reload });
});

afterEach(() => vi.unstubAllGlobals());

test('a language chosen before there is a journal reloads once and ends up in the journal', async () => {
  await (await startPage()).chooseLanguage(other);
  expect(reload).toHaveBeenCalledOnce();
  expect(localStorage.getItem('interface-locale')).toBe(other);

  const { attachPreferences, prefs } = await startPage();
  const db = await openTestJournal();
  await attachPreferences(await openPreferenceStore(db));
  expect([prefs.language, localStorage.getItem('setup-language')]).toEqual([other, null]);
  expect((await openPreferenceStore(db)).get('language')).toBe(other);
});

test('where storage refuses the journal’s language, the running one stays', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const storage = makeMemoryStorage();
  storage.setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  vi.stubGlobal('localStorage', storage);
  const { activateLanguagePreference, prefs } = await startPage();
  prefs.language = other;
  activateLanguagePreference();
  expect(reload).not.toHaveBeenCalled();
  expect(warn).toHaveBeenCalledOnce();
});

test.each([
  ['the first language that we speak', ['de-DE', `${other}-XX`, LOCALE], 1],
  ['the running language', [`${LOCALE}-XX`, other], 0],
])('“as on the device” means %s', async (_, languages, reloads) => {
  vi.stubGlobal('navigator', { languages });
  (await startPage()).activateLanguagePreference();
  expect(reload).toHaveBeenCalledTimes(reloads);
});
