/** How the rows of a table stand in a backup: said once, for reading, checking and writing them. */
import { isPlainRecord } from '../../prefs/acknowledgements.ts';
import { instant, optional } from './valueKinds.ts';
import type { ArchivedRow } from './archiveSection.ts';
import type { Fields } from './fields.ts';

export interface RecordTable<Given extends Fields = Fields> {
  readonly table: string;
  readonly fields: Given;
  /** The fields that tell a row from all others; `id` where nothing else is said. */
  readonly identity?: readonly string[];
  /** In SQL. Rows that it doesn't tell apart stand in the order in which they were written. */
  readonly orderBy?: string;
  readonly owner?: Owner;
  /** For a list with an order of its own: where a merge puts what this device doesn't have. */
  readonly newRows?: 'in their place' | 'at the end';
}

/** The record that a row belongs to. Where that isn't on this device, the row isn't written. */
interface Owner {
  readonly table: string;
  /** Holds the owner's row id. */
  readonly column: string;
  /** The field that names the owner; none where the row stands in a list of its owner. */
  readonly field?: string;
  /** A merge leaves the row with the owner that it has here. */
  readonly isFixed?: boolean;
}

export type AnyRow = ArchivedRow & Readonly<Record<string, unknown>>;

export const identityOf = ({ identity = ['id'] }: RecordTable, row: AnyRow) =>
  identity.map((name) => row[name]).join('\n');

/** The lists of other tables' rows that stand in a row. */
export const listsOf = ({ fields }: RecordTable) =>
  Object.entries(fields).flatMap(([name, { rows }]) => (rows ? [{ name, rows }] : []));

export const acceptsRecord =
  ({ fields }: RecordTable) =>
  (value: unknown) =>
    isPlainRecord(value) &&
    Object.entries(fields).every(([name, { accepts }]) => accepts(value[name])) &&
    optional(instant)(value.updatedAt);
