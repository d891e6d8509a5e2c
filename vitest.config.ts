import { sveltekit } from '@sveltejs/kit/vite';
import { svelte } from '@sveltejs/vite-plugin-svelte';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { chromiumArguments, findChromium } from './scripts/chromium.ts';

const locale = process.env.LOCALE === 'pl' ? 'pl' : 'en';

export default defineConfig({
  define: { LOCALE: JSON.stringify(locale), APP_VERSION: '"0.0.0-test"' },
  worker: { format: 'es' },
  test: {
    projects: [
      {
        extends: true,
        plugins: [svelte()],
        test: {
          name: 'node',
          environment: 'node',
          include: ['{src,scripts,test}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
        },
      },
      {
        extends: true,
        plugins: [sveltekit({ outDir: '.svelte-kit/test' })],
        optimizeDeps: {
          exclude: ['@evolu/sqlite-wasm', '@phi-ag/argon2'],
          include: [
            'svelte',
            'vitest-browser-svelte',
            'axe-core',
            'pdfjs-dist/legacy/build/pdf.mjs',
            'pdfjs-dist/legacy/build/pdf.worker.mjs',
          ],
        },
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.ts'],
          setupFiles: ['./test/browserSetup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            instances: [{ browser: 'chromium' }],
            provider: playwright({
              launchOptions: { executablePath: findChromium(), args: chromiumArguments },
            }),
          },
        },
      },
    ],
  },
});
