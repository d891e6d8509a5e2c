/** What the journal's databases offer: the contract that all stores, migrations and archives use. */

export type SqlValue = null | number | string | Uint8Array;
export type SqlRow = Record<string, SqlValue>;
export type SqlParameters = readonly SqlValue[];

export interface RunResult {
  readonly changes: number;
  readonly lastInsertRowid: number;
}

/** Statements, as a connection, a driver and a transaction scope take them. */
export interface SqlStatements {
  /** Runs SQL that may hold several statements. */
  exec(sql: string): Promise<void>;
  query<Row extends object = SqlRow>(sql: string, parameters?: SqlParameters): Promise<Row[]>;
  run(sql: string, parameters?: SqlParameters): Promise<RunResult>;
  getUserVersion(): Promise<number>;
  setUserVersion(version: number): Promise<void>;
}

/** The bare operations that a platform supplies. */
export interface DatabaseConnection extends SqlStatements {
  transaction<Result>(body: () => Promise<Result>): Promise<Result>;
  close(): Promise<void>;
  /** Stops the connection at once. */
  dispose?(): void;
}

/** Work that waits for the commit; it never runs when the transaction rolls back. */
export type CommitCallback = () => Promise<void>;

export interface TransactionScope extends SqlStatements {
  deferUntilCommit(callback: CommitCallback): void;
  transaction(body: unknown): Promise<never>;
  readSnapshot(reader: unknown): Promise<never>;
  close(): Promise<never>;
}

export type SnapshotScope = Pick<SqlStatements, 'query'>;

export interface DatabaseDriver extends SqlStatements {
  transaction<Result>(body: (scope: TransactionScope) => Promise<Result>): Promise<Result>;
  /** Reads that belong together: nothing else reaches the database while the reader runs. */
  readSnapshot<Result>(reader: (scope: SnapshotScope) => Promise<Result>): Promise<Result>;
  close(): Promise<void>;
  /** Ends the connection, whatever still runs, but first waits a while for changes that are being stored. */
  dispose?(): Promise<void>;
}

/** The copy of the journal file that is kept while its schema changes. */
export interface DatabaseFileOps {
  preMigrationCopyIsUsable(): Promise<boolean>;
  copyDatabaseFile(): Promise<void>;
  restorePreMigrationCopy(): Promise<void>;
  cleanupPreMigrationCopy(): Promise<void>;
}

export interface DriverBundle {
  readonly driver: DatabaseDriver;
  readonly fileOps: DatabaseFileOps;
  requestPersistentStorage(): Promise<boolean>;
}

export const bytesToHex = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
