/** The phone's encrypted database: the same engine, in a worker and a folder of its own. */
import { poolDirectoryName } from '#lib/data/sqlite/poolDirectory.ts';
import { isNotFound } from '#lib/data/sqlite/storageProbes.ts';
import {
  openWorkerConnection,
  type DatabaseWorkerConnection,
} from '#lib/data/sqlite/workerConnection.ts';
import type { ShellMemory } from './memory.ts';

/** Names the driver that makes a call, and numbers its calls. */
interface Stamp {
  readonly session: string;
  readonly seq: number;
}

interface Statement extends Stamp {
  readonly sql: string;
  readonly params?: readonly unknown[];
}

const fileOf = (name: string) => `emulated-phone/${name}`;
const existenceMark = (name: string) => `sqlite-${name}`;

export const makeSqlite = (memory: ShellMemory) => {
  let worker: DatabaseWorkerConnection | undefined;
  let owner: string | undefined;
  // Outlives the closing of the database, because `withFiles` needs it to point a new worker at
  // the same file.
  let target: { path: string; hexKey: string } | undefined;
  // The number due next from each session; a session not seen yet starts at 0.
  const nextSeq = new Map<string, number>();
  // The tail of the queue. It never rejects, so one failed call doesn't stop those behind it.
  let last: Promise<unknown> = Promise.resolve();

  // Starts `work` once everything queued before it has settled. The caller gets the real result or
  // error; only the copy kept in `last` has its error swallowed.
  const inTurn = <Result>(work: () => Promise<Result>) => {
    const result = last.then(work);
    last = result.catch(() => undefined);
    return result;
  };

  // Checks the number when the call arrives, before it queues, so calls must be made in order but
  // needn't be awaited one by one. After 0 and 1, a call numbered 3 throws and 2 stays due. A call
  // that was accepted uses up its number even if its work fails later.
  const stamped =
    <Options extends Stamp, Result>(run: (options: Options) => Promise<Result>) =>
    async (options: Options) => {
      const { session, seq } = options;
      const expected = nextSeq.get(session) ?? 0;
      if (seq !== expected) throw new Error(`call ${seq} came where ${expected} was due`);
      nextSeq.set(session, seq + 1);
      return inTurn(() => run(options));
    };

  const isOpen = () => worker !== undefined && !worker.gone();

  /** A late call of a driver that has gone must not reach the database of the next. */
  const connected = ({ session }: Stamp) => {
    // Checked when the call's turn comes, not when it was made, since the database may have been
    // closed or taken over while it waited.
    if (!isOpen() || session !== owner) throw new Error('the database is closed');
    return worker!;
  };

  const closeDatabase = async () => {
    // A worker that can't close properly is terminated all the same, so a broken one never blocks
    // the next `open`.
    await worker?.post('close').catch(() => undefined);
    worker?.terminate();
    worker = undefined;
  };

  /** File work goes on after the driver has closed, on a worker of its own. */
  const withFiles = async <Result>(
    stamp: Stamp,
    work: (connection: DatabaseWorkerConnection) => Promise<Result>,
  ) => {
    // While a database is open, only its owner gets through, on the worker in use. A second worker
    // is started only when none is open.
    if (isOpen()) return work(connected(stamp));
    const temporary = openWorkerConnection();
    try {
      await temporary.post('target', target);
      return await work(temporary);
    } finally {
      // Runs after failed work too, and its own error is swallowed so that it can't hide the one
      // from the work.
      await temporary.post('close').catch(() => undefined);
      temporary.terminate();
    }
  };

  const exec = (sql: string) => stamped((stamp) => connected(stamp).post('exec', { sql }));

  return {
    open: stamped(
      async ({ session, name, hexKey = '' }: Stamp & { name: string; hexKey?: string }) => {
        // A new driver takes over from the one before: its worker is closed first, and from the
        // change of `owner` on, calls of the former session are refused.
        await closeDatabase();
        worker = openWorkerConnection();
        owner = session;
        target = { path: fileOf(name), hexKey };
        await worker.post('open', target);
        // Set only after opening has succeeded, since `isPlaintextDatabase` answers from this mark
        // whether the database exists.
        await memory.set(existenceMark(name), true);
      },
    ),
    exec: stamped((call: Statement) => connected(call).post('exec', { sql: call.sql })),
    query: stamped(async (call: Statement) => ({
      rows: await connected(call).post('query', { sql: call.sql, params: call.params }),
    })),
    run: stamped((call: Statement) =>
      connected(call).post('run', { sql: call.sql, params: call.params }),
    ),
    getUserVersion: stamped(async (stamp) => {
      const [row] = await connected(stamp).post<{ user_version: number }[]>('query', {
        sql: 'PRAGMA user_version',
      });
      return { version: row.user_version };
    }),
    setUserVersion: stamped((call: Stamp & { version: number }) =>
      connected(call).post('exec', { sql: `PRAGMA user_version = ${Math.trunc(call.version)}` }),
    ),
    beginTransaction: exec('BEGIN'),
    commitTransaction: exec('COMMIT'),
    rollbackTransaction: exec('ROLLBACK'),
    close: stamped(async (stamp) => {
      // Throws for a session that no longer owns the database, so a late close can't shut the one
      // opened after it.
      connected(stamp);
      await closeDatabase();
    }),

    preMigrationCopyIsUsable: stamped(async (stamp) => ({
      usable: await withFiles(stamp, (files) => files.post<boolean>('preMigrationCopyIsUsable')),
    })),
    copyDatabaseFile: stamped((stamp) =>
      withFiles(stamp, (files) => files.post('copyDatabaseFile')),
    ),
    restorePreMigrationCopy: stamped((stamp) =>
      withFiles(stamp, (files) => files.post('restorePreMigrationCopy')),
    ),
    cleanupPreMigrationCopy: stamped((stamp) =>
      withFiles(stamp, (files) => files.post('cleanupPreMigrationCopy')),
    ),

    // Carries no stamp, so any caller may delete, but it still takes its turn in the queue and
    // never cuts into a running statement.
    deleteDatabase: ({ name }: { name: string }) =>
      inTurn(async () => {
        await closeDatabase();
        const root = await navigator.storage.getDirectory();
        try {
          await root.removeEntry(poolDirectoryName(fileOf(name)), { recursive: true });
        } catch (error) {
          // A folder that isn't there is already deleted. Any other failure is passed on before
          // the mark is removed, so the database still counts as existing.
          if (!isNotFound(error)) throw error;
        }
        await memory.delete(existenceMark(name));
      }),

    isPlaintextDatabase: async ({ name }: { name: string }) => ({
      exists: (await memory.get(existenceMark(name))) === true,
      plaintext: false,
    }),
  };
};
