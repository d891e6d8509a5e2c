/** Gathers the notices of all that the release carries, from the packages as they are installed. */
import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';
import type { LicenceEntry, LicenceNotices } from '../../src/routes/settings/licences/notices.ts';

interface PackageFacts {
  readonly version: string;
  readonly license: string;
  readonly author?: string | { readonly name: string };
  readonly dependencies?: Readonly<Record<string, string>>;
}

/** Needed for building, but parts of them end up in the app. */
const FRAMEWORK = ['svelte', '@sveltejs/kit', 'devalue'];
/** Packages ask for them that also run outside a browser. */
const NEVER_CARRIED = ['node-fetch', 'opencollective-postinstall'];
const FONT_SCOPE = '@fontsource-variable/';

const read = (file: string) => readFileSync(file, 'utf8').trim();
const folderOf = (name: string) => `node_modules/${name}`;
const readFacts = (folder: string): PackageFacts => JSON.parse(read(`${folder}/package.json`));

const withDependencies = (names: readonly string[], found = new Set<string>()) => {
  for (const name of names) {
    if (found.has(name) || NEVER_CARRIED.includes(name)) continue;
    found.add(name);
    withDependencies(Object.keys(readFacts(folderOf(name)).dependencies ?? {}), found);
  }
  return found;
};

export const listCarriedPackages = (): string[] => {
  const own = Object.keys(readFacts('.').dependencies ?? {});
  return [...withDependencies(own), ...FRAMEWORK].sort((a, b) => a.localeCompare(b));
};

const readNotices = (folder: string, pattern = /^(licen[cs]e|copyright|notice)/i) =>
  readdirSync(folder)
    .filter((name) => pattern.test(name))
    .sort()
    .map((name) => read(`${folder}/${name}`));

/** What a package carries that others have made, beside its own notice. */
const noticesInside: Readonly<Record<string, () => string[]>> = {
  'pdfjs-dist': () =>
    readNotices(`${folderOf('pdfjs-dist')}/wasm`, /^LICENSE_(?!.*(QCMS|QUICKJS))/),
  'tesseract.js': () => [read(`${folderOf('tesseract.js')}/dist/worker.min.js.LICENSE.txt`)],
  '@evolu/sqlite-wasm': () => {
    const code = read(`${folderOf('@evolu/sqlite-wasm')}/sqlite-wasm/jswasm/sqlite3.mjs`);
    return [code.slice(0, code.indexOf('*/') + 2)];
  },
};

/** Some packages only name their licence. Its wording then comes from one that brings it along. */
const WORDING: Readonly<Record<string, { readonly from: string; readonly start: string }>> = {
  MIT: { from: '@phi-ag/argon2', start: 'Permission is hereby granted' },
  'Apache-2.0': { from: 'tesseract.js-core', start: 'Apache License' },
};

const composeNotice = (name: string, { license, author }: PackageFacts) => {
  const wording = WORDING[license];
  if (!wording) throw new Error(`${name} brings no notice for its licence ${license}`);
  const [text] = readNotices(folderOf(wording.from));
  const holder = typeof author === 'object' ? author.name : author;
  return `Copyright (c) ${holder || name}\n\n${text.slice(text.indexOf(wording.start))}`;
};

export const gatherLicences = (): LicenceNotices => {
  const texts: string[] = [];
  /** The same words are kept once. */
  const place = (text: string) => {
    const known = texts.indexOf(text);
    return known === -1 ? texts.push(text) - 1 : known;
  };

  const describePackage = (name: string): LicenceEntry => {
    const folder = folderOf(name);
    const facts = readFacts(folder);
    const own = readNotices(folder);
    const notices = own.length > 0 ? own : [composeNotice(name, facts)];
    const isFont = name.startsWith(FONT_SCOPE);
    return {
      name: isFont ? JSON.parse(read(`${folder}/metadata.json`)).family : name,
      version: facts.version,
      licence: facts.license,
      texts: [...notices, ...(noticesInside[name]?.() ?? [])].map(place),
    };
  };
  /** For documents that don't bring their own. */
  const pdfFont = (name: string, licence: string, file: string): LicenceEntry => ({
    name,
    licence,
    texts: [place(read(`${folderOf('pdfjs-dist')}/standard_fonts/${file}`))],
  });

  const packages = listCarriedPackages();
  const isFont = (name: string) => name.startsWith(FONT_SCOPE);
  const sections = [
    { id: 'app', entries: packages.filter((name) => !isFont(name)).map(describePackage) },
    // The phone's app is built elsewhere, and adds what it carries there.
    { id: 'android', entries: [] },
    {
      id: 'fonts',
      entries: [
        ...packages.filter(isFont).map(describePackage),
        pdfFont('Foxit', 'BSD-3-Clause', 'LICENSE_FOXIT'),
        pdfFont('Liberation Sans', 'OFL-1.1', 'LICENSE_LIBERATION'),
      ],
    },
  ] as const;
  return { texts, sections };
};

const packageOf = (module: string) => /.*\/node_modules\/((?:@[^/]+\/)?[^/]+)\//.exec(module)?.[1];

/** Nothing gets into the release unnamed. */
export const withLicences = (): Plugin => {
  const named = listCarriedPackages();
  return {
    name: 'with-licences',
    generateBundle(_, bundle) {
      for (const chunk of Object.values(bundle)) {
        if (chunk.type !== 'chunk') continue;
        const unnamed = Object.keys(chunk.modules)
          .map(packageOf)
          .find((name) => name && !named.includes(name));
        if (unnamed) throw new Error(`${unnamed} is in the release, but not among its licences`);
      }
    },
  };
};
