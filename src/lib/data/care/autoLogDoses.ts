/** Finds the past doses that schedules may log by themselves, and that no logged dose covers. */
import { rangeContainsDay, splitDaySpan } from '../rules/dayRanges.ts';
import { startOfDayTimestamp, type EpochDay } from '../rules/epochDay.ts';
import { isPositiveAmount } from '../tables/validation.ts';
import { dueAutoLogSlots } from './doseAutoLog.ts';
import { DOSE_COLUMNS, toDoseEvent, type DoseRow } from './doseEvent.ts';
import { matchRoute, type RouteOption } from './doseRoutes.ts';
import {
  expectedSlots,
  scheduleTolerance,
  type DosePause,
  type DoseSchedule,
} from './doseSchedule.ts';
import { episodeBoundaries, resolveDoseEpisode, type RegimenEpisode } from './regimenEpisode.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { DoseUpsert } from './doses.ts';
import type { RegimenArea } from './regimen.ts';

/** The most days that one query looks at. */
const AUTO_LOG_BATCH_SIZE = 1024;

interface ScheduleReads {
  getSchedules(): Promise<DoseSchedule[]>;
  getPauses(): Promise<DosePause[]>;
}

/**
 * The end is exclusive: a dose at exactly that moment lies outside.
 */
interface DayWindow {
  readonly day: EpochDay;
  readonly from: number;
  readonly to: number;
}

/**
 * 2500 items give batches of 1024, 1024 and 452; an empty list gives no batches, so no query runs.
 */
const inBatches = <Item>(items: readonly Item[]): Item[][] =>
  Array.from({ length: Math.ceil(items.length / AUTO_LOG_BATCH_SIZE) }, (_, index) =>
    items.slice(index * AUTO_LOG_BATCH_SIZE, (index + 1) * AUTO_LOG_BATCH_SIZE),
  );

/**
 * With a tolerance of 1, day 100 reaches from the start of day 99 to the start of day 102, which
 * takes in days 99 to 101.
 */
const windowsOf = (days: readonly EpochDay[], tolerance: number): DayWindow[] =>
  days.map((day) => ({
    day,
    from: startOfDayTimestamp(day - tolerance),
    to: startOfDayTimestamp(day + tolerance + 1),
  }));

/**
 * Writes nothing itself: the caller gets the doses and has to store them. Schedules without a
 * first auto-log day are dropped here, and dosesOfSchedule relies on that.
 */
export const collectDueAutoLogDoses = async (
  db: JournalDatabase,
  regimen: Pick<RegimenArea, 'getEpisodes'>,
  reads: ScheduleReads,
  today: EpochDay,
  options: readonly RouteOption[],
): Promise<DoseUpsert[]> => {
  const schedules = (await reads.getSchedules()).filter(
    ({ autoLogFromEpochDay }) => autoLogFromEpochDay !== null,
  );
  if (schedules.length === 0) return [];
  const [episodes, allPauses] = await Promise.all([regimen.getEpisodes(), reads.getPauses()]);

  const due: DoseUpsert[] = [];
  for (const schedule of schedules) {
    const episode = episodes.find(({ id }) => id === schedule.episodeId);
    // Drug, route and start day come from the episode, so a schedule without one can't produce a
    // dose.
    if (!episode) continue;
    const pauses = allPauses.filter(({ episodeId }) => episodeId === episode.id);
    due.push(
      ...(await dosesOfSchedule(db, { schedule, episode, episodes, pauses }, today, options)),
    );
  }
  return due;
};

/**
 * All episodes travel along, since deciding where a dose belongs means weighing them against each
 * other. The episode must be the very object from that list, because it is compared by identity.
 */
interface ScheduleContext {
  readonly schedule: DoseSchedule;
  readonly episode: RegimenEpisode;
  readonly episodes: readonly RegimenEpisode[];
  readonly pauses: readonly DosePause[];
}

const dosesOfSchedule = async (
  db: JournalDatabase,
  context: ScheduleContext,
  today: EpochDay,
  options: readonly RouteOption[],
): Promise<DoseUpsert[]> => {
  const { schedule, episode, episodes, pauses } = context;
  // The later of the two days counts: auto-logging from day 100 in an episode that starts on day
  // 105 begins at 105.
  const from = Math.max(schedule.autoLogFromEpochDay!, episode.startEpochDay);
  // Today isn't over: the person may still log it.
  const to = Math.min(today - 1, episode.endEpochDay ?? today - 1);
  const route = matchRoute(episode.route, options);
  if (from > to || !route) return [];

  const days = await findAutoLogCandidateDays(db, context, from, to);
  const due: DoseUpsert[] = [];
  for (const batch of inBatches(days)) {
    const doses = await readNearbyDoses(db, episode, windowsOf(batch, scheduleTolerance(schedule)));
    for (const day of batch) {
      // A dose that carries a slot belongs by its episode id, whatever its time or drug. Doses
      // without one are assigned by resolveDoseEpisode.
      const belonging = (doses.get(day) ?? []).filter((dose) =>
        dose.autoLogSlot
          ? dose.autoLogSlot.episodeId === episode.id
          : resolveDoseEpisode(episodes, dose).episode === episode,
      );
      // The schedule is made to begin on this day and the last argument is the day after, which
      // narrows the call to the one day whose doses were loaded.
      const ofDay = { ...schedule, autoLogFromEpochDay: day };
      const slots = dueAutoLogSlots(ofDay, episode.startEpochDay, belonging, pauses, day + 1);
      for (const { slot, timestamp } of slots) {
        // Amount and unit are taken together from the same source, so a slot's own number is never
        // paired with the episode's unit.
        const { dose, doseUnit } = slot.amount ?? episode;
        if (!isPositiveAmount(dose)) continue;
        // The slot is stored with the dose so that a later run recognises it by episode, day and
        // index, even if its timestamp has been changed.
        due.push({
          timestamp,
          route,
          dose,
          doseUnit,
          drug: episode.drug,
          source: 'schedule',
          autoLogSlot: {
            episodeId: episode.id,
            epochDay: slot.epochDay,
            indexInDay: slot.indexInDay,
          },
        });
      }
    }
  }
  return due;
};

