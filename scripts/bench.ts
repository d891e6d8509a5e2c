/**
 * Builds and serves the release, and measures it in Chromium on ten years of a journal. With
 * `--built` the release in `build/` is measured; the name of a table prints only that one.
 */
import { chromium } from 'playwright';
import { measureArchives } from '../bench/archives.ts';
import { measureFreshStarts } from '../bench/freshStarts.ts';
import { measureJournal } from '../bench/journal.ts';
import { buildBench } from '../bench/page.ts';
import { measureScreens } from '../bench/screens.ts';
import { measureStartPage } from '../bench/startPage.ts';
import { printTable } from '../bench/table.ts';
import { chromiumArguments, findChromium, provideChromium } from './chromium.ts';
import { serveRelease } from './serve.ts';

provideChromium();
if (!process.argv.includes('--built')) await import('./build.ts');
await buildBench();
const { address, stop } = await serveRelease();
const measureStart = async () => {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: chromiumArguments,
  });
  try {
    return await measureStartPage(browser, address);
  } finally {
    await browser.close();
  }
};
const tables = {
  'Start page': measureStart,
  'Fresh starts': measureFreshStarts,
  Journal: measureJournal,
  Backups: measureArchives,
  Screens: measureScreens,
};
const asked = process.argv.filter((argument) => argument in tables);
try {
  for (const [title, measure] of Object.entries(tables)) {
    if (asked.length === 0 || asked.includes(title)) printTable(title, await measure(address));
  }
} finally {
  stop();
}
