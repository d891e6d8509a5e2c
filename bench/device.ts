/** The browser profile that measurements of the journal run in. */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright';
import { chromiumArguments, findChromium } from '../scripts/chromium.ts';

interface Visit {
  /** The app keeps its files for use without a network. */
  readonly keepsApp?: boolean;
}

/** Starts the browser anew for each visit, with what the ones before have left on the device. */
type StartBrowser = <Result>(
  work: (page: Page) => Promise<Result>,
  visit?: Visit,
) => Promise<Result>;

/**
 * A profile on the disk: a private window keeps its files in another process, and each of their
 * reads and writes takes ten times as long as on a person's device.
 */
export const withProfile = async <Result>(
  baseURL: string,
  work: (start: StartBrowser) => Promise<Result>,
) => {
  const folder = await mkdtemp(join(tmpdir(), 'bench-'));
  try {
    return await work(async (use, { keepsApp = false } = {}) => {
      const context = await chromium.launchPersistentContext(folder, {
        executablePath: findChromium(),
        args: chromiumArguments,
        baseURL,
        serviceWorkers: keepsApp ? 'allow' : 'block',
        locale: 'en-GB',
        viewport: { width: 390, height: 844 },
      });
      try {
        return await use(await context.newPage());
      } finally {
        await context.close();
      }
    });
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
};

export const withDevice = <Result>(baseURL: string, work: (page: Page) => Promise<Result>) =>
  withProfile(baseURL, (start) => start(work));
