/**
 * What a merge settles for all records together: which of them both devices keep, what their links lead
 * to, and how their lists are ordered. The sections then write each record as it was changed last. Only the
 * notes on a surgery are joined from both.
 */
import { ORDERED_TABLES } from '../tables/listOrder.ts';
import { keepLinks, unlinkDeletedFromDocuments } from './rows/keptLinks.ts';
import {
  decideLives,
  findRelated,
  joinRows,
  namedBy,
  nameOf,
  type Deletion,
  type DeletionTimes,
  type KnownRow,
} from './rows/lives.ts';
import { joinNotes, type Surgery } from './rows/joinedNotes.ts';
import { keepOrders } from './rows/mergedOrders.ts';
import { noteOutlived } from './rows/outlived.ts';
import {
  identityOf,
  listsOf,
  ownerNamedIn,
  partsIn,
  selectOwner,
  tablesOf,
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
  { db, tables, journal, now }: ApplyContext,
  collections: readonly Collection[],
) => {
  // A table's name becomes part of a statement: only those known here do.
  const incoming = (journal.deletions as readonly Deletion[]).filter(({ table }) =>
    tables.some((known) => known.table === table),
  );
  const [deletedHere, wholeHere] = await Promise.all([
    readDeletions(db),
    readRowsHere(db, tables, wholeTables),
  ]);
  const wholeThere = readRowsThere(collections, wholeTables);
  const related = findRelated([...deletedHere, ...incoming], [wholeHere, wholeThere]);
  const others = relatedRecords(related);
  const onlyRelated = (whole: KnownRows, rest: KnownRows): KnownRows =>
    new Map([
      ...[...whole].map(([table, rows]) => {
        return [table, rows.filter(({ name }) => related.has(name))] as const;
      }),
      ...rest,
    ]);
  const here = onlyRelated(wholeHere, await readRowsHere(db, tables, others));
  const there = onlyRelated(wholeThere, readRowsThere(collections, others));
  const deleted = [withoutOutlived(deletedHere, here), withoutOutlived(incoming, there)] as const;
  const rows = recordsFirst(tables).flatMap((table) =>
    joinRows(here.get(table) ?? [], there.get(table) ?? []),
  );

  const { gone, outlived } = decideLives(rows, deleted, now);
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
  const restoreOrders = await keepOrders(db, wholeThere, deleted, backHere);
  const writeJoinedNotes = await joinNotes(db, journal.procedures as readonly Surgery[], deleted);

  return async () => {
    await forgetOutlivedDeletions(db);
    const deletedNow = timesOf(await readDeletions(db));
    await restoreLinks((name) => deletedNow.has(name));
    await unlinkDeletedFromDocuments(db);
    await restoreOrders();
    await writeJoinedNotes();
    await noteOutlived(db, outlived);
  };
};

/** What the app keeps for a record is written before it, and yet a part of it. */
const recordsFirst = (tables: readonly RecordTable[]) =>
  tables.toSorted((a, b) => Number(a.owner?.isKeptByApp ?? 0) - Number(b.owner?.isKeptByApp ?? 0));

/** By their table. Those of a table that stands in two collections are told apart by it. */
type KnownRows = ReadonlyMap<RecordTable, readonly KnownRow[]>;

/** The identities of the rows that are needed of a table; undefined where all are. */
type Selection = (table: RecordTable) => ReadonlySet<string> | undefined;

const NONE: ReadonlySet<string> = new Set();

/** Parts tell which records go with them, and lists that have an order are compared as a whole. */
const isNeededWhole = ({ table, owner }: RecordTable) =>
  owner !== undefined || Object.hasOwn(ORDERED_TABLES, table);

const wholeTables: Selection = (table) => (isNeededWhole(table) ? undefined : NONE);

/** Of the large tables, few rows are in question. */
const relatedRecords = (names: ReadonlySet<string>): Selection => {
  const ids = new Map<string, Set<string>>();
  for (const name of names) {
    const { table, id } = namedBy(name);
    ids.set(table, (ids.get(table) ?? new Set()).add(id));
  }
  return (table) => (isNeededWhole(table) ? NONE : (ids.get(table.table) ?? NONE));
};

const isAskedFor = (selection: Selection) => (table: RecordTable) => selection(table)?.size !== 0;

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
  selection: Selection,
): Promise<KnownRows> => {
  const read = async (description: RecordTable) => {
    const { table, owner } = description;
    const ids = selection(description);
    const conditions = [
      ...(owner?.column ? [`${owner.column} IS NOT NULL`] : []),
      ...(ids ? [`${rowIdentity(table)} IN (SELECT value FROM json_each(?))`] : []),
    ];
    const [{ held }] = await db.query<{ held: string }>(
      `SELECT json_group_array(json_array(
         ${rowIdentity(table)}, updated_at, ${builtInRows(table)}, ${selectOwner(description)}
       )) AS held
       FROM ${table} ${conditions.length > 0 ? `WHERE ${conditions.join(' AND ')}` : ''}`,
      ids && [JSON.stringify([...ids])],
    );
    const rows = JSON.parse(held) as readonly [string, number, number, string | null][];
    const describe = describeRow(description);
    return rows.map(([id, changedAt, isBuiltIn, ownerId]) =>
      describe({ id, changedAt, isBuiltIn: isBuiltIn === 1, ownerId }),
    );
  };
  const asked = tables.filter(isAskedFor(selection));
  return new Map(
    await Promise.all(asked.map(async (table) => [table, await read(table)] as const)),
  );
};

const readRowsThere = (collections: readonly Collection[], selection: Selection): KnownRows => {
  const found = new Map<RecordTable, KnownRow[]>();
  const isAsked = isAskedFor(selection);
  /** With the records that they stand in, if they stand in lists. */
  const add = (table: RecordTable, rows: readonly AnyRow[], records?: readonly string[]) => {
    if (isAsked(table)) {
      const ids = selection(table);
      const describe = describeRow(table);
      const held = found.get(table) ?? [];
      found.set(table, held);
      for (const [index, row] of rows.entries()) {
        const id = identityOf(table, row);
        if (ids && !ids.has(id)) continue;
        const ownerId = table.owner?.field ? ownerNamedIn(table.owner, row) : records?.[index];
        // What another app exported isn't later than anything here.
        held.push(describe({ id, changedAt: row.updatedAt ?? -1, isBuiltIn: false, ownerId }));
      }
    }
    for (const { name, rows: list } of listsOf(table)) {
      if (!tablesOf(list).some(isAsked)) continue;
      const parts: AnyRow[] = [];
      const owners: string[] = [];
      for (const row of rows) {
        for (const part of partsIn(row, name)) {
          parts.push(part);
          owners.push(identityOf(table, row));
        }
      }
      add(list, parts, owners);
    }
  };
  for (const { table, rows } of collections) add(table, rows);
  return found;
};

interface HeldRow extends Pick<KnownRow, 'id' | 'changedAt' | 'isBuiltIn'> {
  /** The identity of the record that it is a part of. */
  readonly ownerId: string | null | undefined;
}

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
