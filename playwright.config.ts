import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { chromiumArguments, findChromium } from './scripts/chromium.ts';

const port = Number(process.env.JOURNEYS_PORT ?? 4180);

export default defineConfig({
  testDir: 'test/journeys',
  testMatch: '**/*.journey.ts',
  outputDir: 'test-results/journeys',
  reporter: 'list',
  fullyParallel: true,
  workers: availableParallelism(),
  timeout: 120_000,
  // A busy machine can be too slow for a gesture or a message; what is broken fails each time.
  retries: 2,
  expect: { timeout: 10_000 },
  use: {
    baseURL: `http://localhost:${port}`,
    locale: 'en-GB',
    serviceWorkers: 'block',
    permissions: ['camera', 'microphone'],
    launchOptions: { executablePath: findChromium(), args: chromiumArguments },
  },
  projects: [
    { name: 'setup', testMatch: '**/*.setup.ts' },
    {
      name: 'phone',
      dependencies: ['setup'],
      use: { viewport: { width: 390, height: 844 }, hasTouch: true },
    },
    {
      name: 'desktop',
      dependencies: ['setup'],
      // Moving pictures cost much time to draw. At phone width presses come while they move.
      use: { viewport: { width: 1280, height: 800 }, contextOptions: { reducedMotion: 'reduce' } },
    },
  ],
  webServer: {
    command: 'node scripts/serve.ts',
    env: { PORT: String(port) },
    url: `http://localhost:${port}/`,
    reuseExistingServer: false,
  },
});
