/**
 * What schedules had logged on days that the person then took out of a regimen: with an end, a later
 * start or a pause that was entered afterwards. Nobody took those doses, so they go. But the day may have
 * been a mistake: this device remembers them, and brings them back with their days.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { startOfDayTimestamp } from '../../rules/epochDay.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { DOSE_COLUMNS, toDoseEvent, UNTOUCHED, type DoseEvent, type DoseRow } from './doseEvent.ts';
import { readScheduleRhythms } from './doseReminders.ts';
import { scheduleTolerance } from './doseSchedule.ts';
import { makeDoseScheduleMethods } from './doseSchedules.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import { insertDose } from './writeDose.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

const PREFIX = 'autoLogLeftOut:';

/** Of one regimen, or of all. */
export const leaveOutDoses = async (scope: JournalDatabase, episodeId: string | null = null) => {
  await bringBackDoses(scope, episodeId);
  const rows = await scope.query<DoseRow>(
    `SELECT ${DOSE_COLUMNS} FROM dose_event WHERE ${UNTOUCHED} AND uuid IN (
       SELECT uuid FROM (
         SELECT uuid AS episode, end_epoch_day + 1 AS from_day, NULL AS to_day
         FROM regimen_episode WHERE end_epoch_day IS NOT NULL
         UNION ALL
         SELECT uuid, 0, start_epoch_day - 1 FROM regimen_episode
         UNION ALL
         SELECT e.uuid, p.start_epoch_day, p.end_epoch_day
         FROM dose_pause p JOIN regimen_episode e ON e.id = p.episode_id
       ) JOIN dose_event ON auto_log_episode_uuid = episode AND auto_log_epoch_day >= from_day
       WHERE (to_day IS NULL OR auto_log_epoch_day <= to_day) AND episode = coalesce(?, episode))`,
    [episodeId],
  );
  for (const dose of rows.map(toDoseEvent)) await writePrefRow(scope, PREFIX + dose.id, dose);
  await removeUnnoticed(
    scope,
    rows.map(({ uuid }) => uuid),
  );
};

const bringBackDoses = async (scope: JournalDatabase, episodeId: string | null) => {
  const rows = await scope.query<{ value: string }>(
    `SELECT value FROM pref WHERE key GLOB '${PREFIX}*'
       AND value ->> '$.autoLogSlot.episodeId' = coalesce(?, value ->> '$.autoLogSlot.episodeId')`,
    [episodeId],
  );
  if (rows.length === 0) return;
  const rhythms = await readScheduleRhythms(scope);
  const pauses = await makeDoseScheduleMethods(scope).getPauses();
  for (const { value } of rows) {
    const stored = JSON.parse(value) as DoseEvent;
    const { episodeId: id, epochDay, indexInDay } = stored.autoLogSlot!;
    const rhythm = rhythms.get(id);
    const isPaused = pauses.some((one) => one.episodeId === id && rangeContainsDay(one, epochDay));
    if (!rhythm || isPaused || !rangeContainsDay(rhythm, epochDay)) continue;
    const dose = { ...stored, drug: rhythm.drug };
    await scope.run('DELETE FROM pref WHERE key = ?', [PREFIX + dose.id]);

    // Another device may have brought it, as the person has changed it there.
    const isBack = await scope.query(
      `SELECT 1 FROM dose_event WHERE uuid = ? OR (auto_log_episode_uuid = ?
         AND auto_log_epoch_day = ? AND auto_log_index = ?)`,
      [dose.id, id, epochDay, indexInDay],
    );
    if (isBack.length > 0) continue;

    // The person may have logged meanwhile what they took.
    const reach = scheduleTolerance(rhythm);
    const near = await scope.query<{ drug: string | null }>(
      `SELECT drug FROM dose_event
       WHERE (auto_log_episode_uuid IS NULL AND timestamp >= ? AND timestamp < ?)
         OR (auto_log_episode_uuid = ? AND auto_log_epoch_day = ?)`,
      [
        startOfDayTimestamp(epochDay - reach),
        startOfDayTimestamp(epochDay + reach + 1),
        id,
        epochDay,
      ],
    );
    const logged = near.filter(({ drug }) => !drug || sameDrug(drug, rhythm.drug));
    if (logged.length < rhythm.dosesPerDay) await insertDose(scope, dose, dose.id, dose.timestamp);
  }
};
