/** Measures backups, each beside the browser's own work with the same bytes. */
import { withDevice } from './device.ts';
import { serveBench } from './page.ts';
import type { CDPSession, Page } from 'playwright';
import type * as ArchiveRows from './archiveRows.ts';
import type { ArchiveStep } from './archiveRows.ts';
import type { Sample } from './measuredWorker.ts';
import { median, type Measurement } from './table.ts';

const RUNS = 3;
const MB = 2 ** 20;

/**
 * The page loads the module once, and later imports give the same instance. What one call leaves
 * there, such as the finished backup or the archive to merge, is there for the next; a navigation
 * in between would lose it.
 */
const call = <Result = void>(
  page: Page,
  name: keyof typeof ArchiveRows,
  step?: ArchiveStep,
): Promise<Result> =>
  page.evaluate(
    async ([module, order, given]) => {
      const rows = (await import(module)) as Record<string, (step?: string) => Promise<Result>>;
      return rows[order](given);
    },
    ['/bench/archiveRows.js', name, step] as const,
  );

/** By how many bytes objects and buffers grow at most, with what the browser hasn't yet freed. */
const watchMemory = async (devTools: CDPSession) => {
  const read = async () => {
    const { usedSize, backingStorageSize } = await devTools.send('Runtime.getHeapUsage');
    return usedSize + backingStorageSize;
  };
  // Garbage left by the copy before would otherwise raise the starting value and hide some of the
  // step's growth.
  await devTools.send('HeapProfiler.collectGarbage');
  const before = await read();
  let peak = before;
  let ended = false;
  // Nothing awaits the loop here, so it keeps reading while the step runs. A spike between two
  // readings isn't seen.
  const watching = (async () => {
    while (!ended) peak = Math.max(peak, await read());
  })();
  // When a step fails, the page goes, and the step's failure is what counts.
  watching.catch(() => undefined);
  return async () => {
    ended = true;
    // The reading under way still counts. If one has failed, this throws.
    await watching;
    return peak - before;
  };
};

const measureStep = async (page: Page, devTools: CDPSession, name: string, step: ArchiveStep) => {
  const samples: (Sample & { readonly grownBy: number })[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    const copyMs = await call<number>(page, 'measureCopy');
    const endWatch = await watchMemory(devTools);
    const { ms, bareMs } = await call<Sample>(page, 'measureStep', step);
    samples.push({ ms, bareMs: copyMs + bareMs, grownBy: await endWatch() });
  }
  // With 900 ms for the copy and 300 ms for the engine, the bare time is 1,200 ms and the limit
  // 2,400 ms. Each median is taken by itself, so the two can come from different runs; for memory
  // the worst run counts.
  const bareMs = median(samples.map((sample) => sample.bareMs));
  return {
    name,
    ms: median(samples.map(({ ms }) => ms)),
    bareMs,
    limitMs: 2 * bareMs,
    grownByMB: Math.max(...samples.map(({ grownBy }) => grownBy)) / MB,
    grownByLimitMB: 64,
  };
};

const measureMerge = async (page: Page, devTools: CDPSession): Promise<Measurement> => {
  const samples: Sample[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    // Needed before each run: it takes the snapshot first and then makes 1,000 rows older by one,
    // so that the snapshot is the newer side.
    await call(page, 'prepareMerge');
    await devTools.send('HeapProfiler.collectGarbage');
    samples.push(await call<Sample>(page, 'measureMerge'));
  }
  const bareMs = median(samples.map((sample) => sample.bareMs));
  return {
    name: 'merging 1,000 changed entries',
    ms: median(samples.map(({ ms }) => ms)),
    bareMs,
    limitMs: 8 * bareMs,
  };
};

export const measureArchives = (address: string): Promise<Measurement[]> =>
  withDevice(address, async (page) => {
    await serveBench(page);
    await page.goto('/bench/');
    await call(page, 'prepare');
    const devTools = await page.context().newCDPSession(page);
    // The order matters: the backup leaves the file that the check and the restore read.
    return [
      await measureStep(page, devTools, 'a backup of 100 MB with 500 photos', 'backup'),
      await measureStep(page, devTools, 'its check', 'check'),
      await measureStep(page, devTools, 'its restore', 'restore'),
      await measureMerge(page, devTools),
    ];
  });
