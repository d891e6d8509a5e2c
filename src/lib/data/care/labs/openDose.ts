/**
 * The last dose that was due before a blood draw, as long as the log doesn't tell whether it was
 * taken. Reckoned from the dose before it, a trough would read as a peak, or the other way round.
 */
import { epochDayOfTimestamp, timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { makeRemindersArea } from '../reminders.ts';
import { doseTimes } from '../doses/answerReminder.ts';
import { nearestMoment } from '../doses/dosePlaces.ts';
import { routeToLog } from '../doses/doseRoutes.ts';
import { DAY_ENDS_AT_HOUR, scheduleTolerance } from '../doses/doseSchedule.ts';
import { matchDosesToSlots } from '../doses/doseSlots.ts';
import { resolveDoseEpisode, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import {
  hormoneOfAnalyte,
  hormoneOfDrug,
  labReferenceTimestamp,
  type Draw,
  type OpenTiming,
  type TimedDose,
} from './labTiming.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { DosesArea } from '../doses/doses.ts';
import type { DoseSlot } from '../doses/doseSchedule.ts';

/** `last` is the latest dose in the log that was taken before the draw. */
export const findOpenDose = async (
  db: JournalDatabase,
  doses: DosesArea,
  episodes: readonly RegimenEpisode[],
  draw: Draw & { readonly analyte: string },
  last: TimedDose | null,
): Promise<OpenTiming | null> => {
  const until = labReferenceTimestamp(draw);
  const hormone = hormoneOfAnalyte(draw.analyte);
  const [schedules, pauses, reminders] = await Promise.all([
    doses.getSchedules(),
    doses.getPauses(),
    makeRemindersArea(db).getReminders(),
  ]);

  for (const schedule of schedules) {
    const episode = episodes.find(({ id }) => id === schedule.episodeId);
    if (!episode || hormoneOfDrug(episode.drug) !== hormone) continue;
    const takenDay = last ? epochDayOfTimestamp(last.timestamp) : episode.startEpochDay - 1;
    if (Math.max(takenDay, episode.startEpochDay) > draw.epochDay) continue;

    const from = Math.max(takenDay - scheduleTolerance(schedule) - 1, episode.startEpochDay);
    const logged = await doses.getDosesForSlots(from, draw.epochDay);
    const { rows } = matchDosesToSlots(
      episodes,
      logged,
      schedule,
      pauses,
      from,
      draw.epochDay,
      schedules,
    );
    const covered = rows.find(({ dose }) => last && dose?.timestamp === last.timestamp)?.slot;
    // An evening's dose after midnight isn't the next morning's.
    const isOfNight = last !== null && new Date(last.timestamp).getHours() < DAY_ENDS_AT_HOUR;
    const lastDay = Math.min(takenDay, covered?.epochDay ?? (isOfNight ? takenDay - 1 : takenDay));
    const times = doseTimes(reminders, episode, schedule.dosesPerDay);
    const momentsOn = (day: number) => times.map((time) => timestampOfDayAndTime(day, time));
    const lastPlace = last ? nearestMoment(momentsOn(lastDay), last.timestamp) : -1;
    const dueAt = ({ epochDay, indexInDay }: DoseSlot) => momentsOn(epochDay)[indexInDay];
    const due = rows.filter(
      ({ slot }) =>
        dueAt(slot) <= until &&
        (slot.epochDay > lastDay || (slot.epochDay === lastDay && slot.indexInDay > lastPlace)),
    );
    // The log may begin later than the regimen: then nobody will add all that was taken before.
    if (!last && due.length > 1) continue;
    const isOpen = due.some(({ slot, dose }) => {
      // Where two regimens of a drug run side by side, no dose can be told to be either's.
      const asked = { drug: episode.drug, timestamp: dueAt(slot) };
      return dose === null && resolveDoseEpisode(episodes, asked).episode === episode;
    });
    if (isOpen) return { route: routeToLog(episode.route) };
  }
  return null;
};
