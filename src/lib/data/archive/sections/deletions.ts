/**
 * What was deleted, and when. It travels with the journal, so that a merge deletes here what was
 * deleted on another device, and brings nothing back.
 */
import { isPlainRecord } from '../../prefs/acknowledgements.ts';
import { insertInBatches } from '../rows/insertInBatches.ts';
import { selectOwner, type RecordTable } from '../rows/recordTable.ts';
import { wentWithItsRecord } from '../rows/rowFates.ts';
import { builtInRows, rowIdentity } from '../rows/rowIdentity.ts';
import { instant, nonBlankText } from '../rows/valueKinds.ts';
import type { SnapshotScope, TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveSection } from '../rows/archiveSection.ts';

interface Deletion {
  readonly table: string;
  /** The deleted row's identity. */
  readonly id: string;
  readonly deletedAt: number;
}

const nameOf = ({ table, id }: Pick<Deletion, 'table' | 'id'>) => `${table}\n${id}`;
const timesOf = (deletions: readonly Deletion[]) =>
  new Map(deletions.map((deletion) => [nameOf(deletion), deletion.deletedAt]));

const readDeletions = (db: SnapshotScope, without: readonly number[] = []) =>
  db.query<Deletion>(
    `SELECT tbl AS "table", row_key AS id, deleted_at AS "deletedAt" FROM deletion
     WHERE deletion.id NOT IN (SELECT value FROM json_each(?)) ORDER BY deleted_at, deletion.id`,
    [JSON.stringify(without)],
  );

export const deletions: ArchiveSection<Deletion> = {
  after: [],
  tables: [],
  discard: ['DELETE FROM deletion'],
  accepts: (row): row is Deletion =>
    isPlainRecord(row) && nonBlankText(row.table) && nonBlankText(row.id) && instant(row.deletedAt),
  identityOf: nameOf,
  read: async (db) => readDeletions(db, await findOutlivedDeletions(db)),

  async apply({ db, mode, tables }, given) {
    // A table's name becomes part of a statement: only those known here do.
    const incoming = given.filter(({ table }) => tables.some((known) => known.table === table));
    if (mode === 'replace') return recordDeletions(db, incoming);
    if (incoming.length === 0) return undefined;

    const before = timesOf(await readDeletions(db));
    const here = await readRowsHere(db, tables);
    const { gone, outlived } = decideDeletions(here, timesOf(incoming));
    for (const [table, rows] of Map.groupBy(gone, (row) => row.table)) {
      await deleteRows(db, table, rows);
    }
    for (const row of outlived) await noteChange(db, row);

    const builtIn = new Set(here.filter(({ isBuiltIn }) => isBuiltIn).map(({ name }) => name));
    const known = incoming.filter((one) => !builtIn.has(nameOf(one)));
    const merged = new Map([...gone, ...known].map((one) => [nameOf(one), one]));
    const latest = [...merged].map(([name, one]) => ({
      ...one,
      deletedAt: Math.max(one.deletedAt, before.get(name) ?? 0),
    }));
    return recordDeletions(db, latest);
  },
};

const recordDeletions = (db: TransactionScope, rows: readonly Deletion[]) =>
  insertInBatches(db, {
    table: 'deletion',
    columns: ['tbl', 'row_key', 'deleted_at'],
    rows: rows.map(({ table, id, deletedAt }) => [table, id, deletedAt]),
    // Deleting them just now has noted this moment.
    onConflict: 'ON CONFLICT (tbl, row_key) DO UPDATE SET deleted_at = excluded.deleted_at',
  });

interface RowHere {
  /** Table and identity. */
  readonly name: string;
  readonly table: string;
  readonly id: string;
  readonly changedAt: number;
  readonly isBuiltIn: number;
  /** The name of the record that it is a part of. */
  readonly record?: string;
}

