/**
 * Who deletes a dose that a schedule wrote finds it logged again at the next start, as long as the schedule
 * goes on. Until then a note stands for it, and other devices hear nothing of it. One that was marked as skipped,
 * or whose schedule is over, is deleted for good.
 */
import { writePrefRow } from '../../tables/prefRows.ts';
import { daysNow } from './logClock.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { AutoLogSlot } from './doseEvent.ts';

/** Followed by the dose's id; `dose` is a whole one in notes of older releases. */
const NOTE_PREFIX = 'autoLog:';
interface Note {
  readonly dose: { readonly autoLogSlot: AutoLogSlot };
}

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
  await writePrefRow(scope, NOTE_PREFIX + id, { dose: { autoLogSlot } } satisfies Note);
};

const SELECT_NOTES = `SELECT substr(key, ${NOTE_PREFIX.length + 1}) AS id,
    value ->> '$.dose.autoLogSlot.episodeId' AS "episodeId",
    value ->> '$.dose.autoLogSlot.epochDay' AS "epochDay",
    value ->> '$.dose.autoLogSlot.indexInDay' AS "indexInDay"
  FROM pref WHERE key GLOB '${NOTE_PREFIX}*' AND value -> 'dose' IS NOT NULL`;

export const hasDeletedDoses = async (db: JournalDatabase) =>
  (await db.query(`${SELECT_NOTES} LIMIT 1`)).length > 0;

/** Gives those that their schedules log again. */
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
