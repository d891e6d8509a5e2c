/**
 * A raised dose is often entered some days late. Its old regimen then ends in the past, and what was logged
 * of it since goes, or was about to be logged. But those doses were taken, as the new regimen says: its
 * schedule logs them, from the day on which the old one left off. A raise that had begun later gives its
 * first days back.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { startOfDayTimestamp, todayEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { nowMs, STAMP } from '../../tables/recordIdentity.ts';
import { reopenTimingsBefore } from '../labs/reopenTimings.ts';
import { logDueDosesFrom } from './autoLogDoses.ts';
import { readMemory } from './autoLogMemory.ts';
import {
  DOSE_COLUMNS,
  toDoseEvent,
  UNTOUCHED,
  type AutoLogSlot,
  type DoseEvent,
  type DoseRow,
} from './doseEvent.ts';
import { makeDoseScheduleMethods, readSchedules } from './doseSchedules.ts';
import { forgetLeftOut, leaveOutDoses, readLeftOutSince, RECENT_DAYS } from './leftOutDoses.ts';
import { makeRegimenArea } from './regimen.ts';
import { hasRouteOf } from './regimenEpisode.ts';
import { correctFirstDay } from './regimenWords.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';

/** The longest time from one dose to the next. */
const daysBetween = (recurrence: ScheduleRecurrence) =>
  recurrence.kind === 'everyNDays' ? recurrence.everyNDays : 7;

interface LostDose extends AutoLogSlot {
  /** Of one that has been left out. */
  readonly id?: string;
  readonly drug: string | null;
  readonly route: string;
  /** The person has logged it, maybe some days late. */
  readonly isTaken?: boolean;
}

/**
 * What the schedules of old regimens had logged, or were about to, on days that aren't theirs any more. What
 * the person logged themselves isn't lost, and isn't logged again, but tells that the schedule went on.
 */
const readLostDoses = async (scope: JournalDatabase): Promise<readonly LostDose[]> => {
  const firstDay = todayEpochDay() - RECENT_DAYS;
  const left = await readLeftOutSince(scope, startOfDayTimestamp(firstDay));
  const { settled } = await readMemory(scope);
  const counted = Object.values(settled?.counted ?? {});
  const isTaken = ({ episodeId, epochDay }: AutoLogSlot) =>
    counted.some((one) => one.episodeId === episodeId && one.day === epochDay);
  const onLastDays = await scope.query<LostDose>(
    `SELECT auto_log_episode_uuid AS "episodeId", auto_log_epoch_day AS "epochDay",
       auto_log_index AS "indexInDay", dose_event.drug, dose_event.route
     FROM regimen_episode e JOIN dose_event ON auto_log_episode_uuid = e.uuid
       AND auto_log_epoch_day = end_epoch_day
     WHERE end_epoch_day >= ? AND status = 'taken' AND dose_event.updated_at = timestamp`,
    [firstDay],
  );
  return [
    ...left.map(({ id, autoLogSlot, drug, route }) => ({ id, ...autoLogSlot, drug, route })),
    ...(settled?.owed ?? []).map((dose) => ({ ...dose, isTaken: isTaken(dose) })),
    // A regimen may have ended while its last injection could still come late.
    ...(settled?.covered ?? []).filter(({ epochDay }) => epochDay >= firstDay),
    ...onLastDays,
  ];
};

