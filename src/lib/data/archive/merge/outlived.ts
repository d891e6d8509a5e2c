/** Records that are there again after a deletion. */
import { readDeletions, type Deletion } from '../sections/deletions.ts';
import { ROW_IDENTITIES, rowIdentity } from '../rows/rowIdentity.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/**
 * A record that outlives its deletion must do so on every device: it is dated right after the deletion. A
 * later change from another device still counts.
 */
export const noteOutlived = async (db: TransactionScope, rows: readonly Deletion[]) => {
  for (const [table, ofTable] of Map.groupBy(rows, (row) => row.table)) {
    await db.run(
      `UPDATE ${table} SET updated_at = moment
       FROM (SELECT value ->> 0 AS outlived, value ->> 1 AS moment FROM json_each(?))
       WHERE ${rowIdentity(table)} = outlived AND updated_at < moment`,
      [JSON.stringify(ofTable.map(({ id, deletedAt }) => [id, deletedAt + 1]))],
    );
  }
};

/** With the entries in the trash: their deletion follows only much later. */
export const readAllDeleted = async (db: TransactionScope) => [
  ...(await readDeletions(db)),
  ...(await db.query<Deletion>(
    `SELECT 'entry' AS "table", uuid AS id, updated_at AS "deletedAt" FROM entry
     WHERE trashed_at IS NOT NULL`,
  )),
];

/**
 * Records that a restored backup brings back must stay, also when other devices have heard of their
 * deletion. Runs before the journal is emptied. The function that it gives runs once the backup is in.
 */
export const keepRestored = async (db: TransactionScope) => {
  const deleted = await readAllDeleted(db);
  // Hidden areas keep their dates: an area that nobody chose to hide must give way to any choice.
  const isRecord = ({ table }: Deletion) => ROW_IDENTITIES.has(table) && table !== 'area_state';
  return () => noteOutlived(db, deleted.filter(isRecord));
};
