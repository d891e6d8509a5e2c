/** The journal's driver over a database in memory, for tests: the real engine without a file. */
import { wrapDatabaseConnection } from './connectionWrapper.ts';
import { loadEngine, runQuery, runStatement, type Engine, type EngineDatabase } from './engine.ts';
import { makeSerialTransaction } from './transactions.ts';
import type { DatabaseConnection, DatabaseDriver, SqlStatements } from './driver.ts';

/**
 * The promise is kept, not the engine, so that connections opened at the same moment share one
 * load.
 */
let engine: Promise<Engine> | undefined;

interface MemoryConnection extends DatabaseConnection {
  /** All that the database holds, for another one to begin with. */
  copyContent(): Uint8Array;
}

export const openMemoryDriver = async (content?: Uint8Array): Promise<DatabaseDriver> =>
  wrapDatabaseConnection(await openMemoryConnection(content));

export const openMemoryConnection = async (content?: Uint8Array): Promise<MemoryConnection> => {
  const sqlite = await (engine ??= loadEngine());
  const database = new sqlite.oo1.DB(':memory:');
  if (content) fill(sqlite, database, content);
  // Foreign keys are a setting of the connection and are not stored in the content, so a database
  // that begins with a copy needs this too.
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
    copyContent: () => sqlite.capi.sqlite3_js_db_export(database),
  };
};

const fill = ({ capi, wasm }: Engine, database: EngineDatabase, content: Uint8Array) => {
  const size = content.length;
  // The engine frees the bytes with the database, and takes more when it grows.
  const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE;
  // The engine reads only its own memory, so the content is copied there first and the caller's
  // array stays the caller's.
  const bytes = wasm.allocFromTypedArray(content);
  // The first size is that of the content, the second that of the buffer. They are equal, so there
  // is no spare room, and the first growth already depends on the resizeable flag.
  const code = capi.sqlite3_deserialize(database, 'main', bytes, size, size, flags);
  if (code !== 0) throw new Error(`sqlite3_deserialize failed: rc=${code}`);
};
