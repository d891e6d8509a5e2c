/**
 * What was deleted, and when. It travels with the journal, so that a merge deletes here what was
 * deleted on another device, and brings nothing back.
 */
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { insertInBatches } from '../rows/insertInBatches.ts';
import { nameOf, type Deletion, type DeletionTimes } from '../rows/lives.ts';
import { rowIdentity } from '../rows/rowIdentity.ts';
import { instant, LAST_INSTANT, nonBlankText } from '../rows/valueKinds.ts';
import type { SnapshotScope, TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveSection } from '../rows/archiveSection.ts';

export const timesOf = (deletions: readonly Deletion[]): DeletionTimes =>
  new Map(deletions.map((deletion) => [nameOf(deletion), deletion.deletedAt]));

/** No preference: by name, what a person has entered twice, and the record that stands for it now. */
export const JOINED_BEFORE = 'joinedRecords';

/** The app makes the others by itself, and thousands of them. */
export const JOINED_TABLES: readonly string[] = ['era', 'milestone', 'taper'];

const joinedNames = JOINED_TABLES.map(
  (table) => `SELECT '${table}' || char(10) || uuid FROM ${table}`,
);

/** Whoever deletes a record that stands for two has deleted both, unless they are two again. */
export const readDeletions = (db: SnapshotScope, without: readonly number[] = []) =>
  db.query<Deletion>(
    `WITH told AS (
       SELECT id, tbl, row_key, deleted_at FROM deletion
       WHERE id NOT IN (SELECT value FROM json_each(?))
     )
     SELECT tbl AS "table", row_key AS id, min(max(deleted_at), ${LAST_INSTANT}) AS "deletedAt" FROM (
       SELECT * FROM told
       UNION ALL
       SELECT told.id, tbl, substr(key, length(tbl) + 2), deleted_at
       FROM json_each((SELECT value FROM pref WHERE key = '${JOINED_BEFORE}'))
       JOIN told ON tbl || char(10) || row_key = value
       WHERE key NOT IN (${joinedNames.join(' UNION ALL ')})
     ) GROUP BY tbl, row_key ORDER BY max(deleted_at), min(id)`,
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

  /** A merge settles them together with the records. */
  apply: async ({ db, mode, tables }, given) =>
    mode === 'replace' &&
    recordDeletions(
      db,
      given.filter(({ table }) => tables.some((known) => known.table === table)),
    ),
};

export const recordDeletions = (db: TransactionScope, rows: readonly Deletion[]) =>
  insertInBatches(db, {
    table: 'deletion',
    columns: ['tbl', 'row_key', 'deleted_at'],
    rows: rows.map(({ table, id, deletedAt }) => [table, id, deletedAt]),
    // Deleting them just now has noted this moment.
    onConflict: 'ON CONFLICT (tbl, row_key) DO UPDATE SET deleted_at = excluded.deleted_at',
  });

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

/** By table and identity. */
export const forgetDeletions = (db: TransactionScope, names: readonly string[]) =>
  db.run(
    `DELETE FROM deletion WHERE tbl || char(10) || row_key IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(names)],
  );

export const forgetOutlivedDeletions = async (db: TransactionScope) => {
  const outlived = JSON.stringify(await findOutlivedDeletions(db));
  await db.run('DELETE FROM deletion WHERE id IN (SELECT value FROM json_each(?))', [outlived]);
};
