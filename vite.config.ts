/*
 * Configures Vite for one language at a time, chosen by an environment variable. Loading it
 * already copies fonts, PDF files and text recognition files, for the development server and for
 * builds alike. Output folders carry the language in their names, so two languages don't overwrite
 * each other. Only when serving does it also write a start page and, if asked, add the phone
 * shell.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import adapter from '@sveltejs/adapter-static';
import { sveltekit } from '@sveltejs/kit/vite';
import { defineConfig } from 'vite';
import { phoneShell } from './scripts/release/phoneShell.ts';
import { copyFonts, copyPdfFiles } from './scripts/release/fonts.ts';
import { withOwnHabits } from './scripts/release/framework.ts';
import { gatherLicences, withLicences } from './scripts/release/licences.ts';
import { withFewFiles } from './scripts/release/moduleGroups.ts';
import { makeTemplate } from './scripts/release/startPage.ts';
import { copyTextRecognition } from './scripts/release/textRecognition.ts';
import { version } from './scripts/release/version.ts';

const locale = process.env.LOCALE === 'pl' ? 'pl' : 'en';

/** The release's start page is written by the merge; this one serves the development server. */
const writeDevelopmentTemplate = async () => {
  // Shadows the browser's own language list, so the page sees just the language being served.
  const oneLanguage = `<script>Object.defineProperty(navigator,'languages',{value:['${locale}']})</script>`;
  // Goes before the template's first script, so it runs earlier. The replacement is a function
  // because a string would have its `$` patterns interpreted.
  const template = (await makeTemplate())
    .replace('%boot.policy%', '')
    .replace('<script>', () => `${oneLanguage}${phone ? phoneShell.tag : ''}<script>`);
  const folder = `.svelte-kit/template-${locale}`;
  mkdirSync(folder, { recursive: true });
  writeFileSync(`${folder}/app.html`, template);
  return `${folder}/app.html`;
};

const phone = process.env.PHONE === '1';

copyFonts();
copyPdfFiles();
const textRecognition = copyTextRecognition();

/**
 * Defined values are inserted as source text, hence the JSON. The licence notices are encoded
 * twice, so the app receives a string that it has to parse.
 */
export default defineConfig(async ({ command }) => ({
  define: {
    LOCALE: JSON.stringify(locale),
    APP_VERSION: JSON.stringify(version),
    TEXT_RECOGNITION: JSON.stringify(textRecognition),
    LICENCE_NOTICES: JSON.stringify(JSON.stringify(gatherLicences())),
  },
  optimizeDeps: { exclude: ['@evolu/sqlite-wasm', '@phi-ag/argon2'] },
  worker: { format: 'es' as const, plugins: () => [withLicences()] },
  plugins: [
    withOwnHabits(),
    withLicences(),
    withFewFiles(),
    ...(phone && command === 'serve' ? [phoneShell.plugin()] : []),
    sveltekit({
      outDir: `.svelte-kit/${locale}`,
      adapter: adapter({ pages: `.svelte-kit/release-${locale}`, fallback: 'index.html' }),
      ...(command === 'serve' && { files: { appTemplate: await writeDevelopmentTemplate() } }),
      version: { name: version, pollInterval: 0 },
      serviceWorker: { register: false },
    }),
  ],
}));
