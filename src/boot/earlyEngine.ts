/**
 * Starts the database's worker from the start page, so that its engine loads beside the page's own
 * scripts. The app takes the worker over (`data/sqlite/workerConnection.ts`): change both together.
 */
import { startWorker } from './startWorker.ts';

export interface EnginePage {
  earlyDatabaseWorker?: Worker;
}

export const startEngine = (page: EnginePage, address: string) => {
  const worker = startWorker(address);
  // The app then starts a worker of its own, and can tell what is wrong.
  worker.onerror = (event) => {
    event.preventDefault();
    delete page.earlyDatabaseWorker;
  };
  worker.postMessage([{ id: -1, op: 'attach', args: {} }]);
  page.earlyDatabaseWorker = worker;
};
