/**
 * All work in the backup folder, one task at a time: no backup is written while another device's is
 * read, and no two at once.
 */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { unlessStopped } from './stoppable.ts';

let lastTask: Promise<unknown> = Promise.resolve();
let stopping = new AbortController();

/**
 * The signal that the task gets also ends with the journal's session. `givenUp` is the answer to somebody
 * who stops while another task still runs, which may take minutes.
 */
export const runOnFolderQueue = async <Result>(
  task: (signal: AbortSignal) => Promise<Result>,
  signal?: AbortSignal,
  givenUp?: Result,
): Promise<Result> => {
  const stop = signal ? AbortSignal.any([signal, stopping.signal]) : stopping.signal;
  const isFree = lastTask;
  const running = isFree.then(() => task(stop));
  lastTask = running.catch(() => undefined);
  if (givenUp === undefined) return running;
  const begins = await unlessStopped(isFree, stop).then(
    () => true,
    () => false,
  );
  return begins ? running : givenUp;
};

/** Completes when nothing is at work in the folder any more. */
export const stopFolderWork = async () => {
  stopping.abort();
  stopping = new AbortController();
  await lastTask;
};

onSessionReset(() => void stopFolderWork());
