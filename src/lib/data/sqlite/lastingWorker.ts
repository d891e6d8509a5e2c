/**
 * Keeps a worker for the journal. When the browser has closed the journal's files, only a new worker can
 * open them again. The call that failed has stored nothing, so the new worker does it once more.
 */
import { openWorkerConnection, type DatabaseWorkerConnection } from './workerConnection.ts';

export interface LastingWorker {
  /** The worker that has the files now. */
  current(): DatabaseWorkerConnection;
  /** Does the work a second time if the browser closed the files during the first. */
  run<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Keeps this worker, even without its files, until the function that it gives is called. */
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
