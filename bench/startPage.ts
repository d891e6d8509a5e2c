/** How soon the start page paints, and how much it loads before the app can run. */
import { readFile } from 'node:fs/promises';
import { gzipSync } from 'node:zlib';
import { median, type Measurement } from './table.ts';
import type { Browser, BrowserContext, Page } from 'playwright';

const RUNS = 7;
const LIMIT_MS = 300;
const SLOW_LIMIT_MS = 800;
const SCRIPTS_LIMIT_KB = 190;

/** As browsers' own tools imitate a phone with a poor connection. */
const slowLine = {
  offline: false,
  latency: 150,
  downloadThroughput: (1.6 * 2 ** 20) / 8,
  uploadThroughput: (0.75 * 2 ** 20) / 8,
};

/**
 * Resolves with the time from the start of the navigation to the first paint entry. `buffered`
 * also hands over a paint that came before the observer, so it doesn't matter how late this is
 * called.
 */
const firstPaint = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => resolve(list.getEntries()[0].startTime)).observe({
          type: 'paint',
          buffered: true,
        });
      }),
  );

/**
 * `visit` opens a new page for each run, and it is closed before the next one, so no two pages
 * compete.
 */
const measurePaint = async (
  name: string,
  limitMs: number,
  visit: () => Promise<Page>,
): Promise<Measurement> => {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    const page = await visit();
    times.push(await firstPaint(page));
    await page.close();
  }
  return { name, ms: median(times), limitMs };
};

/** The first visit ends when the whole app is kept. */
export const keepApp = async (context: BrowserContext, address: string) => {
  const page = await context.newPage();
  await page.goto(address);
  await page.evaluate(async () => {
    const { active } = await navigator.serviceWorker.ready;
    // `ready` can resolve while the worker is still activating, so its state is polled until that
    // is over.
    while (active?.state !== 'activated') await new Promise((wait) => setTimeout(wait, 50));
  });
  await page.close();
};

/**
 * All pages share one context, because the service worker and what it keeps belong to that. The
 * line is cut only after `keepApp`, which needs the network.
 */
const measureOffline = async (browser: Browser, address: string) => {
  const context = await browser.newContext();
  await keepApp(context, address);
  await context.setOffline(true);
  const row = await measurePaint('first paint, offline', LIMIT_MS, async () => {
    const page = await context.newPage();
    await page.goto(address);
    return page;
  });
  await context.close();
  return row;
};

/** The modules that the page asks for ahead of the app, as a host sends them. */
const measureScripts = async (
  browser: Browser,
  address: string,
  name: string,
  locale: string,
): Promise<Measurement> => {
  const page = await browser.newPage({ locale });
  // Once the app runs, it asks for those of its first screen, too.
  await page.route('**/_app/**', (route) => route.abort());
  await page.goto(address);
  // The `href` property is already resolved against the page, so its path can be looked up under
  // `build`.
  const modules = await page
    .locator('link[rel$="modulepreload"]')
    .evaluateAll((links) => links.map((link) => new URL((link as HTMLLinkElement).href).pathname));
  await page.close();
  // An empty list would otherwise add up to 0.0 KB and pass the limit.
  if (modules.length === 0) throw new Error('the start page names no modules');
  const files = await Promise.all(modules.map((module) => readFile(`build${module}`)));
  // Each file is compressed by itself, as it is sent, and only then added up.
  const size = files.reduce((sum, file) => sum + gzipSync(file).length, 0) / 1024;
  const excess = size > SCRIPTS_LIMIT_KB ? ', EXCEEDED' : '';
  return { name, value: `${size.toFixed(1)} KB of ${SCRIPTS_LIMIT_KB}${excess}` };
};

export const measureStartPage = async (
  browser: Browser,
  address: string,
): Promise<Measurement[]> => {
  // Every visit gets a context of its own without a service worker, so nothing kept by an earlier
  // visit speeds it up.
  const visit = async (line?: typeof slowLine) => {
    const page = await browser.newPage({ serviceWorkers: 'block' });
    if (line) {
      const devTools = await page.context().newCDPSession(page);
      // Must come before `goto`. The rates are bytes per second: 1.6 × 2^20 bits make about
      // 209,715 bytes.
      await devTools.send('Network.emulateNetworkConditions', line);
    }
    await page.goto(address, { waitUntil: 'commit' });
    return page;
  };
  return [
    await measurePaint('first paint', LIMIT_MS, () => visit()),
    await measurePaint('first paint on a slow line', SLOW_LIMIT_MS, () => visit(slowLine)),
    await measureOffline(browser, address),
    await measureScripts(browser, address, 'start scripts, English, compressed', 'en'),
    await measureScripts(browser, address, 'start scripts, Polish, compressed', 'pl'),
  ];
};
