/**
 * The last dose that was due before a blood draw, as long as the log doesn't tell whether it was
 * taken. Reckoned from the dose before it, a trough would read as a peak, or the other way round.
 */
import { epochDayOfTimestamp, timestampOfDayAndTime, type EpochDay } from '../../rules/epochDay.ts';
import { defaultDoseReminderTimes } from '../../rules/reminderRules.ts';
import { nearestMoment } from '../doses/answerReminder.ts';
import { routeToLog } from '../doses/doseRoutes.ts';
import { scheduleTolerance, type DosePause, type DoseSchedule } from '../doses/doseSchedule.ts';
import { matchDosesToSlots, type SlotRow } from '../doses/doseSlots.ts';
import { resolveDoseEpisode, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import {
  hormoneOfAnalyte,
  hormoneOfDrug,
  labReferenceTimestamp,
  type AnalysedDraw,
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

export interface DoseRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
}

/** More than lies between any two doses: somebody may have stopped logging years ago. */
const MOST_DAYS_BACK = 120;

/**
 * `last` is the latest dose in the log that was taken before the draw; `guessed` are the ids of those that
 * only a schedule has put after the draw.
 */
export const findOpenDose = async (
  doses: DosesArea,
  records: DoseRecords,
  draw: AnalysedDraw,
  last: LastDose | null,
  guessed: ReadonlySet<string>,
): Promise<OpenTiming | null> => {
  const unlogged = last && (await findUnloggedRoute(doses, records, draw, last));
  if (unlogged) return { route: unlogged };
  const { episodes, schedules, pauses } = records;
  const { epochDay: to } = draw;
  for (const schedule of schedules) {
    const episode = episodes.find(({ id }) => id === schedule.episodeId);
    if (!episode || hormoneOfDrug(episode.drug) !== hormoneOfAnalyte(draw.analyte)) continue;
    const { startEpochDay: start, endEpochDay: end } = episode;
    const takenDay = last ? epochDayOfTimestamp(last.timestamp) : start - 1;
    // On a regimen's last day people change to the next one, and won't log the old one's other doses.
    if (start > to || (end !== null && end <= takenDay)) continue;

    const from = Math.max(takenDay - scheduleTolerance(schedule) - 1, start, to - MOST_DAYS_BACK);
    const logged = await doses.getDosesForSlots(from, to);
    const { rows } = matchDosesToSlots(episodes, logged, schedule, pauses, from, to, schedules);
    const due = findDue({ schedule, draw, last, takenDay, guessed }, rows);
    // The log may begin later than the regimen. Then nobody will add all the doses from before.
    if (!last && due.length > 1) continue;

    const route = routeToLog(episode.route);
    const isOpen = ({ slot, dose }: SlotRow) => {
      if (dose) return guessed.has(dose.id);
      if (slot.epochDay >= (schedule.autoLogFromEpochDay ?? Infinity)) return true;
      // Where two regimens of a drug run side by side, only the route tells whose dose a person logs.
      const wanted = { drug: episode.drug, route, timestamp: dueAt(schedule, slot) };
      return resolveDoseEpisode(episodes, wanted).episode === episode;
    };
    if (due.some(isOpen)) return { route };
  }
  return null;
};

const momentsOn = ({ times, dosesPerDay }: DoseSchedule, day: EpochDay) =>
  (times ?? defaultDoseReminderTimes(dosesPerDay)).map((time) => timestampOfDayAndTime(day, time));

const dueAt = (schedule: DoseSchedule, { epochDay, indexInDay }: SlotRow['slot']) =>
  momentsOn(schedule, epochDay)[indexInDay];

interface Question {
  readonly schedule: DoseSchedule;
  readonly draw: AnalysedDraw;
  readonly last: LastDose | null;
  /** The day of the last dose in the log, or the one before the regimen. */
  readonly takenDay: EpochDay;
  readonly guessed: ReadonlySet<string>;
}

/** What was due after the last dose in the log, and may have been taken before the draw. */
const findDue = (
  { schedule, draw, last, takenDay, guessed }: Question,
  rows: readonly SlotRow[],
): readonly SlotRow[] => {
  const covered = rows.find(({ dose }) => last && dose?.id === last.id)?.slot;
  const lastDay = covered?.epochDay ?? takenDay;
  const nearest = last ? nearestMoment(momentsOn(schedule, lastDay), last.timestamp) : -1;
  const lastPlace = covered?.indexInDay ?? nearest;
  const isLater = ({ epochDay, indexInDay }: SlotRow['slot']) =>
    epochDay > lastDay || (epochDay === lastDay && indexInDay > lastPlace);
  /** Without a reminder, nobody knows at what time of its day a dose was taken that the schedule logs. */
  const isAtAnyHour = ({ dose }: SlotRow) =>
    !schedule.times && (dose ? guessed.has(dose.id) : schedule.autoLogFromEpochDay !== null);
  return rows.filter(
    (row) =>
      isLater(row.slot) &&
      (dueAt(schedule, row.slot) <= labReferenceTimestamp(draw) || isAtAnyHour(row)),
  );
};
