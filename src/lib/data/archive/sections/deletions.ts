/**
 * What was deleted, and when: triggers write that down (`deletionTrigger` in `schema/sqlPieces.ts`). It travels
 * with the journal, so that a merge deletes here what was deleted on another device, and brings nothing back.
 *
 * Every release keeps and passes on these rows. So the table also holds other moments that a merge must know, each
 * under a name that no record has: when a list was put in order (`orderKey`), when the notes on a surgery were
 * changed (`notesKey`), and when a line was taken out of them (`takenOutKey`).
 */
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { insertInBatches } from '../rows/insertInBatches.ts';
import { rowIdentity } from '../rows/rowIdentity.ts';
import { instant, nonBlankText } from '../rows/valueKinds.ts';
import type { SnapshotScope, TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveSection } from '../rows/archiveSection.ts';

export interface Deletion {
  readonly table: string;
  /** The deleted row's identity. */
  readonly id: string;
  readonly deletedAt: number;
}

/** Tells a record from those of all tables. */
export const nameOf = ({ table, id }: Pick<Deletion, 'table' | 'id'>) => `${table}\n${id}`;

/** When each row was deleted on one of the devices, by name. */
export type DeletionTimes = ReadonlyMap<string, number>;

/**
 * Leaves out the deletions of records that are there again. On another device such a deletion would take
 * parts of the record along that this device has never seen.
 */
export const readDeletions = async (db: SnapshotScope) => {
  const tables = await db.query<{ name: string }>('SELECT DISTINCT tbl AS name FROM deletion');
  const outlived = await Promise.all(
    tables.map(({ name }) =>
      db.query<{ id: number }>(
        `SELECT id FROM deletion
         WHERE tbl = ? AND row_key IN (SELECT ${rowIdentity(name)} FROM ${name})`,
        [name],
      ),
    ),
  );
  return db.query<Deletion>(
    `SELECT tbl AS "table", row_key AS id, deleted_at AS "deletedAt"
     FROM deletion WHERE id NOT IN (SELECT value FROM json_each(?)) ORDER BY deleted_at, id`,
    [JSON.stringify(outlived.flat().map(({ id }) => id))],
  );
};

export const deletions: ArchiveSection<Deletion> = {
  after: [],
  tables: [],
  discard: ['DELETE FROM deletion'],
  accepts: (row): row is Deletion =>
    isPlainRecord(row) && nonBlankText(row.table) && nonBlankText(row.id) && instant(row.deletedAt),
  identityOf: nameOf,
  read: readDeletions,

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

/** For names that `nameOf` gives. */
export const forgetDeletions = (db: TransactionScope, names: readonly string[]) =>
  db.run(
    `DELETE FROM deletion WHERE tbl || char(10) || row_key IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(names)],
  );