/** The doses that could cover each day's slots. */
const readNearbyDoses = async (
  db: JournalDatabase,
  { id }: RegimenEpisode,
  windows: readonly DayWindow[],
) => {
  // The first branch finds doses by their slot, the second those without a slot by time. No dose
  // fits both, so UNION ALL can't list one twice for the same day. Windows overlap, though: with a
  // tolerance of 1, an unslotted dose on day 100 is listed under days 99, 100 and 101.
  const rows = await db.query<DoseRow & { day: number }>(
    `WITH day_window AS (
       SELECT value ->> 'day' AS day, value ->> 'from' AS first, value ->> 'to' AS last
       FROM json_each(?)
     )
     SELECT day, ${DOSE_COLUMNS} FROM (
       SELECT w.day, d.* FROM day_window w JOIN dose_event d
         ON d.auto_log_episode_uuid = ? AND d.auto_log_epoch_day = w.day
       UNION ALL
       SELECT w.day, d.* FROM day_window w JOIN dose_event d
         ON d.timestamp >= w.first AND d.timestamp < w.last
       WHERE d.auto_log_episode_uuid IS NULL
     ) ORDER BY timestamp, id`,
    [JSON.stringify(windows), id],
  );
  // Grouping keeps the order by timestamp. Days without doses have no entry, so the caller falls
  // back to an empty list.
  const groups = Map.groupBy(rows, ({ day }) => day);
  return new Map([...groups].map(([day, list]) => [day, list.map(toDoseEvent)]));
};

/** A cheap first pass: leaves out the days whose slots are all plainly covered. */
const findAutoLogCandidateDays = async (
  db: JournalDatabase,
  { schedule, episode, episodes, pauses }: ScheduleContext,
  from: EpochDay,
  to: EpochDay,
): Promise<EpochDay[]> => {
  const slots = expectedSlots(schedule, episode.startEpochDay, from, to);
  const days = [...new Set(slots.map(({ epochDay }) => epochDay))].filter(
    (day) => !pauses.some((pause) => rangeContainsDay(pause, day)),
  );
  // The lines below read the first and last window, which an empty list doesn't have.
  if (days.length === 0) return [];
  const tolerance = scheduleTolerance(schedule);
  const windows = windowsOf(days, tolerance);

  // Fetches the distinct drugs over the whole span, so that episodes are resolved once per drug
  // and stretch of days instead of once per dose. Taking the first and last window relies on the
  // days being in ascending order.
  const drugs = await db.query<{ drug: string | null }>(
    'SELECT DISTINCT drug FROM dose_event WHERE timestamp >= ? AND timestamp < ?',
    [windows[0].from, windows.at(-1)!.to],
  );
  // The span is cut at the episode boundaries, so the first moment of a stretch can stand for the
  // rest of it. What remains are the drugs and times that belong to this episode.
  const eligible = splitDaySpan(
    episodeBoundaries(episodes),
    days[0] - tolerance,
    days.at(-1)! + tolerance,
  ).flatMap(({ fromEpochDay, toEpochDay }) => {
    const first = startOfDayTimestamp(fromEpochDay);
    return drugs
      .filter(
        ({ drug }) => resolveDoseEpisode(episodes, { drug, timestamp: first }).episode === episode,
      )
      .map(({ drug }) => ({ drug, from: first, to: startOfDayTimestamp(toEpochDay + 1) }));
  });

  const covered = new Set<EpochDay>();
  for (const batch of inBatches(windows)) {
    // A day is covered once dosesPerDay doses are found, and the inner LIMIT stops counting there.
    // With two a day, one slotted and one matching unslotted dose suffice; one alone leaves the
    // day in. Slots with an index of 2 or more wouldn't count then. The drug is compared with IS,
    // because = would never match a null drug.
    const rows = await db.query<{ day: number }>(
      `SELECT w.value ->> 'day' AS day FROM json_each(?1) w WHERE (
         SELECT count(*) FROM (
           SELECT 1 FROM dose_event d WHERE d.auto_log_episode_uuid = ?2
             AND d.auto_log_epoch_day = w.value ->> 'day' AND d.auto_log_index < ?3
           UNION ALL
           SELECT 1 FROM dose_event d WHERE d.auto_log_episode_uuid IS NULL
             AND d.timestamp >= w.value ->> 'from' AND d.timestamp < w.value ->> 'to'
             AND EXISTS (
               SELECT 1 FROM json_each(?4) i WHERE d.timestamp >= i.value ->> 'from'
                 AND d.timestamp < i.value ->> 'to' AND d.drug IS i.value ->> 'drug'
             )
           LIMIT ?3
         )
       ) >= ?3`,
      [JSON.stringify(batch), episode.id, schedule.dosesPerDay, JSON.stringify(eligible)],
    );
    rows.forEach(({ day }) => covered.add(day));
  }
  // The days left over, still in order, get the exact check slot by slot in dosesOfSchedule.
  return days.filter((day) => !covered.has(day));
};
