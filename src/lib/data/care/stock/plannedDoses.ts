/** How fast the schedules of a drug use it up. */
import { sameDrug } from '../../rules/drugKey.ts';
import { EPOCH_DAY_HORIZON, type EpochDay } from '../../rules/epochDay.ts';
import {
  hasValidRhythm,
  scheduleTolerance,
  type DosePause,
  type DoseSchedule,
} from '../doses/doseSchedule.ts';
import { matchDosesToSlots } from '../doses/doseSlots.ts';
import { episodesOnDay, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import type { DoseEvent } from '../doses/doseEvent.ts';

export interface CareRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
  /** Those that may cover what is due from now on. */
  readonly doses: readonly DoseEvent[];
}

export interface PlannedUse {
  readonly dosesPerDay: number;
  /** The day of the last one of so many doses. */
  lastDayOf(doses: number): EpochDay;
}

/** So far ahead each dose is looked up; beyond, their pace is exact enough. */
const LISTED_DAYS = 366;
const WEEK = 7;

const paceOf = ({ recurrence, dosesPerDay }: DoseSchedule) =>
  recurrence.kind === 'everyNDays'
    ? dosesPerDay / recurrence.everyNDays
    : (dosesPerDay * new Set(recurrence.weekdays).size) / WEEK;

/** Undefined unless all regimens of the drug have a schedule. */
export const plannedUse = (
  drug: string,
  { episodes, schedules, pauses, doses }: CareRecords,
  today: EpochDay,
): PlannedUse | undefined => {
  const running = episodesOnDay(episodes, today).filter((one) => sameDrug(one.drug, drug));
  const own = schedules.filter(
    (schedule) => hasValidRhythm(schedule) && running.some(({ id }) => id === schedule.episodeId),
  );
  if (running.length === 0 || own.length < running.length) return undefined;

  const dosesPerDay = own.reduce((sum, schedule) => sum + paceOf(schedule), 0);
  // Nobody knows when a pause without an end is over.
  const known = pauses.filter(({ endEpochDay }) => endEpochDay !== null);
  const open = own
    .flatMap((schedule) => {
      const from = today - scheduleTolerance(schedule);
      const to = today + LISTED_DAYS;
      return matchDosesToSlots(episodes, doses, schedule, known, from, to, schedules).rows;
    })
    .flatMap(({ slot, dose }) => (dose ? [] : Math.max(slot.epochDay, today)))
    .sort((a, b) => a - b);
  return {
    dosesPerDay,
    lastDayOf(count) {
      if (count <= open.length) return open[count - 1];
      const days = Math.ceil((count - open.length) / dosesPerDay);
      return Math.min((open.at(-1) ?? today) + days, today + EPOCH_DAY_HORIZON);
    },
  };
};
