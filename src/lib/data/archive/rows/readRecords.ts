/** Reads a table's rows as a backup holds them, with all that belongs to each. */
import { rowIdentity } from './rowIdentity.ts';
import type { Field } from './fields.ts';
import type { AnyRow, RecordTable } from './recordTable.ts';
import type { SnapshotScope, SqlRow, SqlValue } from '../../sqlite/driver.ts';

interface ReadRecord {
  readonly row: AnyRow;
  readonly ownerId: SqlValue;
}

export const readRecords = async (
  db: SnapshotScope,
  table: RecordTable,
  /** The identities of those that the caller needs; all where none are named. */
  only?: readonly string[],
): Promise<ReadRecord[]> => {
  const [stored, ...fields] = await Promise.all([
    db.query(selectRecords(table, only !== undefined), only && [JSON.stringify(only)]),
    ...Object.entries(table.fields).map(async ([name, field]) => ({
      name,
      valueIn: await fieldReader(db, name, field),
    })),
  ]);
  return stored.map((columns) => ({
    row: {
      ...Object.fromEntries(fields.map(({ name, valueIn }) => [name, valueIn(columns)])),
      updatedAt: columns.updated_at as number,
    },
    ownerId: columns.owner_id,
  }));
};

const selectRecords = ({ table, fields, owner, orderBy }: RecordTable, onlySome: boolean) => {
  const values = Object.entries(fields).flatMap(([name, { select }]) =>
    select ? [`, ${select} AS "${name}"`] : [],
  );
  const conditions = [
    ...(owner?.column ? [`${owner.column} IS NOT NULL`] : []),
    ...(onlySome ? [`${rowIdentity(table)} IN (SELECT value FROM json_each(?))`] : []),
  ];
  return `
    SELECT ${table}.rowid AS row_id, ${owner?.column ?? 'NULL'} AS owner_id, updated_at
      ${values.join('')}
    FROM ${table} ${conditions.length > 0 ? `WHERE ${conditions.join(' AND ')}` : ''}
    ORDER BY ${orderBy ? `${orderBy}, ` : ''}${table}.rowid`;
};

/** Reads what stands in other tables at once, for all rows. */
const fieldReader = async (
  db: SnapshotScope,
  name: string,
  { select, read, rows, isSingle, content }: Field<unknown>,
): Promise<(columns: SqlRow) => unknown> => {
  if (rows) {
    const lists = Map.groupBy(await readRecords(db, rows), ({ ownerId }) => ownerId);
    return ({ row_id }) => {
      const list = (lists.get(row_id) ?? []).map(({ row }) => row);
      return isSingle ? (list[0] ?? null) : list;
    };
  }
  if (content) {
    const contents = Map.groupBy(await db.query(content.select), ({ owner }) => owner);
    return ({ row_id }) => content.gather(contents.get(row_id) ?? []);
  }
  // What older backups held is read from them only.
  if (!select) return () => undefined;
  return (columns) => (read ? read(columns[name]) : columns[name]);
};
