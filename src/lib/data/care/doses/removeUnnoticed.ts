import type { JournalDatabase } from '../../tables/areaTable.ts';

/**
 * Removes doses as if they had never been logged. A usual deletion would reach other devices, and delete the dose
 * there, too, though the person may have changed it.
 */
export const removeUnnoticed = async (scope: JournalDatabase, ids: readonly string[]) => {
  if (ids.length === 0) return;
  const chosen = 'IN (SELECT value FROM json_each(?))';
  const given = [JSON.stringify(ids)];
  const noted = `FROM deletion WHERE tbl = 'dose_event' AND row_key ${chosen}`;
  const before = await scope.query(`SELECT row_key AS id, deleted_at AS at ${noted}`, given);
  await scope.run(`DELETE FROM dose_event WHERE uuid ${chosen}`, given);
  await scope.run(`DELETE ${noted}`, given);
  await scope.run(
    `INSERT INTO deletion (tbl, row_key, deleted_at)
     SELECT 'dose_event', value ->> 'id', value ->> 'at' FROM json_each(?)`,
    [JSON.stringify(before)],
  );
};
