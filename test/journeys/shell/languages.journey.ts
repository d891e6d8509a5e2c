import { existsSync, globSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from '../journey.ts';
import { expectFirstStart } from '../person.ts';

const build = 'build';
const source = globSync('src/**/{texts,*Texts,*Messages}.ts').map((file) =>
  readFileSync(file, 'utf8'),
);

/** Whole sentences from one half of the text files. Short words can be the same in both languages. */
const sentencesOf = (half: 'en' | 'pl') =>
  source.flatMap((text) => {
    const [english, polish = ''] = text.split('const pl: typeof en = {');
    const literals = (half === 'en' ? english : polish).matchAll(/(['"])([^'"\\`\n]{25,})\1/g);
    return [...literals]
      .map(([, , sentence]) => sentence)
      .filter((sentence) => sentence.includes(' ') && !/\/|#/.test(sentence));
  });

/** All scripts that a page can load from the one it starts with. */
const scriptsFrom = (entry: string) => {
  const seen = new Map<string, string>();
  const visit = (file: string) => {
    // A library may name sources that it was made of.
    if (seen.has(file) || !existsSync(file)) return;
    const code = readFileSync(file, 'utf8');
    seen.set(file, code);
    for (const [, path] of code.matchAll(/["'`](\.{1,2}\/[^"'`]+\.js)["'`]/g)) {
      visit(join(dirname(file), path));
    }
  };
  visit(entry);
  return [...seen.values()].join('\n');
};

for (const [language, own, other] of [
  ['en', 'en', 'pl'],
  ['pl', 'pl', 'en'],
] as const) {
  test.describe(`the release in "${language}"`, () => {
    test.use({ locale: language });

    test('carries the texts of no other language', async ({ page }) => {
      const entries = new Set<string>();
      page.on('request', (request) => {
        const { pathname } = new URL(request.url());
        if (/\/entry\/.*\.js$/.test(pathname)) entries.add(join(build, pathname));
      });
      await page.goto('/');
      await expectFirstStart(page);
      const scripts = [...entries].map(scriptsFrom).join('\n');

      expect(sentencesOf(own).filter((text) => scripts.includes(text)).length).toBeGreaterThan(50);
      expect(sentencesOf(other).filter((text) => scripts.includes(text))).toEqual([]);
    });
  });
}
