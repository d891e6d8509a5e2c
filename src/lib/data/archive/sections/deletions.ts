/**
 * What was deleted, and when. It travels with the journal, so that a merge deletes here what was
 * deleted on another device, and brings nothing back.
 */
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { insertInBatches } from '../rows/insertInBatches.ts';
import { nameOf, type Deletion, type DeletionTimes } from '../rows/lives.ts';
import { rowIdentity } from '../rows/rowIdentity.ts';
import { instant, nonBlankText } from '../rows/valueKinds.ts';
import type { SnapshotScope, TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveSection } from '../rows/archiveSection.ts';

export const timesOf = (deletions: readonly Deletion[]): DeletionTimes =>
  new Map(deletions.map((deletion) => [nameOf(deletion), deletion.deletedAt]));

export const readDeletions = (db: SnapshotScope, without: readonly number[] = []) =>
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
