/** How fast the schedules of a drug use it up. */
import { sameDrug } from '../../rules/drugKey.ts';
import { EPOCH_DAY_HORIZON, type EpochDay } from '../../rules/epochDay.ts';
import { autoLogTimestamp } from '../doses/doseAutoLog.ts';
import {
  hasValidRhythm,
  scheduleTolerance,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from '../doses/doseSchedule.ts';
import { remindedMoment } from '../doses/doseTimes.ts';
import { isPaused, matchDosesToSlots } from '../doses/doseSlots.ts';
import { episodesOnDay, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import type { DoseEvent } from '../doses/doseEvent.ts';

interface CareRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
  /** Those that may cover what is due from now on. */
  readonly doses: readonly DoseEvent[];
}

export interface PlannedUse {
  readonly dosesPerDay: number;
  /** On which day the last of so many doses is taken; null when that day is long over. */
  lastDayOf(doses: number): EpochDay | null;
}

/** So far ahead each dose is looked up; beyond, their pace is exact enough. */
const LISTED_DAYS = 366;
const WEEK = 7;

const paceOf = (schedule: DoseSchedule | undefined) => {
  if (!schedule) return 0;
  const { recurrence, dosesPerDay } = schedule;
  return recurrence.kind === 'everyNDays'
    ? dosesPerDay / recurrence.everyNDays
    : (dosesPerDay * new Set(recurrence.weekdays).size) / WEEK;
};

/** Undefined unless all regimens of the drug have a schedule. */
export const plannedUse = (
  drug: string,
  { episodes, schedules, pauses, doses }: CareRecords,
  today: EpochDay,
  countedAt: number,
  /** The day of the drug's last dose in the log, or of the count. */
  loggedUntil: EpochDay,
): PlannedUse | undefined => {
  const scheduleOf = ({ id }: RegimenEpisode) =>
    schedules.find((one) => one.episodeId === id && hasValidRhythm(one));
  const runningOn = (day: EpochDay) =>
    episodesOnDay(episodes, day).filter((one) => sameDrug(one.drug, drug));
  const paceOn = (day: EpochDay) =>
    runningOn(day).reduce((sum, one) => sum + paceOf(scheduleOf(one)), 0);
  const running = runningOn(today);
  if (running.length === 0 || !running.every(scheduleOf)) return undefined;

  const dosesPerDay = paceOn(today);
  // A change that is planned already may use it up sooner, or later.
  const planned = episodes.filter(
    (one) => sameDrug(one.drug, drug) && one.startEpochDay > today && scheduleOf(one),
  );
  // Nobody knows when a pause without an end is over.
  const known = pauses.filter(({ endEpochDay }) => endEpochDay !== null);
  const open = [...running, ...planned]
    .flatMap((episode) => {
      const schedule = scheduleOf(episode)!;
      const tolerance = scheduleTolerance(schedule);
      const late = today - tolerance;
      // Whoever has stopped logging probably still takes the drug. If those doses didn't count, the stock would
      // seem to last one day longer each day.
      const unlogged = Math.max(loggedUntil + tolerance + 1, today - LISTED_DAYS);
      const from = Math.min(late, unlogged);
      const to = today + LISTED_DAYS;
      const { rows } = matchDosesToSlots(episodes, doses, schedule, known, from, to, schedules);
      const logFrom = schedule.autoLogFromEpochDay ?? Infinity;
      // A schedule logs some doses only days later. Those that were taken before the count are in it already.
      const isInCount = (slot: DoseSlot) =>
        slot.epochDay >= logFrom &&
        (remindedMoment({ ...slot, episodeId: episode.id }, schedules) ??
          autoLogTimestamp(slot, schedule.dosesPerDay)) < countedAt;
      const own = pauses.filter(({ episodeId }) => episodeId === episode.id);
      return rows
        .filter(
          ({ slot, dose }) =>
            !dose && !isInCount(slot) && (slot.epochDay >= late || !isPaused(own, slot.epochDay)),
        )
        .map(({ slot: { epochDay: day } }) =>
          // A dose that may still come late is still in stock.
          day >= late ? Math.max(day, today) : day,
        );
    })
    .sort((a, b) => a - b);
  return {
    dosesPerDay,
    lastDayOf(count) {
      if (count <= open.length) {
        const day = open[count - 1];
        // If one injection was forgotten, the others are still taken.
        return day < today - Math.max(WEEK, 2 / dosesPerDay) ? null : day;
      }
      const last = Math.max(open.at(-1) ?? today, today);
      const days = Math.ceil((count - open.length) / (paceOn(last) || dosesPerDay));
      return Math.min(last + days, today + EPOCH_DAY_HORIZON);
    },
  };
};
