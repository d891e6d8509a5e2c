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
  const unlogged = last && (await findUnloggedRoute(doses, records, draw, last));
  if (unlogged) return { route: unlogged };
  for (const schedule of records.schedules) {
    const asked = mayHaveAsked(schedule, records, draw, last);
    if (asked && (await hasOpenDose(doses, { ...asked, records, draw, last, guessed }))) {
      return { route: asked.route };
    }
  }
  return null;
};

interface Asked {
  readonly schedule: RemindedSchedule;
  readonly episode: RegimenEpisode;
  readonly route: string;
  /** The day of the last dose in the log, or the one before the regimen. */
  readonly takenDay: EpochDay;
  /** The first day whose doses may be open. */
  readonly first: EpochDay;
  /** From when on another regimen of the hormone is the one that the person logs. */
  readonly changedOver: EpochDay;
}

interface Question extends Asked {
  readonly records: DoseRecords;
  readonly draw: Draw;
  readonly last: LastDose | null;
  readonly guessed: ReadonlySet<string>;
}

/** Whether a schedule is of the draw's hormone, and ran between the last dose and the draw. */
const mayHaveAsked = (
  schedule: RemindedSchedule,
  { episodes }: DoseRecords,
  draw: Draw & { readonly analyte: string },
  last: LastDose | null,
): Asked | undefined => {
  const hormone = hormoneOfAnalyte(draw.analyte);
  const episode = episodes.find(({ id }) => id === schedule.episodeId);
  if (!episode || hormoneOfDrug(episode.drug) !== hormone) return undefined;
  const takenDay = last ? epochDayOfTimestamp(last.timestamp) : episode.startEpochDay - 1;
  const first = Math.max(takenDay - scheduleTolerance(schedule) - 1, episode.startEpochDay);
  if (Math.max(takenDay, first) > draw.epochDay) return undefined;
  // On its last day people change over: nobody will log what else was due then.
  if (episode.endEpochDay !== null && episode.endEpochDay <= takenDay) return undefined;

  const route = routeToLog(episode.route);
  // Whoever logs only injections since they began has left the gel, though nobody has ended it.
  const changedOver = episodes
    .filter((one) => last && last.route !== route && last.route === routeToLog(one.route))
    .filter(({ drug }) => hormoneOfDrug(drug) === hormone)
    .map(({ startEpochDay }) => startEpochDay)
    .filter((day) => day > episode.startEpochDay)
    .reduce((least, day) => Math.min(least, day), Infinity);
  return { schedule, episode, route, takenDay, first, changedOver };
};

/** Looks back further and further: who stopped logging years ago has an open dose in the last weeks. */
const hasOpenDose = async (doses: DosesArea, question: Question): Promise<boolean> => {
  const { records, schedule, draw, last, first } = question;
  const { episodes, schedules, pauses } = records;
  for (let weeks = FIRST_WEEKS; ; weeks *= 4) {
    const from = Math.max(first, draw.epochDay - 7 * weeks);
    const { epochDay: to } = draw;
    const logged = await doses.getDosesForSlots(from, to);
    const { rows } = matchDosesToSlots(episodes, logged, schedule, pauses, from, to, schedules);
    const due = findDue(question, rows);
    // The log may begin later than the regimen: then nobody will add all that was taken before.
    if (!last && due.length > 1) return false;
    const hasOpen = due.some((row) => isOpen(question, row, logged));
    if (hasOpen && (last || from === first)) return true;
    if (from === first) return false;
  }
};

const momentsOn = ({ times, dosesPerDay }: RemindedSchedule, day: EpochDay) =>
  (times ?? defaultDoseReminderTimes(dosesPerDay)).map((time) => timestampOfDayAndTime(day, time));

const dueAt = (schedule: RemindedSchedule, { epochDay, indexInDay }: DoseSlot) =>
  momentsOn(schedule, epochDay)[indexInDay];

/** What was due after the last dose in the log, and may have been taken before the draw. */
const findDue = (question: Question, rows: readonly SlotRow[]): readonly SlotRow[] => {
  const { schedule, draw, last, takenDay, changedOver } = question;
  const isLeft = rows.every(({ slot, dose }) => !dose || slot.epochDay < changedOver);
  if (isLeft && changedOver <= takenDay) return [];
  const covered = rows.find(({ dose }) => last && dose?.id === last.id)?.slot;
  const lastDay = covered?.epochDay ?? takenDay;
  const nearest = last ? nearestMoment(momentsOn(schedule, lastDay), last.timestamp) : -1;
  const lastPlace = covered?.indexInDay ?? nearest;
  return rows.filter(
    (row) =>
      (row.slot.epochDay > lastDay ||
        (row.slot.epochDay === lastDay && row.slot.indexInDay > lastPlace)) &&
      (dueAt(schedule, row.slot) <= labReferenceTimestamp(draw) || mayBeEarlier(question, row)),
  );
};

/** At most the schedule tells of it, or will, and not at what time of its day it was taken. */
const mayBeEarlier = (question: Question, { slot, dose }: SlotRow) => {
  const { schedule, guessed } = question;
  if (dueTimesOn(schedule, slot.epochDay)) return false;
  if (dose) return guessed.has(dose.id);
  return schedule.autoLogFromEpochDay !== null || isAtAnyHour(question, slot);
};

/**
 * Without a reminder, the first of a day may be taken at any hour. But who takes their only one in the evening
 * hasn't taken it before a draw in the morning.
 */
const isAtAnyHour = (
  { schedule, draw, last }: Question,
  { epochDay, indexInDay }: DoseSlot,
): boolean => {
  if (schedule.times || indexInDay > 0 || !last) return false;
  const evening = epochDayOfTimestamp(last.timestamp - DAY_ENDS_AT_HOUR * HOUR_MS);
  const usual = startOfDayTimestamp(epochDay) + last.timestamp - startOfDayTimestamp(evening);
  return schedule.dosesPerDay > 1 || usual - EARLIEST_MS <= labReferenceTimestamp(draw);
};

/** Whether the log doesn't tell yet if it was taken. */
const isOpen = (
  { schedule, episode, route, records, guessed }: Question,
  { slot, dose }: SlotRow,
  logged: readonly DoseEvent[],
): boolean => {
  if (dose) return guessed.has(dose.id);
  if (slot.epochDay >= (schedule.autoLogFromEpochDay ?? Infinity)) return true;
  // Where two regimens of a drug run side by side, only the route tells whose dose a person logs.
  const wanted = { drug: episode.drug, route, timestamp: dueAt(schedule, slot) };
  const { episode: meant, ambiguous } = resolveDoseEpisode(records.episodes, wanted);
  if (!ambiguous) return meant === episode;
  // Maybe nobody has ended the old one after a raise: then people log one dose for both.
  return !logged.some(
    (one) =>
      sameDrug(one.drug ?? episode.drug, episode.drug) &&
      Math.abs(wallTimeOf(one).day - slot.epochDay) <= scheduleTolerance(schedule),
  );
};
