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

/** The rows as SQL, cut so that each statement can bind its own. */
function* inBatches({
  columns,
  placeholders = columns.map(() => '?'),
  rows,
}: Pick<Insertion, 'columns' | 'placeholders' | 'rows'>) {
  const rowsAtOnce = Math.max(1, Math.floor(MAX_BOUND_VALUES / columns.length));
  const row = `(${placeholders.join(', ')})`;
  for (let start = 0; start < rows.length; start += rowsAtOnce) {
    const batch = rows.slice(start, start + rowsAtOnce);
    yield { values: `VALUES ${batch.map(() => row).join(', ')}`, parameters: batch.flat() };
  }
}

export const insertInBatches = async (
  db: Pick<SqlStatements, 'run'>,
  { table, onConflict = '', ...given }: Insertion,
) => {
  for (const { values, parameters } of inBatches(given)) {
    await db.run(
      `INSERT INTO ${table} (${given.columns.join(', ')}) ${values} ${onConflict}`,
      parameters,
    );
  }
};

interface Change extends Omit<Insertion, 'onConflict'> {
  /** The SQL that tells a row from all others. The first value of each row is what it gives. */
  readonly identity: string;
}

export const updateInBatches = async (
  db: Pick<SqlStatements, 'run'>,
  { table, identity, columns, placeholders = columns.map(() => '?'), rows }: Change,
) => {
  const assignments = columns.map((name, index) => `${name} = incoming.column${index + 2}`);
  const given = { columns: [identity, ...columns], placeholders: ['?', ...placeholders], rows };
  for (const { values, parameters } of inBatches(given)) {
    await db.run(
      `UPDATE ${table} SET ${assignments.join(', ')} FROM (${values}) AS incoming
       WHERE ${identity} = incoming.column1`,
      parameters,
    );
  }
};
