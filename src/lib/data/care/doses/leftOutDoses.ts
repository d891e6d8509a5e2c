/**
 * What schedules had logged on days that the person then took out of a regimen: with an end, a later
 * start or a pause that was entered afterwards. Nobody took those doses, so they go. But the day may have
 * been a mistake: this device remembers them, and brings them back with their days.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { coverSlots, doseDistance, mayBelong } from './doseCover.ts';
import {
  DOSE_COLUMNS,
  toDoseEvent,
  UNTOUCHED,
  wallTimeOf,
  type AutoLogSlot,
  type DoseEvent,
  type DoseRow,
} from './doseEvent.ts';
import { readScheduleRhythms } from './doseReminders.ts';
import { dueMinutes, scheduleTolerance, type DoseSlot } from './doseSchedule.ts';
import { makeDoseScheduleMethods } from './doseSchedules.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import { insertDose } from './writeDose.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

const PREFIX = 'autoLogLeftOut:';

interface LeftOutDose extends DoseEvent {
  readonly autoLogSlot: AutoLogSlot;
  /** What the person logged after this one, they did without it. */
  readonly lastRow: number;
}

export const readLeftOutDoses = async (scope: JournalDatabase): Promise<readonly LeftOutDose[]> => {
  const rows = await scope.query<{ value: string }>(
    `SELECT value FROM pref WHERE key GLOB '${PREFIX}*'`,
  );
  return rows.map(({ value }) => JSON.parse(value) as LeftOutDose);
};

export const forgetLeftOut = (scope: JournalDatabase, ids: readonly string[]) =>
  scope.run(`DELETE FROM pref WHERE key IN (SELECT '${PREFIX}' || value FROM json_each(?))`, [
    JSON.stringify(ids),
  ]);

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
         -- The day on which the next regimen takes over, if that logs it.
         SELECT old.uuid, old.end_epoch_day, old.end_epoch_day
         FROM regimen_episode old JOIN regimen_episode next
           ON next.start_epoch_day = old.end_epoch_day AND next.id <> old.id AND next.hidden = 0
             AND next.drug = old.drug COLLATE NOCASE AND next.route = old.route COLLATE NOCASE
           JOIN dose_schedule ON episode_id = next.id
             AND auto_log_from_epoch_day <= next.start_epoch_day
         UNION ALL
         SELECT e.uuid, p.start_epoch_day, p.end_epoch_day
         FROM dose_pause p JOIN regimen_episode e ON e.id = p.episode_id
       ) JOIN dose_event ON auto_log_episode_uuid = episode AND auto_log_epoch_day >= from_day
       WHERE (to_day IS NULL OR auto_log_epoch_day <= to_day) AND episode = coalesce(?, episode))`,
    [episodeId],
  );
  const [{ lastRow }] = await scope.query<{ lastRow: number }>(
    'SELECT coalesce(max(id), 0) AS "lastRow" FROM dose_event',
  );
  for (const dose of rows.map(toDoseEvent)) {
    await writePrefRow(scope, PREFIX + dose.id, { ...dose, lastRow });
  }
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
  const back = rows.flatMap(({ value }): BackSlot[] => {
    const left = JSON.parse(value) as LeftOutDose;
    const { episodeId: id, epochDay, indexInDay } = left.autoLogSlot;
    const rhythm = rhythms.get(id);
    const isPaused = pauses.some((one) => one.episodeId === id && rangeContainsDay(one, epochDay));
    if (!rhythm || isPaused || !rangeContainsDay(rhythm, epochDay)) return [];
    const dosesPerDay = Math.max(rhythm.dosesPerDay, indexInDay + 1);
    const minute = dueMinutes({ dosesPerDay })[indexInDay];
    const slot = { epochDay, indexInDay, minute, isOnlyOfDay: dosesPerDay === 1 };
    const tolerance = scheduleTolerance(rhythm);
    return [{ ...slot, amount: left, tolerance, left: { ...left, drug: rhythm.drug } }];
  });
  if (back.length === 0) return;
  const isLogged = await findLoggedSince(scope, back);
  for (const slot of back) {
    const { left: dose } = slot;
    const { episodeId: id, epochDay, indexInDay } = dose.autoLogSlot;
    await scope.run('DELETE FROM pref WHERE key = ?', [PREFIX + dose.id]);

    // Another device may have brought it, as the person has changed it there.
    const isBack = await scope.query(
      `SELECT 1 FROM dose_event WHERE uuid = ? OR (auto_log_episode_uuid = ?
         AND auto_log_epoch_day = ? AND auto_log_index = ?)`,
      [dose.id, id, epochDay, indexInDay],
    );
    if (isBack.length > 0 || isLogged(slot)) continue;
    await insertDose(scope, dose, dose.id, dose.timestamp);
  }
};

interface BackSlot extends DoseSlot {
  readonly left: LeftOutDose;
  readonly tolerance: number;
}

/** The person may have logged meanwhile what they took. */
const findLoggedSince = async (scope: JournalDatabase, slots: readonly BackSlot[]) => {
  const rows = await scope.query<DoseRow & { readonly id: number }>(
    `SELECT id, ${DOSE_COLUMNS} FROM dose_event WHERE id > ? AND auto_log_episode_uuid IS NULL`,
    [Math.min(...slots.map(({ left }) => left.lastRow))],
  );
  const doses = rows.map((row) => ({ ...toDoseEvent(row), row: row.id }));
  const cover = coverSlots<BackSlot, (typeof doses)[number]>(slots, doses, {
    reach: slots.reduce((most, { tolerance }) => Math.max(most, tolerance), 0) + 1,
    dayOf: (dose) => wallTimeOf(dose).day,
    distance(slot, dose) {
      const { drug, lastRow } = slot.left;
      const at = wallTimeOf(dose);
      const isMeant = dose.row > lastRow && (!dose.drug || sameDrug(dose.drug, drug!));
      return isMeant && mayBelong(slot, at, slot.tolerance) ? doseDistance(slot, at) : undefined;
    },
  });
  return (slot: BackSlot) => cover.doseOf(slot) !== null;
};
