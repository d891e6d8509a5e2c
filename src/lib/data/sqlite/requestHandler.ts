/** Handles the page's requests to the journal file one at a time, in the order they came. */
import { withoutKeys } from './engine.ts';
import type { JournalFile } from './journalFile.ts';
import {
  packRows,
  type DatabaseWorkerReply,
  type DatabaseWorkerRequest,
} from './workerProtocol.ts';

/** Half a frame: what a screen asks for at once, it can draw at once. */
const LONGEST_WAIT_MS = 8;

/** Begins with the name of the browser's own error for a closed file. */
const FILES_CLOSED = 'InvalidStateError: the browser has closed the files of the journal';

const describe = (error: unknown) => {
  if (error instanceof DOMException) return `${error.name}: ${error.message}`;
  return (error instanceof Error && error.message) || String(error);
};

export const makeRequestHandler = (
  file: JournalFile,
  send: (replies: readonly DatabaseWorkerReply[]) => void,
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

  const handle = async (request: DatabaseWorkerRequest): Promise<DatabaseWorkerReply> => {
    const { id } = request;
    try {
      const result = await run(request);
      return request.op === 'query'
        ? { id, ok: true, rows: packRows(result as Record<string, unknown>[]) }
        : { id, ok: true, result };
    } catch (error) {
      const hasLostFiles = await file.hasLostFiles();
      // The engine's own error would speak of a full device, or of a file that is no database.
      const reason = hasLostFiles ? FILES_CLOSED : withoutKeys(describe(error));
      return { id, ok: false, error: reason, hasLostFiles };
    }
  };

  const deliver = (replies: readonly DatabaseWorkerReply[]) => {
    try {
      send(replies);
    } catch (error) {
      // A result too large to send must not leave the page waiting.
      send(
        replies.map(({ id }) => ({ id, ok: false, error: describe(error), hasLostFiles: false })),
      );
    }
  };

  /** Replies to what came together go back together, unless one of them takes its time. */
  const handleAll = async (requests: readonly DatabaseWorkerRequest[]) => {
    let replies: DatabaseWorkerReply[] = [];
    let sentAt = performance.now();
    for (const [index, request] of requests.entries()) {
      replies.push(await handle(request));
      const now = performance.now();
      if (index < requests.length - 1 && now - sentAt < LONGEST_WAIT_MS) continue;
      deliver(replies);
      replies = [];
      sentAt = now;
    }
  };

  return (requests: readonly DatabaseWorkerRequest[]) => {
    last = last.then(() => handleAll(requests));
  };
};
