/**
 * The last dose that was due before a blood draw, as long as the log doesn't tell whether it was
 * taken. Reckoned from the dose before it, a trough would read as a peak, or the other way round.
 */
import { sameDrug } from '../../rules/drugKey.ts';
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { defaultDoseReminderTimes } from '../../rules/reminderRules.ts';
import { nearestMoment } from '../doses/answerReminder.ts';
import { wallTimeOf, type DoseEvent } from '../doses/doseEvent.ts';
import { routeToLog } from '../doses/doseRoutes.ts';
import {
  DAY_ENDS_AT_HOUR,
  scheduleTolerance,
  type DosePause,
  type DoseSlot,
} from '../doses/doseSchedule.ts';
import { matchDosesToSlots, type SlotRow } from '../doses/doseSlots.ts';
import { dueTimesOn, type RemindedSchedule } from '../doses/doseTimes.ts';
import { resolveDoseEpisode, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import {
  hormoneOfAnalyte,
  hormoneOfDrug,
  labReferenceTimestamp,
  type Draw,
  type OpenTiming,
  type TimedDose,
} from './labTiming.ts';
import { findUnloggedRoute } from './unloggedRoute.ts';
import type { DosesArea } from '../doses/doses.ts';

/** With the moment at which it was taken. */
export interface LastDose extends TimedDose {
  readonly id: string;
  /** Only its day is known. */
  readonly lacksTime?: boolean;
}

const FIRST_WEEKS = 2;
const HOUR_MS = 3_600_000;
/** By how much somebody may take a dose earlier than the last one. */
const EARLIEST_MS = 6 * HOUR_MS;

export interface DoseRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly RemindedSchedule[];
  readonly pauses: readonly DosePause[];
}

/**
 * `last` is the latest dose in the log that was taken before the draw; `guessed` are the ids of those that
 * only a schedule has put after it.
 */
export const findOpenDose = async (
  doses: DosesArea,
  records: DoseRecords,
  draw: Draw & { readonly analyte: string },
  last: LastDose | null,
  guessed: ReadonlySet<string>,
): Promise<OpenTiming | null> => {
  const { episodes, schedules, pauses } = records;
  const until = labReferenceTimestamp(draw);
  const hormone = hormoneOfAnalyte(draw.analyte);

  const unlogged = last && (await findUnloggedRoute(doses, records, draw, last));
  if (unlogged) return { route: unlogged };

  for (const schedule of schedules) {
    const episode = episodes.find(({ id }) => id === schedule.episodeId);
    if (!episode || hormoneOfDrug(episode.drug) !== hormone) continue;
    const takenDay = last ? epochDayOfTimestamp(last.timestamp) : episode.startEpochDay - 1;
    const first = Math.max(takenDay - scheduleTolerance(schedule) - 1, episode.startEpochDay);
    if (Math.max(takenDay, first) > draw.epochDay) continue;
    // On its last day people change over: nobody will log what else was due then.
    if (episode.endEpochDay !== null && episode.endEpochDay <= takenDay) continue;

    const route = routeToLog(episode.route);
    // Whoever logs only injections since they began has left the gel, though nobody has ended it.
    const changedOver = Math.min(
      ...episodes
        .filter((one) => last && last.route !== route && last.route === routeToLog(one.route))
        .filter(({ drug }) => hormoneOfDrug(drug) === hormone)
        .map(({ startEpochDay }) => startEpochDay)
        .filter((day) => day > episode.startEpochDay),
    );
    const times = schedule.times ?? defaultDoseReminderTimes(schedule.dosesPerDay);
    const momentsOn = (day: number) => times.map((time) => timestampOfDayAndTime(day, time));
    const dueAt = ({ epochDay, indexInDay }: DoseSlot) => momentsOn(epochDay)[indexInDay];
    /**
     * Without a reminder, the first of a day may be taken at any hour. But who takes their only one in the
     * evening hasn't taken it before a draw in the morning.
     */
    const isAtAnyHour = ({ epochDay, indexInDay }: DoseSlot) => {
      if (schedule.times || indexInDay > 0 || !last) return false;
      const evening = epochDayOfTimestamp(last.timestamp - DAY_ENDS_AT_HOUR * HOUR_MS);
      const usual = startOfDayTimestamp(epochDay) + last.timestamp - startOfDayTimestamp(evening);
      return schedule.dosesPerDay > 1 || usual - EARLIEST_MS <= until;
    };
    /** At most the schedule tells of it, or will, and not at what time of its day it was taken. */
    const mayBeDue = ({ slot, dose }: SlotRow) =>
      (dose ? guessed.has(dose.id) : schedule.autoLogFromEpochDay !== null || isAtAnyHour(slot)) &&
      !dueTimesOn(schedule, slot.epochDay);
    const findDue = async (from: EpochDay) => {
      const logged = await doses.getDosesForSlots(from, draw.epochDay);
      const { epochDay: to } = draw;
      const { rows } = matchDosesToSlots(episodes, logged, schedule, pauses, from, to, schedules);
      const isLeft = rows.every(({ slot, dose }) => !dose || slot.epochDay < changedOver);
      if (isLeft && changedOver <= takenDay) return { due: [], logged };
      const covered = rows.find(({ dose }) => last && dose?.id === last.id)?.slot;
      const lastDay = covered?.epochDay ?? takenDay;
      const nearest = last ? nearestMoment(momentsOn(lastDay), last.timestamp) : -1;
      const lastPlace = covered?.indexInDay ?? nearest;
      const due = rows.filter(
        (row) =>
          (row.slot.epochDay > lastDay ||
            (row.slot.epochDay === lastDay && row.slot.indexInDay > lastPlace)) &&
          (dueAt(row.slot) <= until || mayBeDue(row)),
      );
      return { due, logged };
    };
    const logsFrom = schedule.autoLogFromEpochDay ?? Infinity;
    const isOpen = ({ slot, dose }: SlotRow, logged: readonly DoseEvent[]) => {
      if (dose) return guessed.has(dose.id);
      if (slot.epochDay >= logsFrom) return true;
      // Where two regimens of a drug run side by side, only the route tells whose dose a person logs.
      const wanted = { drug: episode.drug, route, timestamp: dueAt(slot) };
      const { episode: meant, ambiguous } = resolveDoseEpisode(episodes, wanted);
      if (!ambiguous) return meant === episode;
      // Maybe nobody has ended the old one after a raise: then people log one dose for both.
      return !logged.some(
        (one) =>
          sameDrug(one.drug ?? episode.drug, episode.drug) &&
          Math.abs(wallTimeOf(one).day - slot.epochDay) <= scheduleTolerance(schedule),
      );
    };

    // Who stopped logging years ago has an open dose in the last weeks.
    for (let weeks = FIRST_WEEKS; ; weeks *= 4) {
      const from = Math.max(first, draw.epochDay - 7 * weeks);
      const { due, logged } = await findDue(from);
      // The log may begin later than the regimen: then nobody will add all that was taken before.
      if (!last && due.length > 1) break;
      const hasOpen = due.some((row) => isOpen(row, logged));
      if (hasOpen && (last || from === first)) return { route };
      if (from === first) break;
    }
  }
  return null;
};
