/** Records that were deleted, and are there all the same. */
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { readDeletions, timesOf } from '../sections/deletions.ts';
import { nameOf, type Deletion } from './lives.ts';
import { ROW_IDENTITIES, rowIdentity } from './rowIdentity.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/** How much later two versions must be written to be told apart. */
const VERSION_MS = 10 * 60 * 1000;
/** Enough for those of the last year. */
const VERSIONS = 60_000;

/**
 * What outlives its deletion must do so on every device. It gets a time shortly after it: a change that
 * another device brings is still the later one. Two devices may bring back two versions of a record, from
 * a backup each: the later one stays the later, or neither would ever give way.
 */
export const noteOutlived = async (db: TransactionScope, rows: readonly Deletion[]) => {
  for (const [table, ofTable] of Map.groupBy(rows, (row) => row.table)) {
    await db.run(
      `UPDATE ${table}
       SET updated_at = moment + max(0, ${VERSIONS} - (moment - updated_at) / ${VERSION_MS})
       FROM (SELECT value ->> 0 AS outlived, value ->> 1 AS moment FROM json_each(?))
       WHERE ${rowIdentity(table)} = outlived AND updated_at < moment`,
      [JSON.stringify(ofTable.map(({ id, deletedAt }) => [id, deletedAt + 1]))],
    );
  }
};

/** Entries go to the trash first, and their deletion follows only much later. */
const readTrash = (db: TransactionScope) =>
  db.query<Deletion>(
    `SELECT 'entry' AS "table", uuid AS id, updated_at AS "deletedAt" FROM entry
     WHERE trashed_at IS NOT NULL`,
  );

export const readAllDeleted = async (db: TransactionScope) => [
  ...(await readDeletions(db)),
  ...(await readTrash(db)),
];

/** No preference: what was deleted here before a restore, and the restored journal doesn't know. */
export const DELETED_BEFORE = 'deletedBeforeRestore';

/**
 * What a backup brings back in the journal's place stays, also where other devices have heard that it
 * was deleted. Runs before the journal is emptied, and what it gives once the backup is there.
 */
export const keepRestored = async (db: TransactionScope) => {
  const deleted = new Map<string, Deletion>();
  // Whoever restores the wrong backup restores another one after it: what was known before counts.
  const before = (await readPrefRow<readonly Deletion[]>(db, DELETED_BEFORE)) ?? [];
  for (const one of [...before, ...(await readAllDeleted(db))]) {
    const known = deleted.get(nameOf(one));
    if (!known || known.deletedAt < one.deletedAt) deleted.set(nameOf(one), one);
  }
  return async () => {
    // How the app was arranged is the backup's own; what nobody chose must give way as before.
    const rows = [...deleted.values()].filter(
      ({ table }) => ROW_IDENTITIES.has(table) && table !== 'area_state',
    );
    if (rows.length === 0) return;
    await noteOutlived(db, rows);
    const known = timesOf(await readDeletions(db));
    const unknown = rows.filter((one) => (known.get(nameOf(one)) ?? 0) < one.deletedAt);
    await writePrefRow(db, DELETED_BEFORE, unknown);
  };
};
