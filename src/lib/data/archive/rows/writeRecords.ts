/** Writes a backup's rows into their table, each by its own fate, and then the lists in them. */
import { insertInBatches, updateInBatches } from './insertInBatches.ts';
import {
  identityOf,
  listsOf,
  partsIn,
  type AnyRow,
  type Owner,
  type RecordTable,
} from './recordTable.ts';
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
  partsIn(row, list).map((one, position) => ({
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
  const fateOf = await loadRowFates(context, table.table);
  const fates = Map.groupBy(rows, ({ row }) =>
    fateOf(identityOf(table, row), changeOf(context, row)),
  );
  fates.delete('keep');
  if (!owner || owner.isOptional || fates.size === 0) return fates;
  // In a merge, most rows stay as they are: only the owners of the others are looked up.
  const owners = [...fates.values()].flat().flatMap((placed) => ownerOf(owner, placed) ?? []);
  const ownersHere = await loadRowIds(context.db, owner.table, owners);
  const isOwnerHere = (placed: PlacedRow) => ownersHere.has(ownerOf(owner, placed)!);
  return new Map([...fates].map(([fate, ofFate]) => [fate, ofFate.filter(isOwnerHere)]));
};

/**
 * Deleting a record empties the links to it, and the records with these links count as unchanged. Where the
 * deleted record is there again, the other device's rows bring the links back: they count as a little later.
 */
const changeOf = ({ revived }: ApplyContext, row: AnyRow) => {
  const leadsToRevived =
    revived.size > 0 &&
    Object.values(row)
      .flat()
      .some((value) => revived.has(value as string));
  return leadsToRevived && row.updatedAt !== undefined ? row.updatedAt + 1 : row.updatedAt;
};

const ownerOf = ({ field }: Owner, { row, owner }: PlacedRow) =>
  (field ? row[field] : owner) as string | undefined;

/** By identity; those of all rows where none are named. */
export const loadRowIds = async (
  db: Pick<ApplyContext['db'], 'query'>,
  table: string,
  identities?: readonly string[],
) => {
  const identity = rowIdentity(table);
  const all = `SELECT ${identity} AS identity, id FROM ${table}`;
  const rows = await db.query<{ identity: string; id: number }>(
    identities ? `${all} WHERE ${identity} IN (SELECT value FROM json_each(?))` : all,
    identities && [JSON.stringify(identities)],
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
  { now, undatedAt = now }: ApplyContext,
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
  { name: 'updated_at', valueOf: ({ row }) => row.updatedAt ?? undatedAt },
];

const updateRows = async (
  { db }: ApplyContext,
  table: RecordTable,
  columns: readonly WrittenColumn[],
  rows: readonly PlacedRow[],
) => {
  const changing = columns.filter(({ isFixed }) => !isFixed);
  for (const together of table.changesInOrder ? rows.map((one) => [one]) : [rows]) {
    await updateInBatches(db, {
      table: table.table,
      identity: rowIdentity(table.table),
      columns: changing.map(({ name }) => name),
      placeholders: changing.map(({ placeholder = '?' }) => placeholder),
      rows: together.map((one) => [
        identityOf(table, one.row),
        ...changing.map(({ valueOf }) => valueOf(one)),
      ]),
    });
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
