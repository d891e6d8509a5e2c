/** How soon the start page paints, and how much it loads before the app can run. */
import { readFile } from 'node:fs/promises';
import { gzipSync } from 'node:zlib';
import type { Browser } from 'playwright';
import type { Measurement } from './table.ts';

const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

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

const scriptSize = async (locale: 'en' | 'pl') => {
  const html = await readFile('build/index.html', 'utf8');
  const graphs = [...html.matchAll(/\[(?:"\/_app\/[^"]+",?)+\]|\[(?:`\/_app\/[^`]+`,?)+\]/g)];
  const modules = graphs[locale === 'en' ? 0 : 1][0].match(/\/_app\/[^"`]+/g) ?? [];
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
    { name: 'start scripts, English, compressed', value: await scriptSize('en') },
    { name: 'start scripts, Polish, compressed', value: await scriptSize('pl') },
  ];
};
