/**
 * The app's database worker with a stopwatch. What the engine itself takes for the statements of a
 * read or a save is what they would take without the app around it.
 */
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { encryptingPhotoStore } from '#lib/data/photos/photoStore.ts';
import { webPhotoFiles } from '#lib/data/photos/webPhotoFiles.ts';
import { wrapDatabaseConnection } from '#lib/data/sqlite/connectionWrapper.ts';
import { makeJournalFile, type JournalFile } from '#lib/data/sqlite/journalFile.ts';
import { makeRequestHandler } from '#lib/data/sqlite/requestHandler.ts';
import { makeSerialTransaction } from '#lib/data/sqlite/transactions.ts';
import type { SqlStatements } from '#lib/data/sqlite/driver.ts';
import type { DatabaseWorkerRequest } from '#lib/data/sqlite/workerProtocol.ts';

const file = makeJournalFile();
/** On the clock that all of the browser shares. */
const now = () => performance.timeOrigin + performance.now();

let worked: { readonly name: string; readonly at: number; readonly ms: number }[] = [];

const clock =
  (name: string, operation: (args: never) => Promise<unknown>) =>
  async (args: never): Promise<unknown> => {
    const at = now();
    try {
      return await operation(args);
    } finally {
      worked.push({ name, at, ms: now() - at });
    }
  };

const writes: Parameters<JournalFile['run']>[0][] = [];
let openedAt = 0;
let key: Uint8Array;
const photos = makeMemoryPhotoStore();
const clocked = {
  ...(Object.fromEntries(
    Object.entries(file).map(([name, operation]) => [name, clock(name, operation)]),
  ) as unknown as JournalFile),
  open(parameters: Parameters<JournalFile['open']>[0]) {
    openedAt = now();
    key = Uint8Array.fromHex(parameters.hexKey);
    return clock('open', file.open)(parameters as never) as Promise<void>;
  },
  run(statement: Parameters<JournalFile['run']>[0]) {
    writes.push(statement);
    return clock('run', file.run)(statement as never) as ReturnType<JournalFile['run']>;
  },
};

/** The open journal without a message for every statement: ten years are a quarter of a million. */
const openHere = () => {
  const exec = (sql: string) => file.exec({ sql });
  return wrapDatabaseConnection({
    exec,
    query: ((sql, params = []) => file.query({ sql, params })) as SqlStatements['query'],
    run: (sql, params = []) => file.run({ sql, params }),
    getUserVersion: () => Promise.reject(new Error('not asked for here')),
    setUserVersion: () => Promise.reject(new Error('not asked for here')),
    transaction: makeSerialTransaction({
      begin: () => exec('BEGIN'),
      commit: () => exec('COMMIT'),
      rollback: () => exec('ROLLBACK'),
    }),
    close: file.close,
  });
};

const orders = {
  /** How long the engine has worked since the last time; what it began after `until` is left out. */
  async takeEngineMs({ until = Infinity } = {}) {
    const taken = worked.filter(({ at }) => at < until);
    worked = [];
    return taken.reduce((sum, { ms }) => sum + ms, 0);
  },
  /** What was written since the last time. */
  takeWrites: async () => writes.splice(0),
  /** When the key was there. */
  takeOpeningTime: async () => openedAt,
  /** Loaded only here: otherwise each start of the app would wait for it. */
  async writeTenYears() {
    const { writeTenYears } = await import('./tenYears.ts');
    await writeTenYears(openHere(), photos, todayEpochDay());
  },
  /** All at once: one after the other, they take as long as everything else together. */
  async writePhotoFiles() {
    const files = encryptingPhotoStore(webPhotoFiles(), key);
    const names = await photos.list();
    await Promise.all(names.map(async (name) => files.write(name, (await photos.read(name))!)));
  },
};
export type BenchOrder = keyof typeof orders;

/** Orders from outside the page reach the worker here. */
Object.assign(globalThis, { orders });

const handle = makeRequestHandler({ ...clocked, ...orders }, (replies) => postMessage(replies));
addEventListener('message', ({ data }: MessageEvent<DatabaseWorkerRequest[]>) => handle(data));
