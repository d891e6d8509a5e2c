/** Writes a backup's rows into their table, each by its own fate, and then the lists in them. */
import { insertInBatches } from './insertInBatches.ts';
import { identityOf, listsOf, type AnyRow, type Owner, type RecordTable } from './recordTable.ts';
import { loadRowFates } from './rowFates.ts';
import { rowIdentity } from './rowIdentity.ts';
import type { SqlValue } from '../../sqlite/driver.ts';
import type { ApplyContext } from './archiveSection.ts';

export interface PlacedRow {
  readonly row: AnyRow;
  /** Where it stands in its list. */
  readonly position: number;
  /** The identity of the record that it belongs to. */
  readonly owner?: string;
}

/** Gives the rows that were inserted or changed. */
export const writeRecords = async (
  context: ApplyContext,
  table: RecordTable,
  rows: readonly PlacedRow[],
): Promise<AnyRow[]> => {
  if (rows.length === 0) return [];
  const decided = await decideFates(context, table, rows);
  const changed = decided.get('update') ?? [];
  const added = decided.get('insert') ?? [];
  const columns = columnsOf(context, table);
  await updateRows(context, table, columns, changed);
  await insertRows(context, table, columns, added);
  for (const { name, rows: list } of listsOf(table)) {
    await writeRecords(
      context,
      list,
      rows.flatMap(({ row }) => placedIn(table, row, name)),
    );
  }
  return [...added, ...changed].map(({ row }) => row);
};

const placedIn = (table: RecordTable, row: AnyRow, list: string): PlacedRow[] =>
  [(row[list] ?? []) as AnyRow | AnyRow[]].flat().map((one, position) => ({
    row: one,
    position,
    owner: identityOf(table, row),
  }));

const decideFates = async (
  context: ApplyContext,
  table: RecordTable,
  rows: readonly PlacedRow[],
) => {
  const { owner } = table;
  const fateOf = await loadRowFates(context, table.table, owner?.table);
  const ownersHere = owner && (await loadRowIds(context.db, owner.table));
  return Map.groupBy(rows, (placed) => {
    const { row } = placed;
    const record = owner && ownerOf(owner, placed);
    const isOwnerHere = record !== undefined && ownersHere!.has(record);
    if (owner && !owner.isOptional && !isOwnerHere) return 'keep';
    return fateOf(identityOf(table, row), row.updatedAt, isOwnerHere ? record : undefined);
  });
};

const ownerOf = ({ field }: Owner, { row, owner }: PlacedRow) =>
  (field ? row[field] : owner) as string | undefined;

/** By identity. */
export const loadRowIds = async (db: Pick<ApplyContext['db'], 'query'>, table: string) => {
  const rows = await db.query<{ identity: string; id: number }>(
    `SELECT ${rowIdentity(table)} AS identity, id FROM ${table}`,
  );
  return new Map(rows.map(({ identity, id }) => [identity, id]));
};

interface WrittenColumn {
  readonly name: string;
  readonly placeholder?: string;
  /** Written with a new row only. */
  readonly isFixed?: boolean;
  valueOf(placed: PlacedRow): SqlValue;
}

const columnsOf = (
  { now }: ApplyContext,
  { fields, owner, newRows }: RecordTable,
): WrittenColumn[] => [
  ...Object.entries(fields).flatMap(([field, { columns = [] }]) =>
    columns.map(({ name, placeholder, isFixed, write }) => ({
      name,
      placeholder,
      isFixed,
      valueOf: ({ row }: PlacedRow) => write(row[field], row) ?? null,
    })),
  ),
  ...(owner?.column
    ? [
        {
          name: owner.column,
          placeholder: `(SELECT id FROM ${owner.table} WHERE ${rowIdentity(owner.table)} = ?)`,
          isFixed: owner.isFixed,
          valueOf: (placed: PlacedRow) => placed.owner!,
        },
      ]
    : []),
  ...(newRows ? [{ name: 'order_index', valueOf: ({ position }: PlacedRow) => position }] : []),
  { name: 'updated_at', valueOf: ({ row }) => row.updatedAt ?? now },
];

const updateRows = async (
  { db }: ApplyContext,
  table: RecordTable,
  columns: readonly WrittenColumn[],
  rows: readonly PlacedRow[],
) => {
  const changing = columns.filter(({ isFixed }) => !isFixed);
  const assignments = changing.map(({ name, placeholder = '?' }) => `${name} = ${placeholder}`);
  const sql = `
    UPDATE ${table.table} SET ${assignments.join(', ')} WHERE ${rowIdentity(table.table)} = ?`;
  for (const one of rows) {
    const values = changing.map(({ valueOf }) => valueOf(one));
    await db.run(sql, [...values, identityOf(table, one.row)]);
  }
};

const insertRows = async (
  context: ApplyContext,
  { table, newRows }: RecordTable,
  columns: readonly WrittenColumn[],
  rows: readonly PlacedRow[],
) => {
  const goToTheEnd = newRows === 'at the end' && context.mode === 'merge';
  const first = goToTheEnd ? await firstFreePlace(context, table) : 0;
  await insertInBatches(context.db, {
    table,
    columns: columns.map(({ name }) => name),
    placeholders: columns.map(({ placeholder = '?' }) => placeholder),
    rows: rows.map((one) =>
      columns.map(({ valueOf }) => valueOf({ ...one, position: first + one.position })),
    ),
  });
};

/** Behind every list of the table: places needn't follow one another without a gap. */
const firstFreePlace = async ({ db }: ApplyContext, table: string) => {
  const [{ free }] = await db.query<{ free: number }>(
    `SELECT COALESCE(max(order_index) + 1, 0) AS free FROM ${table}`,
  );
  return free;
};
