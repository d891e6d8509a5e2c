/** The page's end of a database worker, and the care that two workers never hold the files at once. */
import { startWorker } from '../../../boot/startWorker.ts';
import databaseWorker from '../../../workers/database.ts?worker&url';
import {
  unpackRows,
  type DatabaseOperation,
  type DatabaseWorkerReply,
  type DatabaseWorkerRequest,
} from './workerProtocol.ts';

export interface DatabaseWorkerConnection {
  post<Result = void>(op: DatabaseOperation, args?: Record<string, unknown>): Promise<Result>;
  terminate(): void;
  /** True once the worker failed or was stopped. */
  gone(): boolean;
  /** True once it was stopped on purpose. */
  stopped(): boolean;
  /** True once the browser has closed the journal's files under the worker. */
  hasLostFiles(): boolean;
  /** Closes the connection's database; the journal's driver puts its own way here. */
  release(): Promise<void>;
}

interface Pending {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

const live = new Set<DatabaseWorkerConnection>();
let takeOver: Promise<unknown> | undefined;
let closeAll: Promise<unknown> | undefined;

const settled = (work: Promise<unknown> | undefined) => work?.catch(() => undefined);

/** The start page has started the first worker already (`src/boot/earlyEngine.ts`). */
const takeWorker = () => {
  const page = globalThis as { earlyDatabaseWorker?: Worker };
  const early = page.earlyDatabaseWorker;
  delete page.earlyDatabaseWorker;
  return early ?? startWorker(databaseWorker);
};

export const openWorkerConnection = (): DatabaseWorkerConnection => {
  const worker = takeWorker();
  const filesAreFree = Promise.all([settled(takeOver), settled(closeAll)]);
  const pending = new Map<number, Pending>();
  let nextId = 0;
  let failure: Error | undefined;
  let hasLostFiles = false;
  let isStopped = false;

  const failAll = () => {
    const waiting = [...pending.values()];
    pending.clear();
    waiting.forEach(({ reject }) => reject(failure!));
  };

  const settle = (reply: DatabaseWorkerReply) => {
    const request = pending.get(reply.id);
    pending.delete(reply.id);
    if (!reply.ok) hasLostFiles ||= reply.hasLostFiles;
    if (!reply.ok) request?.reject(new Error(reply.error));
    else request?.resolve('rows' in reply ? unpackRows(reply.rows) : reply.result);
  };
  worker.onmessage = ({ data }: MessageEvent<unknown>) => {
    if (Array.isArray(data)) data.forEach(settle);
  };
  worker.onerror = (event) => {
    event.preventDefault();
    failure ??= new Error(`the database worker stopped: ${event.message || 'no message'}`);
    failAll();
  };

  let outgoing: DatabaseWorkerRequest[] = [];

  const send = (requests: readonly DatabaseWorkerRequest[]) => {
    try {
      worker.postMessage(requests);
    } catch (error) {
      // Only one of the requests may be impossible to send.
      if (requests.length > 1) return requests.forEach((request) => send([request]));
      pending.get(requests[0].id)?.reject(error as Error);
      pending.delete(requests[0].id);
    }
  };

  /** Reads that are asked for together travel together: a message costs more than a small read. */
  const sendSoon = (request: DatabaseWorkerRequest) => {
    if (outgoing.push(request) > 1) return;
    queueMicrotask(() => {
      const requests = outgoing;
      outgoing = [];
      if (!failure) send(requests);
    });
  };

  const connection: DatabaseWorkerConnection = {
    post<Result>(op: DatabaseOperation, args: Record<string, unknown> = {}) {
      if (failure) return Promise.reject(failure);
      const request: DatabaseWorkerRequest = { id: nextId++, op, args };
      return new Promise<Result>((resolve, reject) => {
        pending.set(request.id, { resolve: (result) => resolve(result as Result), reject });
        void filesAreFree.then(() => sendSoon(request));
      });
    },

    terminate() {
      isStopped = true;
      worker.terminate();
      failure ??= new Error('the database worker was closed');
      failAll();
      live.delete(connection);
    },

    gone: () => failure !== undefined,
    stopped: () => isStopped,
    hasLostFiles: () => hasLostFiles,
    release: () => connection.post('close'),
  };
  live.add(connection);
  return connection;
};

/** Runs file work on a worker of its own; new connections hold back until it has settled. */
export const runTakeOver = <Result>(
  work: (connection: DatabaseWorkerConnection) => Promise<Result>,
): Promise<Result> => {
  const run = async () => {
    const connection = openWorkerConnection();
    try {
      return await work(connection);
    } finally {
      await connection.post('close').catch(() => undefined);
      connection.terminate();
    }
  };
  const running = run();
  takeOver = running;
  const forget = () => {
    if (takeOver === running) takeOver = undefined;
  };
  running.then(forget, forget);
  return running;
};

interface Prewarmed {
  readonly path: string;
  readonly connection: DatabaseWorkerConnection;
  readonly attached: Promise<void>;
}

let prewarmed: Prewarmed | undefined;

/** Loads the engine before the key is known, so that unlocking only has to open the file. */
export const prewarmDatabaseWorker = (path: string): Promise<void> => {
  if (!prewarmed) {
    try {
      const connection = openWorkerConnection();
      const attached = connection.post('attach', { path });
      prewarmed = { path, connection, attached };
      // Without its engine it never opens a journal: the next who asks starts another.
      attached.catch(() => {
        if (prewarmed?.connection === connection) void discardPrewarmedWorker();
      });
    } catch (error) {
      return Promise.reject(error);
    }
  }
  return prewarmed.attached;
};

export const takePrewarmedWorker = (path: string): DatabaseWorkerConnection | undefined => {
  if (prewarmed?.path !== path) return undefined;
  const { connection } = prewarmed;
  prewarmed = undefined;
  return connection;
};

export const discardPrewarmedWorker = async () => {
  const unused = prewarmed?.connection;
  prewarmed = undefined;
  if (!unused) return;
  await unused.post('close').catch(() => undefined);
  unused.terminate();
};

/** `persisted`: the page may come back, so running work ends in order before its files close. */
export const closeAllDatabaseWorkers = (persisted: boolean): Promise<void> => {
  prewarmed = undefined;
  const closeOne = async (connection: DatabaseWorkerConnection) => {
    if (!connection.gone()) {
      await (persisted ? connection.release() : connection.post('close')).catch(() => undefined);
    }
    connection.terminate();
  };
  const closing = Promise.all([...live].map(closeOne)).then(() => undefined);
  closeAll = closing;
  void closing.then(() => {
    if (closeAll === closing) closeAll = undefined;
  });
  return closing;
};

if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', ({ persisted }) => void closeAllDatabaseWorkers(persisted));
}
