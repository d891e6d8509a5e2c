/*
 * Checks how preferences and the device's wishes combine into the page's outward look.
 * `computeDocumentChrome` is called with plain objects and needs no page.
 */
import { expect, test } from 'vitest';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { computeDocumentChrome } from './documentChrome.ts';

const calm = { prefersDark: false, prefersReducedMotion: false };

test('a disguise hides the flag until the journal shows, and name and icon always', () => {
  const preferences = { ...PREFERENCE_DEFAULTS, disguise: true, palette: 'lesbian' };
  const outside = { icon: 'favicon-notes.svg', manifest: 'manifest-notes.webmanifest' };
  // Without the third argument the journal counts as hidden. Passing true brings back the palette,
  // but not icon or manifest.
  expect(computeDocumentChrome(preferences, calm)).toMatchObject({ palette: 'notes', ...outside });
  expect(computeDocumentChrome(preferences, calm, true)).toMatchObject({
    palette: 'lesbian',
    ...outside,
  });
});

test('the device decides where the person left it open, and may always ask for stillness', () => {
  const device = { prefersDark: true, prefersReducedMotion: true };
  expect(computeDocumentChrome(PREFERENCE_DEFAULTS, device)).toMatchObject({
    theme: 'dark',
    a11yMotion: 'reduce',
    icon: 'favicon-trans.svg',
  });
  // Without `as const` the theme would widen to string and no longer fit the preferences.
  const light = { ...PREFERENCE_DEFAULTS, theme: 'light' as const };
  expect(computeDocumentChrome(light, device).theme).toBe('light');
});
