/**
 * What a merge settles for all records together: which of them both devices keep, what their links lead
 * to, and how their lists are ordered. The sections then write each record as it was changed last.
 */
import { keepLinks, unlinkDeletedFromDocuments } from './rows/keptLinks.ts';
import {
  decideLives,
  findRelated,
  joinRows,
  nameOf,
  type Deletion,
  type DeletionTimes,
  type HeldRow,
  type KnownRow,
} from './rows/lives.ts';
import { keepOrders } from './rows/mergedOrders.ts';
import {
  identityOf,
  listsOf,
  ownerNamedIn,
  partsIn,
  selectOwner,
  type AnyRow,
  type Collection,
  type RecordTable,
} from './rows/recordTable.ts';
import { builtInRows, rowIdentity } from './rows/rowIdentity.ts';
import {
  forgetDeletions,
  forgetOutlivedDeletions,
  readDeletions,
  recordDeletions,
  timesOf,
} from './sections/deletions.ts';
import type { TransactionScope } from '../sqlite/driver.ts';
import type { ApplyContext } from './rows/archiveSection.ts';

/** Runs before the records are written. What it gives runs after that. */
export const beginMerge = async (
  { db, tables, journal }: ApplyContext,
  collections: readonly Collection[],
) => {
  // A table's name becomes part of a statement: only those known here do.
  const incoming = (journal.deletions as readonly Deletion[]).filter(({ table }) =>
    tables.some((known) => known.table === table),
  );
  const allHere = await readRowsHere(db, tables);
  const allThere = readRowsThere(collections);
  const deletedHere = await readDeletions(db);
  const isInQuestion = findRelated([...deletedHere, ...incoming], [allHere, allThere]);
  const here = describeRows(allHere, isInQuestion);
  const there = describeRows(allThere, isInQuestion);
  const deleted = [withoutOutlived(deletedHere, here), withoutOutlived(incoming, there)] as const;
  const rows = recordsFirst(tables).flatMap((table) =>
    joinRows(here.get(table) ?? [], there.get(table) ?? []),
  );

  const { gone, outlived } = decideLives(rows, deleted);
  const stays = new Set(rows.flatMap(({ name }) => (gone.has(name) ? [] : [name])));
  await detachFromGone(db, here, gone);
  for (const [table, ofTable] of Map.groupBy(gone.values(), (row) => row.table)) {
    await deleteRows(db, table, ofTable);
  }
  const known = new Map([...incoming.map((one) => [nameOf(one), one] as const), ...gone]);
  await recordDeletions(
    db,
    [...known].flatMap(([name, one]) => {
      const deletedAt = Math.max(one.deletedAt, deleted[0].get(name) ?? 0);
      return stays.has(name) ? [] : [{ ...one, deletedAt }];
    }),
  );
  await forgetDeletions(
    db,
    [...stays].filter((name) => deleted[0].has(name)),
  );

  const [backHere, backThere] = deleted.map(
    (deletions) => new Set([...deletions.keys()].filter((name) => stays.has(name))),
  );
  const restoreLinks = await keepLinks(db, collections, { here: backHere, there: backThere });
  const restoreOrders = await keepOrders(db, allThere, deleted, backHere);

  return async () => {
    await forgetOutlivedDeletions(db);
    const deletedNow = timesOf(await readDeletions(db));
    await restoreLinks((name) => deletedNow.has(name));
    await unlinkDeletedFromDocuments(db);
    await restoreOrders();
    await noteOutlived(db, outlived);
  };
};

/** What the app keeps for a record is written before it, and yet a part of it. */
const recordsFirst = (tables: readonly RecordTable[]) =>
  tables.toSorted((a, b) => Number(a.owner?.isKeptByApp ?? 0) - Number(b.owner?.isKeptByApp ?? 0));

/** By their table. Those of a table that stands in two collections are told apart by it. */
type RowsByTable<Row> = ReadonlyMap<RecordTable, readonly Row[]>;
type KnownRows = RowsByTable<KnownRow>;

/** What is on the device all the same was written again, whatever its clock says. */
const withoutOutlived = (deletions: readonly Deletion[], rows: KnownRows): DeletionTimes => {
  const times = new Map(deletions.map((one) => [nameOf(one), one.deletedAt]));
  for (const ofTable of rows.values()) for (const { name } of ofTable) times.delete(name);
  return times;
};

