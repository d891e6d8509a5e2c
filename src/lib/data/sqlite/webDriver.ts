/** The journal's driver on the web: a worker owns the encrypted file. */
import { wrapDatabaseConnection } from './connectionWrapper.ts';
import { makeSerialTransaction } from './transactions.ts';
import {
  openWorkerConnection,
  runTakeOver,
  takePrewarmedWorker,
  type DatabaseWorkerConnection,
} from './workerConnection.ts';
import {
  bytesToHex,
  type DatabaseConnection,
  type DriverBundle,
  type SqlParameters,
  type SqlStatements,
} from './driver.ts';

const connect = (worker: DatabaseWorkerConnection): DatabaseConnection => {
  const exec = (sql: string) => worker.post('exec', { sql });
  const query = (sql: string, params: SqlParameters = []) =>
    worker.post<never[]>('query', { sql, params });

  return {
    exec,
    query: query as SqlStatements['query'],
    run: (sql, params = []) => worker.post('run', { sql, params }),
    async getUserVersion() {
      const [row] = (await query('PRAGMA user_version')) as { user_version: number }[];
      return row.user_version;
    },
    setUserVersion: (version) => exec(`PRAGMA user_version = ${Math.trunc(version)}`),
    transaction: makeSerialTransaction({
      // Not waited for: should it fail, the worker refuses what follows, too.
      begin: async () => void exec('BEGIN').catch(() => undefined),
      commit: () => exec('COMMIT'),
      rollback: () => exec('ROLLBACK'),
    }),
    async close() {
      try {
        await worker.post('close');
      } finally {
        worker.terminate();
      }
    },
    dispose: () => worker.terminate(),
  };
};

export const createWebDriver = (path: string, key: Uint8Array): DriverBundle => {
  const worker = takePrewarmedWorker(path) ?? openWorkerConnection();
  const file = { path, hexKey: bytesToHex(key) };
  // A failed open answers the first statement: the worker remembers it.
  worker.post('open', file).catch(() => undefined);

  const driver = wrapDatabaseConnection(connect(worker));
  worker.release = () => driver.close();

  /** A copy can be looked at and put back after its worker has gone, too. */
  const evenWhenGone = <Result>(op: 'preMigrationCopyIsUsable' | 'restorePreMigrationCopy') =>
    worker.gone()
      ? runTakeOver(async (temporary) => {
          await temporary.post('target', file);
          return temporary.post<Result>(op);
        })
      : worker.post<Result>(op);

  return {
    driver,
    fileOps: {
      preMigrationCopyIsUsable: () => evenWhenGone<boolean>('preMigrationCopyIsUsable'),
      restorePreMigrationCopy: () => evenWhenGone<void>('restorePreMigrationCopy'),
      copyDatabaseFile: () => worker.post('copyDatabaseFile'),
      cleanupPreMigrationCopy: () => worker.post('cleanupPreMigrationCopy'),
    },
    requestPersistentStorage: async () => (await navigator.storage?.persist?.()) ?? false,
  };
};
