/** The browser profile that measurements of the journal run in. */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright';
import { chromiumArguments, findChromium } from '../scripts/chromium.ts';

/**
 * A profile on the disk: a private window keeps its files in another process, and each of their
 * reads and writes takes ten times as long as on a person's device.
 */
export const withDevice = async <Result>(
  baseURL: string,
  work: (page: Page) => Promise<Result>,
) => {
  const folder = await mkdtemp(join(tmpdir(), 'bench-'));
  try {
    const context = await chromium.launchPersistentContext(folder, {
      executablePath: findChromium(),
      args: chromiumArguments,
      baseURL,
      serviceWorkers: 'block',
      locale: 'en-GB',
      viewport: { width: 390, height: 844 },
    });
    try {
      return await work(await context.newPage());
    } finally {
      await context.close();
    }
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
};
