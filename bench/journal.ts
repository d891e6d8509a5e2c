/** Measures the journal itself, without a screen. */
import { withDevice } from './device.ts';
import { serveBench } from './page.ts';
import type * as JournalRows from './journalRows.ts';
import type { Measurement } from './table.ts';

export const measureJournal = (address: string): Promise<Measurement[]> =>
  withDevice(address, async (page) => {
    await serveBench(page);
    await page.goto('/bench/');
    // The import runs in the page, so the journal is opened and measured there. Only the finished
    // rows, which are plain data, come back to Node.
    return page.evaluate(async (module) => {
      const rows = (await import(module)) as typeof JournalRows;
      return rows.measureJournal();
    }, '/bench/journalRows.js');
  });
