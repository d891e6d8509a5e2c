/** A small store over one table whose rows are known by their UUID. */
import {
  assertValidCost,
  costColumns,
  costFromRow,
  normalizeCost,
  type Cost,
  type CostRow,
} from '../rules/cost.ts';
import { nowMs, randomUuid, STAMP } from './recordIdentity.ts';
import { assertChanged, sqlFlag } from './sqlRows.ts';
import type {
  DatabaseDriver,
  SqlParameters,
  SqlValue,
  TransactionScope,
} from '../sqlite/driver.ts';

/** What an area works on: the open journal, or a transaction that is running on it. */
export type JournalDatabase = DatabaseDriver | TransactionScope;

export const isTransactionScope = (db: JournalDatabase): db is TransactionScope =>
  'deferUntilCommit' in db;

/** Runs within the transaction that the area was given, or in one of its own. */
export const inTransaction = <Result>(
  db: JournalDatabase,
  body: (scope: TransactionScope) => Promise<Result>,
): Promise<Result> => (isTransactionScope(db) ? body(db) : db.transaction(body));

/** A write gives this back when it changed nothing; then nothing is announced. */
export const NOTHING_WRITTEN: unique symbol = Symbol('nothing written');
export type NothingWritten = typeof NOTHING_WRITTEN;

/** How a field that isn't stored as it is becomes columns, and comes back. */
interface FieldColumns<Value> {
  readonly names: readonly string[];
  write(value: Value): SqlParameters;
  read(row: Row): Value;
}

type Row = Readonly<Record<string, SqlValue>>;

/** A column that holds yes or no. */
export const yesNo = (name: string): FieldColumns<boolean> => ({
  names: [name],
  write: (value) => [value ? 1 : 0],
  read: (row) => sqlFlag(row[name]),
});

/** The three columns of what a record cost. */
export const price: FieldColumns<Cost> = {
  names: ['cost_amount', 'cost_currency', 'cost_refunded'],
  write(value) {
    const cost = normalizeCost(value);
    assertValidCost(cost);
    return costColumns(cost);
  },
  read: (row) => costFromRow(row as unknown as CostRow),
};

const asStored = (name: string): FieldColumns<unknown> => ({
  names: [name],
  write: (value) => [(value ?? null) as SqlValue],
  read: (row) => row[name],
});

interface UuidTable<Fields> {
  readonly table: string;
  /** Each field's column, or its columns, in the order in which they are written. */
  readonly columns: {
    readonly [Field in keyof Fields & string]-?: string | FieldColumns<Fields[Field]>;
  };
  /** Throws to refuse a record. */
  readonly guard?: (record: Fields) => void;
}

export type Identified<Fields> = { readonly id: string } & Fields;

export const makeUuidTable = <Fields extends object>(
  db: JournalDatabase,
  { table, columns, guard }: UuidTable<Fields>,
) => {
  const fields = (Object.keys(columns) as (keyof Fields & string)[]).map((field) => {
    const column = columns[field];
    const stored = typeof column === 'string' ? asStored(column) : column;
    return [field, stored as FieldColumns<unknown>] as const;
  });
  const names = fields.flatMap(([, column]) => column.names);
  const kind = table.replaceAll('_', ' ');
  const valuesOf = (record: Fields) => fields.flatMap(([field, { write }]) => write(record[field]));

  return {
    /** `tail` holds the WHERE, ORDER BY and LIMIT clauses. */
    async read(tail: string, parameters: SqlParameters = []): Promise<Identified<Fields>[]> {
      const rows = await db.query(
        `SELECT uuid, ${names.join(', ')} FROM ${table} ${tail}`,
        parameters,
      );
      return rows.map(
        (row) =>
          ({
            id: row.uuid,
            ...Object.fromEntries(fields.map(([field, { read }]) => [field, read(row)])),
          }) as unknown as Identified<Fields>,
      );
    },

    async upsert(record: Fields & { readonly id?: string }): Promise<string> {
      guard?.(record);
      const values = valuesOf(record);
      if (record.id !== undefined) {
        const assignments = names.map((column) => `${column} = ?`).join(', ');
        const result = await db.run(`UPDATE ${table} SET ${assignments}, ${STAMP} WHERE uuid = ?`, [
          ...values,
          nowMs(),
          record.id,
        ]);
        assertChanged(result, `${kind}: ${record.id}`);
        return record.id;
      }
      const id = randomUuid();
      await db.run(
        `INSERT INTO ${table} (uuid, ${names.join(', ')}, updated_at)
         VALUES (?, ${names.map(() => '?').join(', ')}, ?)`,
        [id, ...values, nowMs()],
      );
      return id;
    },

    async delete(id: string) {
      await db.run(`DELETE FROM ${table} WHERE uuid = ?`, [id]);
    },
  };
};

/** Latest day on or before `day` that has a row, or null. */
export const lastDayOnOrBefore = async (
  db: JournalDatabase,
  table: string,
  day: number,
  column = 'epoch_day',
): Promise<number | null> => {
  const [row] = await db.query<{ day: number | null }>(
    `SELECT max(${column}) AS day FROM ${table} WHERE ${column} <= ?`,
    [day],
  );
  return row.day;
};