/** As one text: thousands of rows take the engine ten times as long. */
const readRowsHere = async (
  db: TransactionScope,
  tables: readonly RecordTable[],
): Promise<RowsByTable<HeldRow>> => {
  const read = async (description: RecordTable) => {
    const { table, owner } = description;
    const [{ held }] = await db.query<{ held: string }>(
      `SELECT json_group_array(json_array(
         ${rowIdentity(table)}, updated_at, ${builtInRows(table)}, ${selectOwner(description)}
       )) AS held
       FROM ${table} ${owner?.column ? `WHERE ${owner.column} IS NOT NULL` : ''}`,
    );
    const rows = JSON.parse(held) as readonly [string, number, number, string | null][];
    return rows.map(([id, changedAt, isBuiltIn, ownerId]): HeldRow => {
      return { id, changedAt, isBuiltIn: isBuiltIn === 1, ownerId };
    });
  };
  return new Map(
    await Promise.all(tables.map(async (table) => [table, await read(table)] as const)),
  );
};

const readRowsThere = (collections: readonly Collection[]): RowsByTable<HeldRow> => {
  const found = new Map<RecordTable, HeldRow[]>();
  const add = (table: RecordTable, rows: readonly AnyRow[], record?: string) => {
    const held = found.get(table) ?? [];
    found.set(table, held);
    const lists = listsOf(table);
    for (const row of rows) {
      const id = identityOf(table, row);
      const ownerId = table.owner?.field ? ownerNamedIn(table.owner, row) : record;
      // What another app exported isn't later than anything here.
      held.push({ id, changedAt: row.updatedAt ?? -1, isBuiltIn: false, ownerId });
      for (const { name, rows: list } of lists) {
        const parts = partsIn(row, name);
        if (parts.length > 0) add(list, parts, id);
      }
    }
  };
  for (const { table, rows } of collections) add(table, rows);
  return found;
};

const describeRows = (
  rows: RowsByTable<HeldRow>,
  isInQuestion: (row: HeldRow) => boolean,
): KnownRows =>
  new Map(
    [...rows].map(([table, held]) => [table, held.filter(isInQuestion).map(describeRow(table))]),
  );

const describeRow =
  ({ table, owner }: RecordTable) =>
  ({ id, changedAt, isBuiltIn, ownerId }: HeldRow): KnownRow => ({
    id,
    changedAt,
    isBuiltIn,
    table,
    name: nameOf({ table, id }),
    record: owner && ownerId != null ? nameOf({ table: owner.table, id: ownerId }) : undefined,
    isKeptByApp: owner?.isKeptByApp,
  });

/** What the other device has taken off a record in time doesn't go with it. */
const detachFromGone = async (
  db: TransactionScope,
  here: KnownRows,
  gone: ReadonlyMap<string, Deletion>,
) => {
  for (const [{ table, owner, fields }, rows] of here) {
    const [column] =
      (owner?.field && fields[owner.field].leadsTo && fields[owner.field].columns) || [];
    if (!column || !owner?.isOptional) continue;
    const left = rows.filter(({ name, record }) => record && gone.has(record) && !gone.has(name));
    if (left.length === 0) continue;
    await db.run(
      `UPDATE ${table} SET ${column.name} = NULL
       WHERE ${rowIdentity(table)} IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(left.map(({ id }) => id))],
    );
  }
};

const deleteRows = async (db: TransactionScope, table: string, rows: readonly Deletion[]) => {
  const chosen = `${rowIdentity(table)} IN (SELECT value FROM json_each(?))`;
  const ids = [JSON.stringify(rows.map(({ id }) => id))];
  await clearLinksTo(db, table, chosen, ids);
  await db.run(`DELETE FROM ${table} WHERE ${chosen}`, ids);
};

/** Links that the engine would keep a row for: it clears the others itself, or deletes their rows. */
const clearLinksTo = async (
  db: TransactionScope,
  table: string,
  chosen: string,
  ids: readonly string[],
) => {
  const links = await db.query<{ table: string; column: string; target: string | null }>(
    `SELECT m.name AS "table", link."from" AS "column", link."to" AS target
     FROM sqlite_master m JOIN pragma_foreign_key_list(m.name) link
     WHERE m.type = 'table' AND link."table" = ? AND link.on_delete = 'NO ACTION'`,
    [table],
  );
  for (const link of links) {
    await db.run(
      `UPDATE ${link.table} SET ${link.column} = NULL
       WHERE ${link.column} IN (SELECT ${link.target ?? 'id'} FROM ${table} WHERE ${chosen})`,
      ids,
    );
  }
};

/**
 * What outlives its deletion must do so on every device. It gets the least later time that says so: a
 * change that another device brings is still the later one.
 */
const noteOutlived = async (db: TransactionScope, rows: readonly Deletion[]) => {
  for (const [table, ofTable] of Map.groupBy(rows, (row) => row.table)) {
    await db.run(
      `UPDATE ${table} SET updated_at = moment
       FROM (SELECT value ->> 0 AS outlived, value ->> 1 AS moment FROM json_each(?))
       WHERE ${rowIdentity(table)} = outlived AND updated_at < moment`,
      [JSON.stringify(ofTable.map(({ id, deletedAt }) => [id, deletedAt + 1]))],
    );
  }
};
