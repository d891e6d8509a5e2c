/** Builds and serves the release, and measures it in Chromium on ten years of a journal. */
import { chromium } from 'playwright';
import { measureArchives } from '../bench/archives.ts';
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
try {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: chromiumArguments,
  });
  try {
    printTable('Start page', await measureStartPage(browser, address));
  } finally {
    await browser.close();
  }
  printTable('Journal', await measureJournal(address));
  printTable('Backups', await measureArchives(address));
  printTable('Screens', await measureScreens(address));
} finally {
  stop();
}
