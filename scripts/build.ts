/** Builds the release into `build/`: one app in two languages, behind one start page. */
import { spawn } from 'node:child_process';
import { mergeLocales } from './release/mergeLocales.ts';

const locales = ['en', 'pl'];
const quiet = process.argv.includes('--quiet');

const buildLocale = (locale: string) =>
  new Promise<void>((resolve, reject) => {
    let log = '';
    const build = spawn('vite', ['build', '--logLevel', 'warn'], {
      env: { ...process.env, LOCALE: locale },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    build.stdout.on('data', (text) => (log += text));
    build.stderr.on('data', (text) => (log += text));
    build.on('error', reject);
    build.on('close', (code) => {
      if (code !== 0) reject(new Error(`The build for "${locale}" failed:\n${log}`));
      else resolve();
    });
  });

// One after the other: both write the framework's generated types.
for (const locale of locales) await buildLocale(locale);
await mergeLocales(
  locales.map((locale) => `.svelte-kit/release-${locale}`),
  'build',
);
if (!quiet) console.log('The release stands in build/');
