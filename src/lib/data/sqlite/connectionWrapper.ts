/**
 * Turns a platform's bare connection into the driver that the journal uses. Reads are cached, and
 * transactions and snapshots have the connection to themselves. Once the connection is disposed of, every
 * call that still waits fails, except for changes that the database may have stored already.
 */
import { ConnectionDisposedError, OutcomeUnknownError } from '../rules/connectionErrors.ts';
import { makeReadCache } from './readCache.ts';
import { isReadOnlySql } from './readOnlySql.ts';
import { runPostCommit } from './transactions.ts';
import type {
  CommitCallback,
  DatabaseConnection,
  DatabaseDriver,
  SnapshotScope,
  SqlParameters,
  SqlRow,
  TransactionScope,
} from './driver.ts';

/** How long a disposed connection still waits to hear whether the last changes were stored. */
const LAST_ANSWER_MS = 20_000;

const refuse = (message: string) => async (): Promise<never> => {
  throw new Error(message);
};

export const wrapDatabaseConnection = (connection: DatabaseConnection): DatabaseDriver => {
  const cache = makeReadCache();
  const disposal = makeDisposal();
  const turns = makeTurns(disposal.check);

  /** Runs an operation that may overlap others, but no exclusive section. */
  const shared = <Result>(
    operation: () => Promise<Result>,
    { writes = true, saves = false } = {},
  ) =>
    disposal.guard((isStoring) =>
      turns.share(() => {
        if (writes) cache.clear();
        if (saves) isStoring();
        return operation();
      }),
    );

  const exclusive = <Result>(work: () => Promise<Result>) =>
    turns.exclude(async () => {
      try {
        return await work();
      } finally {
        cache.clear();
      }
    });

  const query = async (sql: string, parameters: SqlParameters = []) => {
    disposal.check();
    // A cached answer must not overtake a transaction that was asked for before it.
    await turns.free();
    const reads = isReadOnlySql(sql);
    if (!reads) cache.clear();
    return cache.read(sql, parameters, () =>
      shared(() => connection.query(sql, parameters), { writes: !reads }),
    );
  };

  const transaction = async <Result>(body: (scope: TransactionScope) => Promise<Result>) => {
    cache.clear();
    const deferred: CommitCallback[] = [];
    const result = await disposal.guard((isStoring) =>
      exclusive(() =>
        connection.transaction(async () => {
          // A worker that lost its files has made another one start the transaction again.
          deferred.length = 0;
          const { scope, expire } = makeTransactionScope(connection, deferred, disposal.check);
          try {
            const written = await body(scope);
            disposal.check();
            isStoring();
            return written;
          } finally {
            expire();
          }
        }),
      ),
    );
    for (const callback of deferred) await runPostCommit(callback);
    return result;
  };

  const readSnapshot = <Result>(reader: (scope: SnapshotScope) => Promise<Result>) =>
    exclusive(async () => {
      const { assertLive, expire } = makeLife('snapshot scope has expired', disposal.check);
      try {
        return await reader({
          async query<Row extends object>(sql: string, parameters: SqlParameters = []) {
            assertLive();
            return connection.query<Row>(sql, parameters);
          },
        });
      } finally {
        expire();
      }
    });

  const driver: DatabaseDriver = {
    exec: (sql) => shared(() => connection.exec(sql)),
    query: <Row extends object = SqlRow>(sql: string, parameters?: SqlParameters) =>
      disposal.guard(() => query(sql, parameters)) as Promise<Row[]>,
    run: (sql, parameters) => shared(() => connection.run(sql, parameters), { saves: true }),
    getUserVersion: () => shared(() => connection.getUserVersion(), { writes: false }),
    setUserVersion: (version) => shared(() => connection.setUserVersion(version)),
    transaction,
    readSnapshot: (reader) => disposal.guard(() => readSnapshot(reader)),
    close: () => shared(() => connection.close()),
  };
  if (!connection.dispose) return driver;

  return {
    ...driver,
    async dispose() {
      if (disposal.isOver()) return;
      cache.clear();
      await disposal.dispose();
      connection.dispose?.();
      disposal.giveUp();
    },
  };
};

