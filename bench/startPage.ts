/** How soon the start page paints, and how much it loads before the app can run. */
import { readFile } from 'node:fs/promises';
import { gzipSync } from 'node:zlib';
import { median, type Measurement } from './table.ts';
import type { Browser } from 'playwright';

const firstPaint = async (browser: Browser, address: string) => {
  const page = await browser.newPage();
  await page.goto(address);
  const time = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => resolve(list.getEntries()[0].startTime)).observe({
          type: 'paint',
          buffered: true,
        });
      }),
  );
  await page.close();
  return time;
};

/** The modules that the page asks for ahead of the app, as a host sends them. */
const scriptSize = async (browser: Browser, address: string, locale: string) => {
  const page = await browser.newPage({ locale });
  await page.goto(address);
  const modules = await page
    .locator('link[rel$="modulepreload"]')
    .evaluateAll((links) => links.map((link) => new URL((link as HTMLLinkElement).href).pathname));
  await page.close();
  if (modules.length === 0) throw new Error('the start page names no modules');
  const files = await Promise.all(modules.map((module) => readFile(`build${module}`)));
  const bytes = files.reduce((sum, file) => sum + gzipSync(file).length, 0);
  return `${(bytes / 1024).toFixed(1)} KB`;
};

export const measureStartPage = async (
  browser: Browser,
  address: string,
): Promise<Measurement[]> => {
  const times: number[] = [];
  for (let run = 0; run < 7; run += 1) times.push(await firstPaint(browser, address));
  return [
    { name: 'first paint', ms: median(times) },
    {
      name: 'start scripts, English, compressed',
      value: await scriptSize(browser, address, 'en'),
    },
    {
      name: 'start scripts, Polish, compressed',
      value: await scriptSize(browser, address, 'pl'),
    },
  ];
};
