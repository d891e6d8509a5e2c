/**
 * Doses that schedules will log by themselves, but not before they can't come late any more. For an
 * injection that takes days or weeks, and until then the last one in the log is the one before it.
 */
import { currentTimeZone, type EpochDay } from '../../rules/epochDay.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { autoLogTimestamp } from '../doses/doseAutoLog.ts';
import { matchRoute, ROUTE_OPTIONS } from '../doses/doseRoutes.ts';
import { largestSlotTolerance, scheduleTolerance } from '../doses/doseSchedule.ts';
import { matchDosesToSlots } from '../doses/doseSlots.ts';
import { doseClock } from '../doses/settleDoses.ts';
import type { DosesArea } from '../doses/doses.ts';
import type { RegimenEpisode } from '../doses/regimenEpisode.ts';

export type DoseReader = Pick<DosesArea, 'getSchedules' | 'getPauses' | 'getDosesForSlots'>;

/** Those of days that have ended, up to the given one. */
export const readAwaitedDoses = async (
  doses: DoseReader,
  episodes: readonly RegimenEpisode[],
  until: EpochDay,
) => {
  const { openDay } = doseClock(nowMs(), currentTimeZone());
  const schedules = (await doses.getSchedules()).filter(
    ({ autoLogFromEpochDay }) => autoLogFromEpochDay !== null,
  );
  const first = openDay - largestSlotTolerance(schedules);
  const last = Math.min(until, openDay - 1);
  if (last < first) return [];

  const [pauses, logged] = await Promise.all([
    doses.getPauses(),
    doses.getDosesForSlots(first, last),
  ]);
  return schedules.flatMap((schedule) => {
    const episode = episodes.find(({ id }) => id === schedule.episodeId);
    const route = episode && matchRoute(episode.route, ROUTE_OPTIONS);
    if (!route) return [];
    const from = Math.max(schedule.autoLogFromEpochDay!, openDay - scheduleTolerance(schedule));
    const { rows } = matchDosesToSlots(episodes, logged, schedule, pauses, from, last);
    return rows
      .filter(({ dose }) => dose === null)
      .map(({ slot }) => ({
        timestamp: autoLogTimestamp(slot, schedule.dosesPerDay),
        route,
        drug: episode.drug,
      }));
  });
};