/** Called when a regimen or its schedule has been changed, with what stood outside the regimens before. */
export const passOnDoses = async (
  scope: JournalDatabase,
  changedId: string,
  outside: readonly DoseEvent[],
) => {
  const lost = await readLostDoses(scope);
  if (lost.length === 0) return;
  const episodes = await makeRegimenArea(scope).getEpisodes();
  const schedules = await readSchedules(scope);
  const pauses = await makeDoseScheduleMethods(scope).getPauses();
  for (const { episodeId, autoLogFromEpochDay: logsFrom, recurrence } of schedules) {
    const own = episodes.find(({ id }) => id === episodeId);
    if (!own || logsFrom === null) continue;
    const findOther = (dose: LostDose) =>
      episodes.find(({ id }) => id === dose.episodeId && id !== episodeId);
    const isOfOwnDay = (dose: LostDose) =>
      sameDrug(dose.drug ?? '', own.drug) &&
      hasRouteOf(own, dose) &&
      rangeContainsDay(own, dose.epochDay);
    /** Once the old regimen had ended. If that is entered only now, both have logged for a while. */
    const isPassedOn = (dose: LostDose) =>
      (findOther(dose)?.endEpochDay ?? Infinity) <= own.startEpochDay &&
      (dose.epochDay < logsFrom || dose.episodeId === changedId);
    /** The dose turned out to have been raised later: those days are the old regimen's after all. */
    const isGivenBack = (dose: LostDose) => {
      // It was the first of the raise: the old regimen would log one more.
      if (dose.isTaken) return false;
      const start = findOther(dose)?.startEpochDay ?? -Infinity;
      // Two that run side by side have their own doses.
      return dose.epochDay < start && (own.endEpochDay ?? Infinity) <= start;
    };
    const isOwn = (dose: LostDose) =>
      [episodeId, dose.episodeId].includes(changedId) &&
      isOfOwnDay(dose) &&
      (isPassedOn(dose) || isGivenBack(dose));

    const taken = lost.filter(isOwn);
    const days = taken.map(({ epochDay }) => epochDay);
    if (taken.length === 0) continue;
    // Doses that the person has changed aren't lost, but tell how long it was on. So do its own: an end
    // that was taken back has made its first day a later one.
    const [{ lastDay }] = await scope.query<{ lastDay: EpochDay | null }>(
      `SELECT max(auto_log_epoch_day) AS "lastDay" FROM dose_event
       WHERE auto_log_epoch_day >= ? AND auto_log_epoch_day < ?
         AND auto_log_episode_uuid IN (SELECT value FROM json_each(?))`,
      [
        todayEpochDay() - RECENT_DAYS,
        logsFrom,
        JSON.stringify([episodeId, ...taken.map((dose) => dose.episodeId)]),
      ],
    );
    // Whoever paused the regimen that they knew of then took nothing.
    const wasPaused = (day: EpochDay) =>
      pauses.some(
        (pause) =>
          taken.some((dose) => dose.episodeId === pause.episodeId) && rangeContainsDay(pause, day),
      );
    // Switched on much later, it was off in between. The next day is still meant as the same.
    const last = Math.max(...days, lastDay ?? 0);
    const since = Array.from({ length: Math.max(0, logsFrom - last) }, (_, index) => last + index);
    const isSoon = since.filter((day) => !wasPaused(day)).length <= daysBetween(recurrence) + 1;
    if (!isSoon) continue;

    const from = Math.min(...days);
    // What the person has made of others stands for this regimen's.
    await scope.run(
      `UPDATE dose_event SET auto_log_episode_uuid = NULL, auto_log_epoch_day = NULL,
         auto_log_index = NULL, ${STAMP}
       WHERE auto_log_epoch_day BETWEEN ? AND ?
         AND auto_log_episode_uuid IN (SELECT value FROM json_each(?)) AND NOT (${UNTOUCHED})`,
      [
        nowMs(),
        from,
        own.endEpochDay ?? Number.MAX_SAFE_INTEGER,
        JSON.stringify(taken.map((dose) => dose.episodeId)),
      ],
    );
    const givenBack = taken.filter(isGivenBack).flatMap(({ id }) => id ?? []);
    await forgetLeftOut(scope, givenBack);
    if (from < logsFrom) await correctFirstDay(scope, episodeId, from);
    // What the person logged while both ran stood for the old one's doses: now it does for these.
    const shared = taken.filter(
      (dose) => !dose.id && isPassedOn(dose) && dose.epochDay >= logsFrom,
    );
    const doubled = await scope.query<{ id: string; day: EpochDay }>(
      `SELECT uuid AS id, auto_log_epoch_day AS day FROM dose_event WHERE ${UNTOUCHED}
         AND auto_log_episode_uuid = ? AND auto_log_epoch_day IN (SELECT value FROM json_each(?))`,
      [episodeId, JSON.stringify(shared.map(({ epochDay }) => epochDay))],
    );
    await removeUnnoticed(
      scope,
      doubled.map(({ id }) => id),
    );
    // What its own schedule has decided since stays, though it may have another rhythm by now.
    const until = taken.some(isGivenBack) ? Infinity : logsFrom;
    const takesOut = (id: string, day: EpochDay) =>
      id === episodeId &&
      (wasPaused(day) || (day >= until && !doubled.some((dose) => dose.day === day)));
    await logDueDosesFrom(scope, { [episodeId]: from }, { takesOut });
    await leaveOutDoses(scope, outside);
    const logged = await scope.query<DoseRow>(
      `SELECT ${DOSE_COLUMNS} FROM dose_event
       WHERE auto_log_episode_uuid = ? AND auto_log_epoch_day >= ?`,
      [episodeId, from],
    );
    await reopenTimingsBefore(scope, logged.map(toDoseEvent));
  }
};
