import { globSync, readFileSync } from 'node:fs';
import { sveltekit } from '@sveltejs/kit/vite';
import { svelte } from '@sveltejs/vite-plugin-svelte';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBareChromium, testArguments } from './scripts/chromium.ts';

const locale = process.env.LOCALE === 'pl' ? 'pl' : 'en';

const nodeTests = '{src,scripts,test}/**/*.test.ts';
const browserTests = '**/*.browser.test.ts';
/** Where days and times play a part, tests run far west and east of here, too. */
const timedTests = globSync(nodeTests, { exclude: [browserTests] }).filter((file) =>
  /epochDay|timestamp|\bDate\b/i.test(readFileSync(file, 'utf8')),
);

const inNode = (name: string, zone: string, include: string[]) => ({
  extends: true as const,
  plugins: [svelte()],
  test: {
    name,
    environment: 'node' as const,
    isolate: false,
    setupFiles: ['./test/nodeSetup.ts'],
    ...patience,
    env: { TZ: zone },
    include,
    exclude: [browserTests],
  },
});

/** A busy machine takes its time: only what never ends may fail by the clock. */
const patience = {
  testTimeout: 60_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 15_000 } },
};

export default defineConfig({
  define: { LOCALE: JSON.stringify(locale), APP_VERSION: '"0.0.0-test"' },
  worker: { format: 'es' },
  test: {
    projects: [
      inNode('node', 'Europe/Warsaw', [nodeTests]),
      inNode('node west', 'America/Los_Angeles', timedTests),
      inNode('node far east', 'Pacific/Auckland', timedTests),
      {
        extends: true,
        plugins: [sveltekit({ outDir: '.svelte-kit/test' })],
        optimizeDeps: {
          exclude: ['@evolu/sqlite-wasm', '@phi-ag/argon2'],
          include: [
            'svelte',
            'vitest-browser-svelte',
            'axe-core',
            '@fix-webm-duration/fix',
            'pdfjs-dist/legacy/build/pdf.mjs',
            'pdfjs-dist/legacy/build/pdf.worker.mjs',
          ],
        },
        test: {
          name: 'browser',
          ...patience,
          // Many pages share one browser, which can hold a frame or a gesture back; what is broken fails each time.
          retry: 2,
          // After the others, which would slow it down.
          sequence: { groupOrder: 1 },
          include: ['src/**/*.browser.test.ts'],
          setupFiles: ['./test/browserSetup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            instances: [{ browser: 'chromium' }],
            provider: playwright({
              launchOptions: { executablePath: findBareChromium(), args: testArguments },
            }),
          },
        },
      },
    ],
  },
});
