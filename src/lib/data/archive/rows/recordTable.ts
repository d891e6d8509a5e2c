/** How the rows of a table stand in a backup: said once, for reading, checking and writing them. */
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { rowIdentity } from './rowIdentity.ts';
import { instant, optional } from './valueKinds.ts';
import type { ArchivedRow } from './archiveSection.ts';
import type { Fields } from './fields.ts';

export interface RecordTable<Given extends Fields = Fields> {
  readonly table: string;
  readonly fields: Given;
  /** The fields that tell a row from all others, or what they say; `id` where nothing else is said. */
  readonly identity?: readonly string[] | ((row: AnyRow) => string);
  /** In SQL. Rows that it doesn't tell apart stand in the order in which they were written. */
  readonly orderBy?: string;
  readonly owner?: Owner;
  /** For a list with an order of its own: where a merge puts what this device doesn't have. */
  readonly newRows?: 'in their place' | 'at the end';
  /** One row may take what another has just given up: they must change in the given order. */
  readonly changesInOrder?: boolean;
}

/**
 * The record that a row is a part of: the app deletes the part with it. Where the record isn't on
 * this device, the row isn't written.
 */
export interface Owner {
  readonly table: string;
  /** For rows that stand in a list of their owner: the column that holds its row id. */
  readonly column?: string;
  /** For all others: the field that names the owner. */
  readonly field?: string;
  /** A merge leaves the row with the owner that it has here. */
  readonly isFixed?: boolean;
  /** The row can be there without one. */
  readonly isOptional?: boolean;
}

export type AnyRow = ArchivedRow & Readonly<Record<string, unknown>>;

/** What a backup holds of one table. */
export interface Collection {
  readonly table: RecordTable;
  readonly rows: readonly AnyRow[];
}

const ID = ['id'];

export const identityOf = ({ identity = ID }: RecordTable, row: AnyRow) => {
  if (typeof identity === 'function') return identity(row);
  // Most tables have one such field: this runs several times for each row of a backup.
  if (identity.length === 1) return `${(row[identity[0]] as string | undefined) ?? ''}`;
  return identity.map((name) => row[name]).join('\n');
};

/** The lists of other tables' rows that stand in a row. */
export const listsOf = ({ fields }: RecordTable) =>
  Object.entries(fields).flatMap(([name, { rows }]) => (rows ? [{ name, rows }] : []));

/** The table itself, and then those of its lists. */
export const tablesOf = (table: RecordTable): RecordTable[] => [
  table,
  ...listsOf(table).flatMap(({ rows }) => tablesOf(rows)),
];

/** The SQL that gives the owner's identity. */
export const selectOwner = ({ table, owner, fields }: RecordTable): string => {
  if (!owner) return 'NULL';
  if (owner.field) return fields[owner.field].select!;
  return `(SELECT ${rowIdentity(owner.table)} FROM ${owner.table} WHERE id = ${table}.${owner.column})`;
};

/** The owner's identity, for a row that doesn't stand in a list of its owner. */
export const ownerNamedIn = ({ field }: Owner, row: AnyRow) =>
  (row[field!] as string | null | undefined) ?? undefined;

const NO_ROWS: readonly AnyRow[] = [];

/** The rows that stand in one of a row's lists. */
export const partsIn = (row: AnyRow, list: string): readonly AnyRow[] => {
  const parts = (row[list] ?? NO_ROWS) as AnyRow | readonly AnyRow[];
  return Array.isArray(parts) ? parts : [parts as AnyRow];
};

const maybeInstant = optional(instant);

export const acceptsRecord = ({ fields }: RecordTable) => {
  const kinds = Object.entries(fields).map(([name, { accepts }]) => ({ name, accepts }));
  return (value: unknown) => {
    if (!isPlainRecord(value) || !maybeInstant(value.updatedAt)) return false;
    // Faster than a function for each row.
    for (const { name, accepts } of kinds) if (!accepts(value[name])) return false;
    return true;
  };
};
