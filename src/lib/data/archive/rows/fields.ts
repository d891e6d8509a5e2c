/** The fields of archived rows: what each may hold, and which columns it comes from and goes to. */
import { sqlFlag } from '../../tables/sqlRows.ts';
import { acceptsRecord, type RecordTable } from './recordTable.ts';
import { rowIdentity } from './rowIdentity.ts';
import { listOf, nonBlankText, optional, orNull, trueOrFalse, type Kind } from './valueKinds.ts';
import type { SqlRow, SqlValue } from '../../sqlite/driver.ts';
import type { ArchivedRow } from './archiveSection.ts';

export interface Field<Value> {
  readonly accepts: Kind<Value>;
  /** The SQL that gives it, in a query of its table. */
  readonly select?: string;
  read?(stored: SqlValue): Value;
  readonly columns?: readonly Column<Value>[];
  /** For a list: the table of its rows, each of which belongs to this one. */
  readonly rows?: RecordTable;
  /** There is one such row at most: it stands alone instead of in a list. */
  readonly isSingle?: boolean;
  readonly content?: Content<Value>;
  /** The table of the record that it names. */
  readonly leadsTo?: string;
}

interface Column<Value> {
  readonly name: string;
  /** What the statement says where the value is looked up by what is bound. */
  readonly placeholder?: string;
  /** Written with a new row, and never changed by a merge. */
  readonly isFixed?: boolean;
  write(value: Value, row: unknown): SqlValue;
}

/** Rows of another table that are nothing without their record: they are written anew with it. */
interface Content<Value> {
  /** Gives them all. The column `owner` holds the record's row id. */
  readonly select: string;
  /** From the rows of one record; there may be none. */
  gather(rows: readonly SqlRow[]): Value;
}

export type Fields = Readonly<Record<string, Field<unknown>>>;

type ValueOf<Given> = Given extends Field<infer Value> ? Value : never;
type CanBeAbsent<Given> = undefined extends ValueOf<Given> ? true : false;

/** The type of a row with these fields. */
export type RowOf<Given extends Fields> = ArchivedRow & {
  readonly [Name in keyof Given as CanBeAbsent<Given[Name]> extends true ? never : Name]: ValueOf<
    Given[Name]
  >;
} & {
  readonly [Name in keyof Given as CanBeAbsent<Given[Name]> extends true ? Name : never]?: ValueOf<
    Given[Name]
  >;
};

/** A column that holds the value as it is. */
export const column = <Value extends SqlValue>(
  name: string,
  accepts: Kind<Value>,
): Field<Value> => ({
  accepts,
  select: name,
  columns: [{ name, write: (value) => value }],
});

/** Older backups may lack the field; then the column takes the fallback. */
export const columnOr = <Value extends SqlValue>(
  name: string,
  accepts: Kind<Value>,
  fallback: Value,
): Field<Value | undefined> => ({
  accepts: optional(accepts),
  select: name,
  columns: [{ name, write: (value) => value ?? fallback }],
});

/** A column that holds yes or no; a field that is missing says no. */
export const flag = (name: string): Field<boolean | undefined> => ({
  accepts: optional(trueOrFalse),
  select: name,
  read: sqlFlag,
  columns: [{ name, write: (value) => (value ? 1 : 0) }],
});

/** What a row is, in contrast to what it says. */
export const fixed = <Value>({ columns = [], ...field }: Field<Value>): Field<Value> => ({
  ...field,
  columns: columns.map((one) => ({ ...one, isFixed: true })),
});

export const uuid = fixed(column('uuid', nonBlankText));

/** A column that holds another record's row id. The field names the record, if it is here. */
export const link = <Value extends string | null>(
  name: string,
  table: string,
  accepts: Kind<Value>,
): Field<Value> => ({
  accepts,
  leadsTo: table,
  select: `(SELECT ${rowIdentity(table)} FROM ${table} WHERE id = ${name})`,
  columns: [
    {
      name,
      placeholder: `(SELECT id FROM ${table} WHERE ${rowIdentity(table)} = ?)`,
      write: (value) => value,
    },
  ],
});

/** A column that holds another record's UUID, as long as the record is here. */
export const uuidLink = (name: string, table: string): Field<string | null | undefined> => ({
  accepts: optional(orNull((value): value is string => typeof value === 'string')),
  leadsTo: table,
  select: name,
  columns: [
    {
      name,
      placeholder: `(SELECT uuid FROM ${table} WHERE uuid = ?)`,
      write: (value) => value ?? null,
    },
  ],
});

/** The rows of another table that belong to this one, as a list in it. */
export const rowsOf = <Given extends Fields>(
  rows: RecordTable<Given>,
): Field<readonly RowOf<Given>[]> => ({
  accepts: listOf(acceptsRecord(rows) as Kind<RowOf<Given>>),
  rows,
});

export const rowOf = <Given extends Fields>(
  rows: RecordTable<Given>,
): Field<RowOf<Given> | null> => ({
  accepts: orNull(acceptsRecord(rows) as Kind<RowOf<Given>>),
  rows,
  isSingle: true,
});

/** Older backups may lack the field. */
export const maybe = <Value>(field: Field<Value>): Field<Value | undefined> => ({
  ...field,
  accepts: optional(field.accepts),
});
