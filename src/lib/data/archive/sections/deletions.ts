/**
 * What was deleted, and when. It travels with the journal, so that a merge deletes here what was
 * deleted on another device, and brings nothing back.
 */
import { isPlainRecord } from '../../prefs/acknowledgements.ts';
import { insertInBatches } from '../rows/insertInBatches.ts';
import { builtInRows, ROW_IDENTITIES, rowIdentity } from '../rows/rowIdentity.ts';
import { instant, nonBlankText } from '../rows/valueKinds.ts';
import type { SnapshotScope, TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveSection } from '../rows/archiveSection.ts';

interface Deletion {
  readonly table: string;
  /** The deleted row's identity. */
  readonly id: string;
  readonly deletedAt: number;
}

const identityOf = ({ table, id }: Deletion) => `${table}\n${id}`;

const readDeletions = (db: SnapshotScope) =>
  db.query<Deletion>(
    `SELECT tbl AS "table", row_key AS id, deleted_at AS "deletedAt" FROM deletion
     ORDER BY deleted_at, deletion.id`,
  );

export const deletions: ArchiveSection<Deletion> = {
  after: [],
  discard: ['DELETE FROM deletion'],
  accepts: (row): row is Deletion =>
    isPlainRecord(row) && nonBlankText(row.table) && nonBlankText(row.id) && instant(row.deletedAt),
  identityOf,
  read: readDeletions,

  async apply({ db, mode }, rows) {
    const before = new Map((await readDeletions(db)).map((one) => [identityOf(one), one]));
    // A table's name becomes part of a statement: only those known here do.
    const known = rows.filter(({ table }) => ROW_IDENTITIES.has(table));
    for (const [table, list] of Map.groupBy(known, (row) => row.table)) {
      const recorded = mode === 'merge' ? await deleteRowsHere(db, table, list) : list;
      await insertInBatches(db, {
        table: 'deletion',
        columns: ['tbl', 'row_key', 'deleted_at'],
        rows: recorded.map((one) => [
          table,
          one.id,
          Math.max(one.deletedAt, before.get(identityOf(one))?.deletedAt ?? 0),
        ]),
        // Deleting them just now has noted this moment.
        onConflict: 'ON CONFLICT (tbl, row_key) DO UPDATE SET deleted_at = excluded.deleted_at',
      });
    }
  },
};

/** Rows that were changed after their deletion stay. Gives all deletions but those of built-ins. */
const deleteRowsHere = async (db: TransactionScope, table: string, list: readonly Deletion[]) => {
  const identity = rowIdentity(table);
  const rows = await db.query<{ id: string; changedAt: number; isBuiltIn: number }>(
    `SELECT ${identity} AS id, updated_at AS "changedAt", ${builtInRows(table)} AS "isBuiltIn"
     FROM ${table}`,
  );
  const here = new Map(rows.map((row) => [row.id, row]));
  const ofOwnRows = list.filter(({ id }) => !here.get(id)?.isBuiltIn);
  const gone = ofOwnRows.filter(({ id, deletedAt }) => {
    const row = here.get(id);
    return row !== undefined && row.changedAt <= deletedAt;
  });
  if (gone.length > 0) {
    const chosen = `${identity} IN (SELECT value FROM json_each(?))`;
    const ids = [JSON.stringify(gone.map(({ id }) => id))];
    await clearLinksTo(db, table, chosen, ids);
    await db.run(`DELETE FROM ${table} WHERE ${chosen}`, ids);
  }
  return ofOwnRows;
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