/** Records before their parts. */
const readRowsHere = async (db: TransactionScope, tables: readonly RecordTable[]) => {
  const rows = await Promise.all(
    tables.map(async (description): Promise<RowHere[]> => {
      const { table, owner } = description;
      const read = await db.query<
        Pick<RowHere, 'id' | 'changedAt' | 'isBuiltIn'> & { ownerId: string | null }
      >(
        `SELECT ${rowIdentity(table)} AS id, updated_at AS "changedAt",
           ${builtInRows(table)} AS "isBuiltIn", ${selectOwner(description)} AS "ownerId"
         FROM ${table} ${owner?.column ? `WHERE ${owner.column} IS NOT NULL` : ''}`,
      );
      return read.map(({ ownerId, ...row }) => ({
        ...row,
        table,
        name: nameOf({ table, id: row.id }),
        record: owner && ownerId !== null ? nameOf({ table: owner.table, id: ownerId }) : undefined,
      }));
    }),
  );
  return rows.flat();
};

/**
 * A row goes if it wasn't changed after its deletion, and takes its parts along. What was deleted
 * only because of its record stays with it.
 */
const decideDeletions = (rows: readonly RowHere[], deletedAt: ReadonlyMap<string, number>) => {
  const changedAt = lastChanges(rows);
  const gone = new Map<string, Deletion>();
  const goesAt = ({ name, record = '', isBuiltIn }: RowHere) => {
    const own = deletedAt.get(name);
    if (isBuiltIn) return undefined;
    if (gone.has(record)) return own ?? gone.get(record)!.deletedAt;
    if (own === undefined || changedAt.get(name)! > own) return undefined;
    const staysWithRecord = changedAt.has(record) && wentWithItsRecord(own, deletedAt.get(record));
    return staysWithRecord ? undefined : own;
  };
  for (const row of rows) {
    const at = goesAt(row);
    if (at !== undefined) gone.set(row.name, { table: row.table, id: row.id, deletedAt: at });
  }

  const outlived = rows.flatMap((row) => {
    const own = deletedAt.get(row.name);
    const lastChange = changedAt.get(row.name)!;
    const isSavedByPart = own !== undefined && row.changedAt <= own && lastChange > own;
    return isSavedByPart && !gone.has(row.name) ? [{ ...row, changedAt: lastChange }] : [];
  });
  return { gone: [...gone.values()], outlived };
};

/** A record was changed whenever one of its parts was. */
const lastChanges = (rows: readonly RowHere[]) => {
  const changes = new Map(rows.map(({ name, changedAt }) => [name, changedAt]));
  for (const { name, record = '' } of rows.toReversed()) {
    const known = changes.get(record);
    if (known !== undefined) changes.set(record, Math.max(known, changes.get(name)!));
  }
  return changes;
};

/** The record must outlive its deletion on the other device, too. */
const noteChange = (db: TransactionScope, { table, id, changedAt }: RowHere) =>
  db.run(`UPDATE ${table} SET updated_at = ? WHERE ${rowIdentity(table)} = ?`, [changedAt, id]);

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
 * A row that is there again outlives its deletion on every device. Sent along, the deletion would
 * take parts of the record with it that this device has never seen, and all of it where the clock was
 * set back in between.
 */
const findOutlivedDeletions = async (db: SnapshotScope): Promise<number[]> => {
  const tables = await db.query<{ name: string }>('SELECT DISTINCT tbl AS name FROM deletion');
  const found = await Promise.all(
    tables.map(({ name }) =>
      db.query<{ id: number }>(
        `SELECT id FROM deletion
         WHERE tbl = ? AND row_key IN (SELECT ${rowIdentity(name)} FROM ${name})`,
        [name],
      ),
    ),
  );
  return found.flat().map(({ id }) => id);
};

export const forgetOutlivedDeletions = async (db: TransactionScope) => {
  const outlived = JSON.stringify(await findOutlivedDeletions(db));
  await db.run('DELETE FROM deletion WHERE id IN (SELECT value FROM json_each(?))', [outlived]);
};
