/**
 * If somebody deletes a dose that a schedule wrote, the schedule logs that dose again at the next start. Until
 * then a note stands for the dose, and other devices hear nothing of the deletion. A dose that was marked as
 * skipped, or whose schedule is over, is deleted for good.
 */
import { writePrefRow } from '../../tables/prefRows.ts';
import { daysNow } from './logClock.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { AutoLogSlot } from './doseEvent.ts';

/** Among the preferences, before the dose's id. */
const NOTE_PREFIX = 'autoLogDeleted:';

export const deleteDose = async (scope: JournalDatabase, id: string) => {
  const [autoLogSlot] = await scope.query<AutoLogSlot>(
    `SELECT auto_log_episode_uuid AS "episodeId", auto_log_epoch_day AS "epochDay",
       auto_log_index AS "indexInDay"
     FROM dose_event JOIN regimen_episode e ON e.uuid = auto_log_episode_uuid
       JOIN dose_schedule ON episode_id = e.id
     WHERE dose_event.uuid = ?1 AND status <> 'skipped' AND NOT hidden
       AND auto_log_epoch_day >= auto_log_from_epoch_day AND auto_log_epoch_day < ?2
       AND (end_epoch_day IS NULL OR end_epoch_day > ?2)`,
    [id, daysNow().openDay],
  );
  if (!autoLogSlot) {
    await scope.run('DELETE FROM dose_event WHERE uuid = ?', [id]);
    return;
  }
  await removeUnnoticed(scope, [id]);
  await writePrefRow(scope, NOTE_PREFIX + id, autoLogSlot);
};

const SELECT_NOTES = `SELECT substr(key, ${NOTE_PREFIX.length + 1}) AS id,
    value ->> 'episodeId' AS "episodeId", value ->> 'epochDay' AS "epochDay",
    value ->> 'indexInDay' AS "indexInDay"
  FROM pref WHERE key GLOB '${NOTE_PREFIX}*'`;

export const hasDeletedDoses = async (db: JournalDatabase) =>
  (await db.query(`${SELECT_NOTES} LIMIT 1`)).length > 0;

/** Gives the deleted doses that their schedules log again, and forgets the notes. */
export const takeUpDeleted = async (scope: JournalDatabase): Promise<readonly AutoLogSlot[]> => {
  const deleted = await scope.query<AutoLogSlot & { readonly id: string }>(SELECT_NOTES);
  if (deleted.length === 0) return [];
  await scope.run(
    `DELETE FROM deletion
     WHERE tbl = 'dose_event' AND row_key IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(deleted.map(({ id }) => id))],
  );
  await scope.run(`DELETE FROM pref WHERE key GLOB '${NOTE_PREFIX}*'`);
  return deleted;
};
