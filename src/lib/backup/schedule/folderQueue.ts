/**
 * All work in the backup folder, one task at a time: no backup is written while another device's is
 * read, and no two at once.
 */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

let lastTask: Promise<unknown> = Promise.resolve();
let stopping = new AbortController();

/** The task's own signal also ends with the journal's session. */
export const runOnFolderQueue = <Result>(
  task: (signal: AbortSignal) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> => {
  const stop = signal ? AbortSignal.any([signal, stopping.signal]) : stopping.signal;
  const running = lastTask.then(() => task(stop));
  lastTask = running.catch(() => undefined);
  return running;
};

/** Completes when nothing is at work in the folder any more. */
export const stopFolderWork = async () => {
  stopping.abort();
  stopping = new AbortController();
  await lastTask;
};

onSessionReset(() => void stopFolderWork());
