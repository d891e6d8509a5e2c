/** Handles the page's requests to the journal file one at a time, in the order they came. */
import { withoutKeys } from './engine.ts';
import type { JournalFile } from './journalFile.ts';
import type { DatabaseWorkerReply, DatabaseWorkerRequest } from './workerProtocol.ts';

const describe = (error: unknown) => {
  if (error instanceof DOMException) return `${error.name}: ${error.message}`;
  return (error instanceof Error && error.message) || String(error);
};

export const makeRequestHandler = (
  file: JournalFile,
  reply: (reply: DatabaseWorkerReply) => void,
) => {
  let last: Promise<void> = Promise.resolve();
  /** A failed "attach" or "open" answers every request until "close". */
  let latched: unknown;

  const run = async ({ op, args }: DatabaseWorkerRequest) => {
    if (latched && op !== 'close') throw latched;
    if (!Object.hasOwn(file, op)) throw new Error(`unknown database operation: ${op}`);
    const operation = file[op] as (args: Record<string, unknown>) => Promise<unknown>;
    try {
      return await operation(args);
    } catch (error) {
      if (op === 'attach' || op === 'open') latched = error;
      throw error;
    } finally {
      if (op === 'close') latched = undefined;
    }
  };

  const handle = async (request: DatabaseWorkerRequest) => {
    const { id } = request;
    try {
      reply({ id, ok: true, result: await run(request) });
    } catch (error) {
      reply({ id, ok: false, error: withoutKeys(describe(error)) });
    }
  };

  return (request: DatabaseWorkerRequest) => {
    last = last.then(() => handle(request));
  };
};
