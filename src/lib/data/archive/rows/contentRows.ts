/** Writes rows that are nothing without their record, in place of those that it had. */
import { insertInBatches } from './insertInBatches.ts';
import type { SqlValue, TransactionScope } from '../../sqlite/driver.ts';

interface ContentTable {
  readonly table: string;
  /** Holds the record's row id. */
  readonly owner: string;
  readonly columns: readonly string[];
}

export const replaceContent = async (
  db: TransactionScope,
  { table, owner, columns }: ContentTable,
  /** For each record, by its row id. */
  contents: ReadonlyMap<number, readonly (readonly SqlValue[])[]>,
) => {
  await db.run(`DELETE FROM ${table} WHERE ${owner} IN (SELECT value FROM json_each(?))`, [
    JSON.stringify([...contents.keys()]),
  ]);
  await insertInBatches(db, {
    table,
    columns: [owner, ...columns],
    rows: [...contents].flatMap(([id, rows]) => rows.map((row) => [id, ...row])),
  });
};
