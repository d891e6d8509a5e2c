/**
 * The journal's worker, and the next one once the browser has closed its files: no other way leads back
 * to them. Nothing of what failed then has been stored, so it is done again, once.
 */
import { openWorkerConnection, type DatabaseWorkerConnection } from './workerConnection.ts';

export interface LastingWorker {
  /** The one that has the files now. */
  current(): DatabaseWorkerConnection;
  /** Does the work again if the files were closed under it. */
  run<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Until it is let go of, no other worker takes this one's place. */
  hold(): () => void;
}

/** `reopen` answers once the new worker has the files. */
export const makeLastingWorker = (
  first: DatabaseWorkerConnection,
  reopen: (worker: DatabaseWorkerConnection) => Promise<unknown>,
): LastingWorker => {
  let worker = first;
  let failed: DatabaseWorkerConnection | undefined;
  const holders = new Set<symbol>();

  const replace = () => {
    worker.terminate();
    const next = openWorkerConnection();
    worker = next;
    reopen(next).catch(() => (failed = next));
  };

  const current = () => {
    const isCutOff = worker.hasLostFiles() || worker === failed;
    if (isCutOff && !worker.stopped() && holders.size === 0) replace();
    return worker;
  };

  return {
    current,

    async run(work) {
      const asked = current();
      try {
        return await work();
      } catch (error) {
        if (current() === asked || !asked.hasLostFiles()) throw error;
        return work();
      }
    },

    hold() {
      const holder = Symbol('holder');
      holders.add(holder);
      return () => void holders.delete(holder);
    },
  };
};
