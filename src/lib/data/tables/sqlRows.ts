/** Small routines that every record store uses on its rows. */
import type { RunResult, SqlParameters, SqlStatements, SqlValue } from '../sqlite/driver.ts';

/** `table` and `condition` are written in the code, never taken from outside. */
export const findRowId = async (
  db: Pick<SqlStatements, 'query'>,
  table: string,
  condition: string,
  parameters: SqlParameters,
  by: string,
): Promise<number> => {
  const [row] = await db.query<{ id: number }>(
    `SELECT id FROM ${table} WHERE ${condition}`,
    parameters,
  );
  if (!row) throw new Error(`${table} row not found by ${by}`);
  return row.id;
};

export const findRowIdByUuid = (db: Pick<SqlStatements, 'query'>, table: string, uuid: string) =>
  findRowId(db, table, 'uuid = ?', [uuid], 'uuid');

/** Built-in rows are known by their key, the person's own by their UUID. */
export const rowKeyOrUuid = (
  row: { readonly key: string | null; readonly uuid: string | null },
  kind: string,
): string => {
  const identity = row.key ?? row.uuid;
  if (identity === null) throw new Error(`${kind} row has neither key nor uuid`);
  return identity;
};

/** A write that matches no row is a failure, not a success. */
export const assertChanged = ({ changes }: RunResult, kind: string) => {
  if (changes === 0) throw new Error(`unknown ${kind}`);
};

export const sqlFlag = (value: SqlValue | undefined) => value === 1;

export interface SqlFragment {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

/** Narrows entries, aliased e: to one presentation, to none (null), or not at all. */
export const presentationFilter = (presentation?: string | null): SqlFragment => {
  if (presentation === undefined) return { sql: '', params: [] };
  if (presentation === null) return { sql: ' AND e.presentation_uuid IS NULL', params: [] };
  return { sql: ' AND e.presentation_uuid = ?', params: [presentation] };
};
