/** A collection whose rows are those of one table, with the lists that belong to them. */
import { readRecords } from './readRecords.ts';
import {
  acceptsRecord,
  identityOf,
  listsOf,
  type AnyRow,
  type RecordTable,
} from './recordTable.ts';
import { personsOwnRows } from './rowIdentity.ts';
import { writeRecords } from './writeRecords.ts';
import type { ApplyContext, ArchiveSection } from './archiveSection.ts';
import type { Fields, RowOf } from './fields.ts';
import type { Kind } from './valueKinds.ts';

interface TableSection<Given extends Fields> extends RecordTable<Given> {
  /** Collections that must be written before this one. */
  readonly after?: readonly string[];
  /** Statements that must run before the rows are deleted. */
  readonly discardFirst?: readonly string[];
  /** Settles what the common rules can't decide, before the rows are written by them. */
  prepare?(context: ApplyContext, rows: readonly RowOf<Given>[]): Promise<readonly RowOf<Given>[]>;
  /** Writes what hangs off the rows that were inserted or changed. */
  finish?(context: ApplyContext, written: readonly RowOf<Given>[]): Promise<unknown>;
}

export const tableSection = <Given extends Fields>(
  section: TableSection<Given>,
): ArchiveSection<RowOf<Given>> => {
  type Row = RowOf<Given>;
  const { after = [], discardFirst = [], prepare, finish } = section;
  return {
    after,
    discard: [...discardFirst, ...discardRecords(section)],
    accepts: acceptsRecord(section) as Kind<Row>,
    identityOf: (row) => identityOf(section, row as AnyRow),
    read: async (db) => (await readRecords(db, section)).map(({ row }) => row as Row),

    async apply(context, rows) {
      const prepared = (await prepare?.(context, rows)) ?? rows;
      const placed = prepared.map((row, position) => ({ row: row as AnyRow, position }));
      const written = await writeRecords(context, section, placed);
      await finish?.(context, written as unknown as Row[]);
    },
  };
};

const discardRecords = (table: RecordTable): string[] => {
  const owned = table.owner && `${table.owner.column} IS NOT NULL`;
  const conditions = [owned, personsOwnRows(table.table)].filter(Boolean).join(' AND ');
  return [
    ...listsOf(table).flatMap(({ rows }) => discardRecords(rows)),
    `DELETE FROM ${table.table}${conditions && ` WHERE ${conditions}`}`,
  ];
};
