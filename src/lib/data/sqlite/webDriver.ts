/** The journal's driver on the web: a worker owns the encrypted file. */
import { wrapDatabaseConnection } from './connectionWrapper.ts';
import { makeLastingWorker, type LastingWorker } from './lastingWorker.ts';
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

/** A migration turns foreign keys off. A new worker would have them on, so this one stays until the end. */
const FOREIGN_KEYS = /^PRAGMA foreign_keys = (ON|OFF)$/;

/**
 * Each statement goes through worker.run and asks for the current worker only inside it, so
 * nothing here keeps a reference to a worker that has been replaced.
 */
const connect = (worker: LastingWorker): DatabaseConnection => {
  const post = <Result>(op: 'exec' | 'query' | 'run', args: Record<string, unknown>) =>
    worker.run(() => worker.current().post<Result>(op, args));
  const exec = (sql: string) => post<void>('exec', { sql });
  const query = (sql: string, params: SqlParameters = []) =>
    post<never[]>('query', { sql, params });
  // These go through the plain exec above. The next BEGIN waits until the last transaction has
  // committed or rolled back, as SQLite refuses a BEGIN inside another.
  const transaction = makeSerialTransaction({
    begin: () => exec('BEGIN'),
    commit: () => exec('COMMIT'),
    rollback: () => exec('ROLLBACK'),
  });
  let endHold: (() => void) | undefined;

  return {
    exec(sql) {
      const [, foreignKeys] = FOREIGN_KEYS.exec(sql) ?? [];
      // The hold outlives this call, because ON arrives in a later one. It is taken before OFF is
      // sent.
      if (foreignKeys === 'OFF') endHold = worker.hold();
      if (foreignKeys === 'ON') endHold?.();
      return exec(sql);
    },
    query: query as SqlStatements['query'],
    run: (sql, params = []) => post('run', { sql, params }),
    async getUserVersion() {
      const [row] = (await query('PRAGMA user_version')) as { user_version: number }[];
      return row.user_version;
    },
    setUserVersion: (version) => exec(`PRAGMA user_version = ${Math.trunc(version)}`),
    transaction: (body) =>
      worker.run(() => {
        // Taken before the transaction's turn comes, so it also covers the wait in the queue; it
        // ends on success and failure alike.
        const letGo = worker.hold();
        return transaction(body).finally(letGo);
      }),
    async close() {
      // This hold is never let go. The worker ends even if closing fails, and the caller still
      // gets that error.
      worker.hold();
      try {
        await worker.current().post('close');
      } finally {
        worker.current().terminate();
      }
    },
    dispose() {
      worker.hold();
      worker.current().terminate();
    },
  };
};

export const createWebDriver = (path: string, key: Uint8Array): DriverBundle => {
  const file = { path, hexKey: bytesToHex(key) };
  const open = (connection: DatabaseWorkerConnection) => {
    // Closing all workers for a page that may come back calls this, and so goes through the
    // wrapped driver. It reads driver only when called, after the assignment below.
    connection.release = () => driver.close();
    return connection.post('open', file);
  };
  const first = takePrewarmedWorker(path) ?? openWorkerConnection();
  const worker = makeLastingWorker(first, open);
  const driver = wrapDatabaseConnection(connect(worker));
  // A failed open answers the first statement: the worker remembers it.
  open(first).catch(() => undefined);

  /** The copy from before a migration can also be checked and restored after the worker has ended. */
  const evenWhenGone = <Result>(op: 'preMigrationCopyIsUsable' | 'restorePreMigrationCopy') =>
    worker.current().gone()
      ? runTakeOver(async (temporary) => {
          // The temporary worker has opened nothing, so it must be told the file before the
          // operation.
          await temporary.post('target', file);
          return temporary.post<Result>(op);
        })
      : worker.current().post<Result>(op);

  return {
    driver,
    fileOps: {
      preMigrationCopyIsUsable: () => evenWhenGone<boolean>('preMigrationCopyIsUsable'),
      restorePreMigrationCopy: () => evenWhenGone<void>('restorePreMigrationCopy'),
      copyDatabaseFile: () => worker.current().post('copyDatabaseFile'),
      cleanupPreMigrationCopy: () => worker.current().post('cleanupPreMigrationCopy'),
    },
    // Answers false where the browser lacks this API.
    requestPersistentStorage: async () => (await navigator.storage?.persist?.()) ?? false,
  };
};
