/**
 * A raised dose is often entered some days late. Its old regimen then ends in the past, and what was logged
 * of it since goes. But those doses were taken, as the new regimen says: its schedule logs them, from the day
 * on which the old one left off.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { nowMs, STAMP } from '../../tables/recordIdentity.ts';
import { logDueDosesFrom } from './autoLogDoses.ts';
import { matchRoute, ROUTE_OPTIONS } from './doseRoutes.ts';
import { readSchedules } from './doseSchedules.ts';
import { readLeftOutDoses } from './leftOutDoses.ts';
import { makeRegimenArea } from './regimen.ts';
import { correctFirstDay } from './regimenWords.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

/** The longest time from one dose to the next. */
const daysBetween = (recurrence: ScheduleRecurrence) =>
  recurrence.kind === 'everyNDays' ? recurrence.everyNDays : 7;

export const passOnDoses = async (scope: JournalDatabase) => {
  const left = await readLeftOutDoses(scope);
  if (left.length === 0) return;
  const episodes = await makeRegimenArea(scope).getEpisodes();
  const schedules = await readSchedules(scope);
  /** Once the old regimen had ended. */
  const isFollowedBy = (id: string, next: RegimenEpisode) => {
    const end = episodes.find((one) => one.id === id)?.endEpochDay ?? null;
    return end !== null && end <= next.startEpochDay && id !== next.id;
  };
  for (const { episodeId, autoLogFromEpochDay: logsFrom, recurrence } of schedules) {
    const next = episodes.find(({ id }) => id === episodeId);
    if (!next || logsFrom === null) continue;
    const passedOn = left.filter(
      ({ drug, route, autoLogSlot: slot }) =>
        isFollowedBy(slot.episodeId, next) &&
        sameDrug(drug ?? '', next.drug) &&
        route === matchRoute(next.route, ROUTE_OPTIONS) &&
        slot.epochDay < logsFrom &&
        rangeContainsDay(next, slot.epochDay),
    );
    const days = passedOn.map(({ autoLogSlot }) => autoLogSlot.epochDay);
    // Switched on much later, it was off in between. The next day is still meant as the same.
    const isSoon = logsFrom - Math.max(...days) <= daysBetween(recurrence) + 1;
    if (days.length === 0 || !isSoon) continue;

    const from = Math.min(...days);
    // What the person has made of others stands for the new regimen's.
    await scope.run(
      `UPDATE dose_event SET auto_log_episode_uuid = NULL, auto_log_epoch_day = NULL,
         auto_log_index = NULL, ${STAMP}
       WHERE auto_log_epoch_day >= ? AND auto_log_episode_uuid IN (SELECT value FROM json_each(?))`,
      [nowMs(), from, JSON.stringify(passedOn.map(({ autoLogSlot }) => autoLogSlot.episodeId))],
    );
    await correctFirstDay(scope, episodeId, from);
    await logDueDosesFrom(scope, { [episodeId]: from });
  }
};