/** Fails all waiting and all later calls once the connection is disposed of. */
const makeDisposal = () => {
  let failure: Error | undefined;
  const waiting = new Set<(reason: Error) => void>();
  /** Calls whose change may be stored already: only the database's answer tells. */
  const storing = new Set<(reason: Error) => void>();
  let allIsStored = () => {};

  const check = () => {
    if (failure) throw failure;
  };

  return {
    check,
    isOver: () => failure !== undefined,

    guard<Result>(work: (isStoring: () => void) => Promise<Result>): Promise<Result> {
      return new Promise((resolve, reject) => {
        waiting.add(reject);
        const isStoring = () => {
          if (waiting.delete(reject)) storing.add(reject);
        };
        work(isStoring)
          .then(resolve, reject)
          .finally(() => {
            waiting.delete(reject);
            storing.delete(reject);
            if (storing.size === 0) allIsStored();
          });
      });
    },

    async dispose() {
      failure = new ConnectionDisposedError();
      for (const reject of waiting) reject(failure);
      waiting.clear();
      if (storing.size === 0) return;
      await new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, LAST_ANSWER_MS);
        allIsStored = () => {
          clearTimeout(timer);
          resolve();
        };
      });
    },

    /** For when the connection is gone, and no answer can come any more. */
    giveUp() {
      for (const reject of storing) reject(new OutcomeUnknownError());
      storing.clear();
    },
  };
};

/**
 * Lets shared operations overlap, and exclusive sections run alone. Both keep the order of their calls, so
 * that of two changes the later one counts.
 */
const makeTurns = (check: () => void) => {
  /** Shared operations that run, or still wait for their turn. */
  const unsettled = new Set<Promise<unknown>>();
  let newestSection: Promise<void> | undefined;
  let lastSection: Promise<unknown> = Promise.resolve();

  return {
    async free() {
      while (newestSection) await newestSection;
      check();
    },

    async share<Result>(operation: () => Promise<Result>) {
      check();
      const section = newestSection;
      const inTurn = async () => {
        if (section) {
          await section;
          check();
        }
        return operation();
      };
      const call = inTurn();
      unsettled.add(call);
      try {
        return await call;
      } finally {
        unsettled.delete(call);
      }
    },

    async exclude<Result>(work: () => Promise<Result>) {
      check();
      let end = () => {};
      const over = new Promise<void>((resolve) => (end = resolve));
      newestSection = over;
      const earlier = [...unsettled];

      const section = lastSection.then(async () => {
        try {
          check();
          await Promise.allSettled(earlier);
          check();
          return await work();
        } finally {
          if (newestSection === over) newestSection = undefined;
          end();
        }
      });
      lastSection = section.catch(() => undefined);
      return section;
    },
  };
};

const makeLife = (message: string, check: () => void) => {
  let live = true;
  return {
    assertLive() {
      check();
      if (!live) throw new Error(message);
    },
    expire: () => {
      live = false;
    },
  };
};

const makeTransactionScope = (
  connection: DatabaseConnection,
  deferred: CommitCallback[],
  check: () => void,
) => {
  const { assertLive, expire } = makeLife('transaction scope has expired', check);

  const whileLive =
    <Parameters extends unknown[], Result>(
      operation: (...parameters: Parameters) => Promise<Result>,
    ) =>
    async (...parameters: Parameters) => {
      assertLive();
      return operation(...parameters);
    };

  const scope: TransactionScope = {
    exec: whileLive((sql) => connection.exec(sql)),
    query: whileLive((sql: string, parameters?: SqlParameters) =>
      connection.query(sql, parameters),
    ) as TransactionScope['query'],
    run: whileLive((sql: string, parameters?: SqlParameters) => connection.run(sql, parameters)),
    getUserVersion: whileLive(() => connection.getUserVersion()),
    setUserVersion: whileLive((version) => connection.setUserVersion(version)),
    deferUntilCommit(callback) {
      assertLive();
      deferred.push(callback);
    },
    transaction: whileLive(refuse('nested transactions are not supported')),
    readSnapshot: whileLive(refuse('read snapshots cannot start inside a transaction')),
    close: whileLive(refuse('a transaction scope cannot close the connection')),
  };
  return { scope, expire };
};
