/*
 * Checks the licence notices against the packages that are really installed, the build's guard
 * against packages without an entry, and the functions that prepare the notices for the screen.
 * The first test reads `package.json` and `node_modules`, so it notices when a new dependency
 * lacks a notice. The others use small invented bundles and sections.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import {
  licenceFacts,
  listShownSections,
  type LicenceSection,
} from '../../src/routes/settings/licences/notices.ts';
import { gatherLicences, withLicences } from './licences.ts';

test('whatever the app depends on is named, each with its whole notice', () => {
  const { texts, sections } = gatherLicences();
  const entries = sections.flatMap((section) => section.entries);
  const names = entries.map(({ name }) => name);
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  // Fonts are listed by their family, such as "Nunito", so their package names would not be found
  // among the entries.
  const isFont = (name: string) => name.startsWith('@fontsource');
  expect(names).toEqual(
    expect.arrayContaining(Object.keys(dependencies).filter((name) => !isFont(name))),
  );
  expect(names).toEqual(expect.arrayContaining(['svelte', 'tesseract.js-core', 'Nunito']));
  expect(names).not.toContain('node-fetch');

  for (const { name, texts: places } of entries) {
    const notice = places.map((place) => texts[place]).join('\n');
    expect(notice.length, name).toBeGreaterThan(400);
  }
  // Entries point to texts by index, and equal texts share one index, so no text may occur twice.
  expect(new Set(texts).size).toBe(texts.length);
});

test('a package without an entry stops the build', () => {
  // The hook is called without a plugin context, which works only as long as it doesn't use
  // `this`. Its first argument is ignored.
  const check = withLicences().generateBundle as unknown as (_: null, bundle: object) => void;
  const bundleOf = (module: string) => ({ 'a.js': { type: 'chunk', modules: { [module]: {} } } });
  expect(() => check(null, bundleOf('/app/node_modules/svelte/src/index.js'))).not.toThrow();
  expect(() => check(null, bundleOf('/app/node_modules/@new/thing/index.js'))).toThrow(
    '@new/thing',
  );
});

// The empty `fonts` section is left out on both platforms, and `android` shows only there. An
// entry without a version gives "MIT" alone, with no separator before it.
test('sections show where they apply, and facts leave out what isn’t known', () => {
  const entry = { name: 'a', licence: 'MIT', texts: [] };
  const sections: LicenceSection[] = [
    { id: 'app', entries: [entry] },
    { id: 'android', entries: [entry] },
    { id: 'fonts', entries: [] },
  ];
  const ids = (onAndroid: boolean) => listShownSections(sections, onAndroid).map(({ id }) => id);
  expect([ids(false), ids(true)]).toEqual([['app'], ['app', 'android']]);
  expect([licenceFacts(entry), licenceFacts({ ...entry, version: '1.2' })]).toEqual([
    'MIT',
    '1.2 · MIT',
  ]);
});
