/** The SQLite engine: loading it, and running statements on one of its databases. */
import loadSqlite, { type Database, type Sqlite3Static } from '@evolu/sqlite-wasm';
import { errorText } from '../rules/errorText.ts';
import type { RunResult, SqlParameters, SqlRow, SqlValue } from './driver.ts';

export type Engine = Sqlite3Static;
export type EngineDatabase = Database;
export type FilePool = Awaited<ReturnType<Engine['installOpfsSAHPoolVfs']>>;

/** Whatever names a key in a statement or a file address must not get out with an error text. */
export const withoutKeys = (text: string) =>
  text.replace(/(hexkey\s*=\s*'?)[0-9a-f]+/gi, '$1…').replace(/\b[0-9a-f]{64}\b/gi, '…');

/** Statements that take a deletion back hold the journal's text as it was. */
const withoutTexts = (text: string) => text.replace(/'(?:[^']|'')*'/g, "'…'");

const quietly =
  (write: (...parts: unknown[]) => void) =>
  (...parts: unknown[]) =>
    write(...parts.map((part) => withoutTexts(withoutKeys(errorText(part)))));

export const loadEngine = async (): Promise<Engine> => {
  // The engine's wrapper prints failed statements.
  Object.assign(globalThis, {
    sqlite3ApiConfig: {
      warn: quietly(console.warn),
      error: quietly(console.error),
      log: () => {},
      debug: () => {},
    },
  });
  return loadSqlite({ print: quietly(console.log), printErr: quietly(console.error) });
};

export const runQuery = (
  database: EngineDatabase,
  sql: string,
  parameters: SqlParameters = [],
): SqlRow[] => {
  const columnNames: string[] = [];
  const rows = database.exec({
    sql,
    bind: parameters.length > 0 ? [...parameters] : undefined,
    rowMode: 'array',
    columnNames,
    returnValue: 'resultRows',
  }) as SqlValue[][];
  // The engine's own records have no prototype: slow to build, and slower to send to the page.
  return rows.map((values) => {
    const row: SqlRow = {};
    for (let index = 0; index < values.length; index += 1) row[columnNames[index]] = values[index];
    return row;
  });
};

export const runStatement = (
  engine: Engine,
  database: EngineDatabase,
  sql: string,
  parameters: SqlParameters = [],
): RunResult => {
  database.exec({ sql, bind: parameters.length > 0 ? [...parameters] : undefined });
  return {
    changes: Number(database.changes()),
    lastInsertRowid: Number(engine.capi.sqlite3_last_insert_rowid(database)),
  };
};
