/** The journal's driver over a database in memory, for tests: the real engine without a file. */
import { wrapDatabaseConnection } from './connectionWrapper.ts';
import { loadEngine, runQuery, runStatement, type Engine } from './engine.ts';
import { makeSerialTransaction } from './transactions.ts';
import type { DatabaseConnection, DatabaseDriver, SqlStatements } from './driver.ts';

let engine: Promise<Engine> | undefined;

export const openMemoryDriver = async (): Promise<DatabaseDriver> =>
  wrapDatabaseConnection(await openMemoryConnection());

export const openMemoryConnection = async (): Promise<DatabaseConnection> => {
  const sqlite = await (engine ??= loadEngine());
  const database = new sqlite.oo1.DB(':memory:');
  database.exec('PRAGMA foreign_keys = ON');

  const exec = async (sql: string) => void database.exec(sql);
  return {
    exec,
    query: (async (sql, parameters) =>
      runQuery(database, sql, parameters)) as SqlStatements['query'],
    run: async (sql, parameters) => runStatement(sqlite, database, sql, parameters),
    getUserVersion: async () => Number(database.selectValue('PRAGMA user_version')),
    setUserVersion: (version) => exec(`PRAGMA user_version = ${Math.trunc(version)}`),
    transaction: makeSerialTransaction({
      begin: () => exec('BEGIN'),
      commit: () => exec('COMMIT'),
      rollback: () => exec('ROLLBACK'),
    }),
    close: async () => database.close(),
  };
};
