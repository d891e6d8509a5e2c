/** Gives the page's journal the worker with the stopwatch, and asks it what the engine took. */
import { median } from './table.ts';
import type { BenchOrder } from './databaseWorker.ts';
import type { DatabaseWorkerReply } from '#lib/data/sqlite/workerProtocol.ts';

const RealWorker = Worker;
let newest: Worker;

globalThis.Worker = function startMeasuredWorker(address: string | URL, options: WorkerOptions) {
  // The database's worker starts from a blob, so only its name tells it from other workers.
  if (!options.name?.includes('database')) return new RealWorker(address, options);
  newest = new RealWorker('/bench/databaseWorker.js', { type: 'module' });
  return newest;
} as unknown as typeof Worker;

/** Far from the numbers that the journal gives its own requests. */
let nextId = 1e9;

export const orderWorker = <Result = void>(op: BenchOrder): Promise<Result> => {
  const worker = newest;
  const id = (nextId += 1);
  return new Promise((resolve, reject) => {
    const receive = ({ data }: MessageEvent<readonly DatabaseWorkerReply[]>) => {
      const reply = data.find((one) => one.id === id);
      if (!reply) return;
      worker.removeEventListener('message', receive);
      if (!reply.ok) reject(new Error(reply.error));
      else if ('result' in reply) resolve(reply.result as Result);
    };
    worker.addEventListener('message', receive);
    worker.postMessage([{ id, op, args: {} }]);
  });
};

export interface Sample {
  readonly ms: number;
  readonly bareMs: number;
}

/** Runs `work` again and again; `prepare` isn't counted. */
export const measure = async (
  runs: number,
  work: (run: number) => Promise<unknown>,
  prepare: (run: number) => Promise<unknown> = async () => {},
): Promise<Sample> => {
  const samples: Sample[] = [];
  for (let run = 0; run < runs; run += 1) {
    await prepare(run);
    await orderWorker('takeEngineMs');
    const start = performance.now();
    await work(run);
    const ms = performance.now() - start;
    samples.push({ ms, bareMs: await orderWorker<number>('takeEngineMs') });
  }
  return {
    ms: median(samples.map((sample) => sample.ms)),
    bareMs: median(samples.map((sample) => sample.bareMs)),
  };
};
