/** The fields of archived rows: what each may hold, and which columns it comes from and goes to. */
import { sqlFlag } from '../../tables/sqlRows.ts';
import { acceptsRecord, type RecordTable } from './recordTable.ts';
import { listOf, nonBlankText, optional, trueOrFalse, type Kind } from './valueKinds.ts';
import type { SqlValue } from '../../sqlite/driver.ts';
import type { ArchivedRow } from './archiveSection.ts';

export interface Field<Value> {
  readonly accepts: Kind<Value>;
  /** The SQL that gives it, in a query of its table. */
  readonly select?: string;
  read?(stored: SqlValue): Value;
  readonly columns?: readonly Column<Value>[];
  /** For a list: the table of its rows, each of which belongs to this one. */
  readonly rows?: RecordTable;
}

interface Column<Value> {
  readonly name: string;
  /** What the statement says where the value is looked up by what is bound. */
  readonly placeholder?: string;
  /** Written with a new row, and never changed by a merge. */
  readonly isFixed?: boolean;
  write(value: Value, row: unknown): SqlValue;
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

/** The rows of another table that belong to this one, as a list in it. */
export const rowsOf = <Given extends Fields>(
  rows: RecordTable<Given>,
): Field<readonly RowOf<Given>[]> => ({
  accepts: listOf(acceptsRecord(rows) as Kind<RowOf<Given>>),
  rows,
});

/** Older backups may lack the field. */
export const maybe = <Value>(field: Field<Value>): Field<Value | undefined> => ({
  ...field,
  accepts: optional(field.accepts),
});
