/** Builds what the measurements run inside the browser, and lays it beside the release. */
import { readFile } from 'node:fs/promises';
import { svelte } from '@sveltejs/vite-plugin-svelte';
import { build } from 'vite';
import type { Page } from 'playwright';

const FOLDER = '.cache/bench';

export const buildBench = () =>
  build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    // Workers that start from a blob look for their files beside their own module.
    base: './',
    define: { LOCALE: '"en"', APP_VERSION: '"0"' },
    plugins: [svelte({ configFile: false })],
    worker: { format: 'es' },
    build: {
      outDir: FOLDER,
      emptyOutDir: true,
      assetsInlineLimit: 0,
      modulePreload: false,
      rolldownOptions: {
        input: ['bench/journalRows.ts', 'bench/archiveRows.ts', 'bench/databaseWorker.ts'],
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
      },
    },
  });

const mediaTypes: Record<string, string> = {
  js: 'text/javascript',
  wasm: 'application/wasm',
  css: 'text/css',
};

export const serveBench = (page: Page) =>
  page.route('**/bench/**', async (route) => {
    const file = new URL(route.request().url()).pathname.replace('/bench/', '');
    await route.fulfill({
      body: file ? await readFile(`${FOLDER}/${file}`) : '<!doctype html><title>bench</title>',
      contentType: mediaTypes[file.split('.').at(-1)!] ?? 'text/html',
      // An isolated page gets the finer clock.
      headers: {
        'cross-origin-opener-policy': 'same-origin',
        'cross-origin-embedder-policy': 'require-corp',
      },
    });
  });
