/**
 * What a merge settles for all records together: which of them both devices keep, and how their lists are
 * ordered. In between, the sections write each record as it was changed last.
 */
import { joinNotes, type Surgery } from './joinedNotes.ts';
import { decideLives, joinRows, type KnownRow } from './lives.ts';
import { keepOrders } from './mergedOrders.ts';
import { noteOutlived } from './outlived.ts';
import {
  identityOf,
  listsOf,
  ownerNamedIn,
  partsIn,
  selectOwner,
  type AnyRow,
  type Collection,
  type RecordTable,
} from '../rows/recordTable.ts';
import { builtInRows, rowIdentity } from '../rows/rowIdentity.ts';
import {
  forgetDeletions,
  nameOf,
  readDeletions,
  recordDeletions,
  type Deletion,
  type DeletionTimes,
} from '../sections/deletions.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ApplyContext } from '../rows/archiveSection.ts';

/** Runs before the sections write their records; `finish` runs after them. */
export const beginMerge = async (
  { db, tables, journal }: Omit<ApplyContext, 'revived'>,
  collections: readonly Collection[],
) => {
  // A table's name becomes part of a statement: only those known here do.
  const incoming = (journal.deletions as readonly Deletion[]).filter(({ table }) =>
    tables.some((known) => known.table === table),
  );
  const deleted = [timesOf(await readDeletions(db)), timesOf(incoming)] as const;
  const here = await readRowsHere(db, tables);
  const there = readRowsThere(collections);
  const rows = tables.flatMap((table) => joinRows(here.get(table) ?? [], there.get(table) ?? []));

  const { gone, keptByOthers } = decideLives(rows, deleted);
  await detachFromGone(db, here, gone);
  for (const [table, ofTable] of Map.groupBy(gone.values(), (row) => row.table)) {
    await deleteRows(db, table, ofTable);
  }
  const stays = new Set(rows.flatMap(({ name }) => (gone.has(name) ? [] : [name])));
  const [deletedHere] = deleted;

  // By these, the sections leave out what is gone (`rowFates.ts`). A third device must hear of each deletion, too,
  // also of records that this device never had.
  const known = new Map([...incoming.map((one) => [nameOf(one), one] as const), ...gone]);
  await recordDeletions(
    db,
    [...known].flatMap(([name, one]) => {
      const deletedAt = Math.max(one.deletedAt, deletedHere.get(name) ?? 0);
      return stays.has(name) ? [] : [{ ...one, deletedAt }];
    }),
  );
  // Deleted here, and changed on the other device since.
  const backAgain = rows.filter(({ name }) => stays.has(name) && deletedHere.has(name));
  await forgetDeletions(
    db,
    backAgain.map(({ name }) => name),
  );
  const revived = new Set(backAgain.map(({ id }) => id));
  const writeJoinedNotes = await joinNotes(db, journal.procedures as readonly Surgery[], deleted);
  const restoreOrders = await keepOrders(db, [...there.values()].flat(), deleted, revived);

  return {
    revived,
    async finish() {
      await unlinkDeletedFromDocuments(db);
      await restoreOrders();
      await writeJoinedNotes();
      await noteOutlived(db, keptByOthers);
    },
  };
};

const timesOf = (deletions: readonly Deletion[]): DeletionTimes =>
  new Map(deletions.map((deletion) => [nameOf(deletion), deletion.deletedAt]));

/** By the description of their table: one table can hold records of two collections, as that of photos does. */
type KnownRows = ReadonlyMap<RecordTable, readonly KnownRow[]>;

/** The engine gives all rows of a table as one text: row by row takes ten times as long. */
const readRowsHere = async (
  db: TransactionScope,
  tables: readonly RecordTable[],
): Promise<KnownRows> => {
  const read = async (description: RecordTable) => {
    const { table, owner } = description;
    const [{ held }] = await db.query<{ held: string }>(
      `SELECT json_group_array(json_array(
         ${rowIdentity(table)}, updated_at, ${builtInRows(table)}, ${selectOwner(description)}
       )) AS held
       FROM ${table} ${owner?.column ? `WHERE ${owner.column} IS NOT NULL` : ''}`,
    );
    const rows = JSON.parse(held) as readonly [string, number, number, string | null][];
    return rows.map(([id, changedAt, isBuiltIn, ownerId]) =>
      describeRow(description, { id, changedAt, isBuiltIn: isBuiltIn === 1, ownerId }),
    );
  };
  return new Map(
    await Promise.all(tables.map(async (table) => [table, await read(table)] as const)),
  );
};

const readRowsThere = (collections: readonly Collection[]): KnownRows => {
  const found = new Map<RecordTable, KnownRow[]>();
  const add = (table: RecordTable, rows: readonly AnyRow[], listOwnerId?: string) => {
    const known = found.get(table) ?? [];
    found.set(table, known);
    const lists = listsOf(table);
    for (const row of rows) {
      const id = identityOf(table, row);
      const ownerId = table.owner?.field ? ownerNamedIn(table.owner, row) : listOwnerId;
      // Records that another app has exported bear no date: anything here is later.
      const changedAt = row.updatedAt ?? -1;
      known.push(describeRow(table, { id, changedAt, isBuiltIn: false, ownerId }));
      for (const { name, rows: list } of lists) add(list, partsIn(row, name), id);
    }
  };
  for (const { table, rows } of collections) add(table, rows);
  return found;
};

interface HeldRow extends Pick<KnownRow, 'id' | 'changedAt' | 'isBuiltIn'> {
  /** The identity of the record that the row is a part of. */
  readonly ownerId: string | null | undefined;
}

const describeRow = (
  { table, owner }: RecordTable,
  { id, changedAt, isBuiltIn, ownerId }: HeldRow,
): KnownRow => ({
  id,
  changedAt,
  isBuiltIn,
  table,
  name: nameOf({ table, id }),
  record: owner && ownerId != null ? nameOf({ table: owner.table, id: ownerId }) : undefined,
});

/** A part that the other device had taken off a record, before deleting that, doesn't go with the record. */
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

/** Empties links that would keep the engine from deleting a row. It sees to all other links by itself. */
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

/** The engine doesn't know the links of documents. */
const unlinkDeletedFromDocuments = (db: TransactionScope) =>
  db.run(
    `UPDATE document SET target_kind = NULL, target_id = NULL
     WHERE target_id IN (SELECT row_key FROM deletion)`,
  );
