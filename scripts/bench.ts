/** Builds and serves the release, and measures it in Chromium. */
import { chromium } from 'playwright';
import { measureStartPage } from '../bench/startPage.ts';
import { printTable } from '../bench/table.ts';
import { chromiumArguments, findChromium } from './chromium.ts';
import { serveRelease } from './serve.ts';

if (!process.argv.includes('--built')) await import('./build.ts');
const { address, stop } = await serveRelease();
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: chromiumArguments,
});
try {
  printTable([...(await measureStartPage(browser, address))]);
} finally {
  await browser.close();
  stop();
}
