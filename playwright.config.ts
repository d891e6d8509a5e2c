import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { findBareChromium, testArguments } from './scripts/chromium.ts';

const port = Number(process.env.JOURNEYS_PORT ?? 4180);

/** They take longest, and would run on alone if they were begun last. */
const stories = '**/stories/*.journey.ts';

const widths = {
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true },
  desktop: { viewport: { width: 1280, height: 800 } },
};
const projectsOf = (suffix: string, which: { testMatch?: string; testIgnore?: string }) =>
  Object.entries(widths).map(([name, use]) => ({
    name: `${name}${suffix}`,
    dependencies: ['setup'],
    use,
    ...which,
  }));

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
    // Moving pictures cost much time to draw. Journeys that are about them, or press meanwhile, say so.
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: { executablePath: findBareChromium(), args: testArguments },
  },
  projects: [
    { name: 'setup', testMatch: '**/*.setup.ts' },
    ...projectsOf('-stories', { testMatch: stories }),
    ...projectsOf('', { testIgnore: stories }),
  ],
  webServer: {
    command: 'node scripts/serve.ts',
    env: { PORT: String(port) },
    url: `http://localhost:${port}/`,
    reuseExistingServer: false,
  },
});
