/** Writes many rows with few statements. */
import type { SqlStatements, SqlValue } from '../../sqlite/driver.ts';

/** The least that every build of the engine binds in one statement. */
const MAX_BOUND_VALUES = 999;

interface Insertion {
  readonly table: string;
  readonly columns: readonly string[];
  /** What stands for the values of a row, where one is looked up by what is bound. */
  readonly placeholders?: readonly string[];
  readonly rows: readonly (readonly SqlValue[])[];
  /** What to do about a row that is there already. */
  readonly onConflict?: string;
}

export const insertInBatches = async (
  db: Pick<SqlStatements, 'run'>,
  { table, columns, placeholders = columns.map(() => '?'), rows, onConflict = '' }: Insertion,
) => {
  const rowsAtOnce = Math.max(1, Math.floor(MAX_BOUND_VALUES / columns.length));
  const row = `(${placeholders.join(', ')})`;
  for (let start = 0; start < rows.length; start += rowsAtOnce) {
    const batch = rows.slice(start, start + rowsAtOnce);
    await db.run(
      `INSERT INTO ${table} (${columns.join(', ')})
       VALUES ${batch.map(() => row).join(', ')} ${onConflict}`,
      batch.flat(),
    );
  }
};
