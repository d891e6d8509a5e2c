/** A collection whose rows are those of one table, with the lists that belong to them. */
import { readRecords } from './readRecords.ts';
import {
  acceptsRecord,
  identityOf,
  listsOf,
  tablesOf,
  type AnyRow,
  type RecordTable,
} from './recordTable.ts';
import { personsOwnRows } from './rowIdentity.ts';
import { joinTwins } from './twins.ts';
import { writeRecords } from './writeRecords.ts';
import type { ApplyContext, ArchiveSection } from './archiveSection.ts';
import type { Fields, RowOf } from './fields.ts';
import type { Kind } from './valueKinds.ts';

interface TableSection<Given extends Fields> extends RecordTable<Given> {
  /** Collections that must be written before this one. */
  readonly after?: readonly string[];
  /** Statements that must run before the rows are deleted. */
  readonly discardFirst?: readonly string[];
  /** What the fields of a row must be together. */
  agree?(row: RowOf<Given>): boolean;
  /** For records of which there can be only one: says of what. Others have no such thing. */
  onlyOneOf?(row: RowOf<Given>): string | undefined;
  /** Settles what the common rules can't decide, before the rows are written by them. */
  prepare?(context: ApplyContext, rows: readonly RowOf<Given>[]): Promise<readonly RowOf<Given>[]>;
  /** Writes what hangs off the rows that were inserted or changed. */
  finish?(context: ApplyContext, written: readonly RowOf<Given>[]): Promise<unknown>;
}

export const tableSection = <Given extends Fields>(
  section: TableSection<Given>,
): ArchiveSection<RowOf<Given>> => {
  type Row = RowOf<Given>;
  const { after = [], discardFirst = [], agree, onlyOneOf, prepare, finish } = section;
  const accepts = acceptsRecord(section) as Kind<Row>;
  return {
    after,
    tables: tablesOf(section),
    discard: [...discardFirst, ...discardRecords(section)],
    accepts: (row): row is Row => accepts(row) && (agree?.(row) ?? true),
    identityOf: (row) => identityOf(section, row as AnyRow),
    read: async (db) => (await readRecords(db, section)).map(({ row }) => row as Row),

    async apply(context, rows) {
      const prepared = ((await prepare?.(context, rows)) ?? rows) as readonly AnyRow[];
      const joined = onlyOneOf
        ? await joinTwins(context, section, prepared, (row) => onlyOneOf(row as Row))
        : prepared;
      const placed = joined.map((row, position) => ({ row, position }));
      const table = { ...section, changesInOrder: onlyOneOf !== undefined };
      const written = await writeRecords(context, table, placed);
      await finish?.(context, written as unknown as Row[]);
    },
  };
};

const discardRecords = (table: RecordTable): string[] => {
  const owned = table.owner?.column && `${table.owner.column} IS NOT NULL`;
  const conditions = [owned, personsOwnRows(table.table)].filter(Boolean).join(' AND ');
  return [
    ...listsOf(table).flatMap(({ rows }) => discardRecords(rows)),
    `DELETE FROM ${table.table}${conditions && ` WHERE ${conditions}`}`,
  ];
};
