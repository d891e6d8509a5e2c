/** Records that were deleted, and are there all the same. */
import { rowIdentity } from './rowIdentity.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { Deletion } from './lives.ts';

/**
 * What outlives its deletion must do so on every device. It gets the least later time that says so: a
 * change that another device brings is still the later one.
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
