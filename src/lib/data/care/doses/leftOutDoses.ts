/**
 * What schedules had logged on days that the person then took out of a regimen: with an end, a later
 * start or a pause that was entered afterwards. Nobody took those doses, so they go. But the day may have
 * been a mistake: this device remembers them, and brings them back with their days.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { todayEpochDay } from '../../rules/epochDay.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { reopenTimingsBefore } from '../labs/reopenTimings.ts';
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
import { dueMinutes, firstSlotDay, scheduleTolerance, type DoseSlot } from './doseSchedule.ts';
import { makeDoseScheduleMethods, readSchedules } from './doseSchedules.ts';
import { makeRegimenArea } from './regimen.ts';
import { isTakenAlike, type RegimenEpisode } from './regimenEpisode.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import { insertDose } from './writeDose.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

const PREFIX = 'autoLogLeftOut:';

interface LeftOutDose extends DoseEvent {
  readonly autoLogSlot: AutoLogSlot;
  /** What the person logged after this one, they did without it. */
  readonly lastRow: number;
  /** Older releases didn't remember it. */
  readonly leftAt?: number;
}

export const readLeftOutSince = async (
  scope: JournalDatabase,
  since: number,
): Promise<readonly LeftOutDose[]> => {
  const rows = await scope.query<{ value: string }>(
    `SELECT value FROM pref WHERE key GLOB '${PREFIX}*' AND value ->> 'leftAt' >= ?`,
    [since],
  );
  return rows.map(({ value }) => JSON.parse(value) as LeftOutDose);
};

export const forgetLeftOut = (scope: JournalDatabase, ids: readonly string[]) =>
  scope.run(`DELETE FROM pref WHERE key IN (SELECT '${PREFIX}' || value FROM json_each(?))`, [
    JSON.stringify(ids),
  ]);

/** What the person has lived with for longer stays as it is, whatever they change now. */
export const RECENT_DAYS = 30;

/** Regimens with their last days, whose doses the next regimen logs. */
const readDaysTakenOver = async (scope: JournalDatabase) => {
  const episodes = await makeRegimenArea(scope).getEpisodes();
  const schedules = await readSchedules(scope);
  // Once it has ended, its schedule doesn't tell any more from which day on it has logged.
  const firstDoses = await scope.query<{ id: string }>(
    `SELECT e.uuid AS id FROM regimen_episode e JOIN dose_event
       ON auto_log_episode_uuid = e.uuid AND auto_log_epoch_day = start_epoch_day`,
  );
  const logsFirstDay = (episode: RegimenEpisode) => {
    const { id, startEpochDay: start } = episode;
    if (firstDoses.some((one) => one.id === id)) return true;
    const schedule = schedules.find((one) => one.episodeId === id);
    return (
      schedule !== undefined &&
      (schedule.autoLogFromEpochDay ?? Infinity) <= start &&
      firstSlotDay(schedule, episode) === start
    );
  };
  const next = episodes.filter(logsFirstDay);
  return episodes
    .filter((old) =>
      next.some(
        (one) => one !== old && one.startEpochDay === old.endEpochDay && isTakenAlike(one, old),
      ),
    )
    .map(({ id, endEpochDay }) => [id, endEpochDay] as const);
};

/** What schedules have logged on days that aren't their regimen's, of one regimen or of all. */
export const readDosesOutside = async (
  scope: JournalDatabase,
  episodeId: string | null = null,
): Promise<readonly DoseEvent[]> => {
  const rows = await scope.query<DoseRow>(
    `SELECT ${DOSE_COLUMNS} FROM dose_event WHERE ${UNTOUCHED} AND uuid IN (
       SELECT uuid FROM (
         SELECT uuid AS episode, end_epoch_day + 1 AS from_day, NULL AS to_day
         FROM regimen_episode WHERE end_epoch_day IS NOT NULL
         UNION ALL
         SELECT uuid, 0, start_epoch_day - 1 FROM regimen_episode
         UNION ALL
         SELECT value ->> 0, value ->> 1, value ->> 1 FROM json_each(?)
         WHERE value ->> 1 >= ?
         UNION ALL
         SELECT e.uuid, p.start_epoch_day, p.end_epoch_day
         FROM dose_pause p JOIN regimen_episode e ON e.id = p.episode_id
       ) JOIN dose_event ON auto_log_episode_uuid = episode AND auto_log_epoch_day >= from_day
       WHERE (to_day IS NULL OR auto_log_epoch_day <= to_day) AND episode = coalesce(?, episode))`,
    [JSON.stringify(await readDaysTakenOver(scope)), todayEpochDay() - RECENT_DAYS, episodeId],
  );
  return rows.map(toDoseEvent);
};

/**
 * Of one regimen, or of all; gives those that went. Older releases left such doses where they were: those
 * that stood `outside` before the change have been taken for right since, and stay.
 */
export const leaveOutDoses = async (
  scope: JournalDatabase,
  outside: readonly Pick<DoseEvent, 'id'>[],
  episodeId: string | null = null,
) => {
  await bringBackDoses(scope, episodeId);
  const stays = new Set(outside.map(({ id }) => id));
  const doses = (await readDosesOutside(scope, episodeId)).filter(({ id }) => !stays.has(id));
  const [{ lastRow }] = await scope.query<{ lastRow: number }>(
    'SELECT coalesce(max(id), 0) AS "lastRow" FROM dose_event',
  );
  for (const dose of doses) {
    await writePrefRow(scope, PREFIX + dose.id, { ...dose, lastRow, leftAt: nowMs() });
  }
  await removeUnnoticed(
    scope,
    doses.map(({ id }) => id),
  );
  return doses;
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
  const takenOver = await readDaysTakenOver(scope);
  const back = rows.flatMap(({ value }): BackSlot[] => {
    const left = JSON.parse(value) as LeftOutDose;
    const { episodeId: id, epochDay, indexInDay } = left.autoLogSlot;
    const rhythm = rhythms.get(id);
    const isPaused = pauses.some((one) => one.episodeId === id && rangeContainsDay(one, epochDay));
    if (!rhythm || isPaused || !rangeContainsDay(rhythm, epochDay)) return [];
    if (takenOver.some(([old, day]) => old === id && day === epochDay)) return [];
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

    // Another device may have brought it, as the person has changed it there. Or they have changed what the
    // next regimen had logged instead: that stays, though the day isn't that one's any more.
    const isBack = await scope.query(
      `SELECT 1 FROM dose_event WHERE uuid = ? OR (auto_log_epoch_day = ? AND auto_log_index = ?
         AND (auto_log_episode_uuid = ? OR (NOT (${UNTOUCHED}) AND updated_at >= ?
           AND route = ? AND drug = ? COLLATE NOCASE)))`,
      [dose.id, epochDay, indexInDay, id, dose.leftAt ?? null, dose.route, dose.drug],
    );
    if (isBack.length > 0 || isLogged(slot)) continue;
    await insertDose(scope, dose, dose.id, dose.timestamp);
    await reopenTimingsBefore(scope, [dose]);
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
