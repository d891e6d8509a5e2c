/*
 * Pins down the order inside setLocale: the choice is stored first, and the page reloads only if
 * it differs from the running LOCALE. Stubbing after the import works because the globals are read
 * on each call.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { LOCALE_STORAGE_KEY, setLocale } from './locale.ts';

afterEach(() => vi.unstubAllGlobals());

test('another language reloads the app, once it is remembered', () => {
  const stored = new Map<string, string>();
  const reload = vi.fn();
  vi.stubGlobal('LOCALE', 'en');
  vi.stubGlobal('location', { reload });
  // Map's set needs its own map as this, hence the bind.
  vi.stubGlobal('localStorage', { setItem: stored.set.bind(stored) });

  setLocale('en');
  expect([stored.get(LOCALE_STORAGE_KEY), reload.mock.calls.length]).toEqual(['en', 0]);
  setLocale('pl');
  expect([stored.get(LOCALE_STORAGE_KEY), reload.mock.calls.length]).toEqual(['pl', 1]);

  const full = () => {
    throw new Error('full');
  };
  // With a store that throws, setLocale never gets to its reload, so the count stays at the one
  // from the switch to Polish.
  vi.stubGlobal('localStorage', { setItem: full });
  expect(() => setLocale('pl')).toThrow('full');
  expect(reload).toHaveBeenCalledOnce();
});
