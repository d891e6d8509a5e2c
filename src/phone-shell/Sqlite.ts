/** The phone's encrypted database: the same engine, in a worker and a folder of its own. */
import { poolDirectoryName } from '#lib/data/sqlite/poolDirectory.ts';
import {
  openWorkerConnection,
  type DatabaseWorkerConnection,
} from '#lib/data/sqlite/workerConnection.ts';
import type { ShellMemory } from './memory.ts';

interface Stamp {
  readonly session: string;
  readonly seq: number;
}

const fileOf = (name: string) => `emulated-phone/${name}`;
/** Set by tests: a journal from before the phone encrypted it. */
const PLAINTEXT_KEY = 'sqlite-plaintext';

export const makeSqlite = (memory: ShellMemory) => {
  let worker: DatabaseWorkerConnection | undefined;
  let target: { path: string; hexKey: string } | undefined;
  const nextSeq = new Map<string, number>();
  let last: Promise<unknown> = Promise.resolve();

  /** Late or repeated calls of a driver that has gone must not touch the database of the next. */
  const accept = ({ session, seq }: Stamp) => {
    const expected = nextSeq.get(session) ?? 0;
    if (seq !== expected) throw new Error(`call ${seq} came where ${expected} was due`);
    nextSeq.set(session, seq + 1);
  };

  const connected = () => {
    if (!worker || worker.gone()) throw new Error('the database is closed');
    return worker;
  };

  /** File work goes on after the driver has closed, on a worker of its own. */
  const withFiles = async <Result>(
    work: (connection: DatabaseWorkerConnection) => Promise<Result>,
  ) => {
    if (worker && !worker.gone()) return work(worker);
    const temporary = openWorkerConnection();
    try {
      await temporary.post('target', target);
      return await work(temporary);
    } finally {
      await temporary.post('close').catch(() => undefined);
      temporary.terminate();
    }
  };

  const statement =
    <Options extends Stamp, Result>(run: (options: Options) => Promise<Result>) =>
    async (options: Options) => {
      accept(options);
      const result = last.then(() => run(options));
      last = result.catch(() => undefined);
      return result;
    };
  const exec = (sql: string) => connected().post('exec', { sql });

  return {
    open: statement(async ({ name, hexKey = '' }: Stamp & { name: string; hexKey?: string }) => {
      await worker?.post('close').catch(() => undefined);
      worker?.terminate();
      worker = openWorkerConnection();
      target = { path: fileOf(name), hexKey };
      await worker.post('open', target);
      await memory.set(`sqlite-${name}`, true);
    }),
    exec: statement(({ sql }: Stamp & { sql: string }) => exec(sql)),
    query: statement(async ({ sql, params }: Stamp & { sql: string; params: unknown[] }) => ({
      rows: await connected().post('query', { sql, params }),
    })),
    run: statement(({ sql, params }: Stamp & { sql: string; params: unknown[] }) =>
      connected().post('run', { sql, params }),
    ),
    getUserVersion: statement(async () => {
      const [row] = await connected().post<{ user_version: number }[]>('query', {
        sql: 'PRAGMA user_version',
        params: [],
      });
      return { version: row.user_version };
    }),
    setUserVersion: statement(({ version }: Stamp & { version: number }) =>
      exec(`PRAGMA user_version = ${Math.trunc(version)}`),
    ),
    beginTransaction: statement(() => exec('BEGIN')),
    commitTransaction: statement(() => exec('COMMIT')),
    rollbackTransaction: statement(() => exec('ROLLBACK')),
    close: statement(async () => {
      const closing = connected();
      await closing.post('close');
      closing.terminate();
    }),

    preMigrationCopyIsUsable: statement(async () => ({
      usable: await withFiles((files) => files.post<boolean>('preMigrationCopyIsUsable')),
    })),
    copyDatabaseFile: statement(() => withFiles((files) => files.post('copyDatabaseFile'))),
    restorePreMigrationCopy: statement(() =>
      withFiles((files) => files.post('restorePreMigrationCopy')),
    ),
    cleanupPreMigrationCopy: statement(() =>
      withFiles((files) => files.post('cleanupPreMigrationCopy')),
    ),

    async deleteDatabase({ name }: { name: string }) {
      await worker?.post('close').catch(() => undefined);
      worker?.terminate();
      worker = undefined;
      const root = await navigator.storage.getDirectory();
      await root
        .removeEntry(poolDirectoryName(fileOf(name)), { recursive: true })
        .catch(() => undefined);
      await memory.delete(`sqlite-${name}`);
      await memory.delete(PLAINTEXT_KEY);
    },

    async isPlaintextDatabase({ name }: { name: string }) {
      const plaintext = (await memory.get<boolean>(PLAINTEXT_KEY)) === true;
      return { exists: plaintext || (await memory.get(`sqlite-${name}`)) === true, plaintext };
    },
  };
};
