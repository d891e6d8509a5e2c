/** Reads a table's rows as a backup holds them, with the lists that belong to each. */
import { listsOf, type AnyRow, type RecordTable } from './recordTable.ts';
import type { SnapshotScope, SqlValue } from '../../sqlite/driver.ts';

interface ReadRecord {
  readonly row: AnyRow;
  readonly rowId: SqlValue;
  readonly ownerId: SqlValue;
}

export const readRecords = async (db: SnapshotScope, table: RecordTable): Promise<ReadRecord[]> => {
  const [stored, lists] = await Promise.all([
    db.query(selectRecords(table)),
    Promise.all(listsOf(table).map(({ name, rows }) => readLists(db, name, rows))),
  ]);
  return stored.map((columns) => {
    const fields = Object.entries(table.fields).map(([name, { select, read }]) => {
      if (!select) return [name, lists.find((list) => list.name === name)?.of(columns.row_id)];
      return [name, read ? read(columns[name]) : columns[name]];
    });
    return {
      row: { ...Object.fromEntries(fields), updatedAt: columns.updated_at },
      rowId: columns.row_id,
      ownerId: columns.owner_id,
    };
  });
};

const selectRecords = ({ table, fields, owner, orderBy }: RecordTable) => {
  const values = Object.entries(fields).flatMap(([name, { select }]) =>
    select ? [`${select} AS "${name}"`] : [],
  );
  return `
    SELECT rowid AS row_id, ${owner?.column ?? 'NULL'} AS owner_id, updated_at,
      ${values.join(', ')}
    FROM ${table} ${owner ? `WHERE ${owner.column} IS NOT NULL` : ''}
    ORDER BY ${orderBy ? `${orderBy}, ` : ''}rowid`;
};

const readLists = async (db: SnapshotScope, name: string, table: RecordTable) => {
  const byOwner = Map.groupBy(await readRecords(db, table), ({ ownerId }) => ownerId);
  return { name, of: (owner: SqlValue) => (byOwner.get(owner) ?? []).map(({ row }) => row) };
};
