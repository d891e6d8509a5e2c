/** Finds a scheduled dose that is missing in the log, as long as it may still be taken late. */
import { scheduleTolerance } from '#lib/data/care/doses/doseSchedule.ts';
import { dosesToTake, matchDosesToSlots } from '#lib/data/care/doses/doseSlots.ts';
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type { DosePause, DoseSchedule, DoseSlot } from '#lib/data/care/doses/doseSchedule.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

export interface DoseRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
  /** The doses that `getDosesForSlots` gives for the day, or more. */
  readonly doses: readonly DoseEvent[];
}

const findOpenDose = (
  { episodes, schedules, pauses, doses }: DoseRecords,
  { id }: RegimenEpisode,
  today: EpochDay,
  isLoggedForPerson: boolean,
): DoseSlot | undefined => {
  const schedule = schedules.find(({ episodeId }) => episodeId === id);
  if (!schedule) return undefined;
  const from = today - scheduleTolerance(schedule);
  const logsFrom = schedule.autoLogFromEpochDay ?? Infinity;
  const last = today - 1;
  const { rows } = matchDosesToSlots(episodes, doses, schedule, pauses, from, last, schedules);
  return dosesToTake(rows, schedule).find(
    ({ epochDay }) => epochDay >= logsFrom === isLoggedForPerson,
  );
};

/** None that the schedule logs by itself: somebody who thinks that they missed one may take it twice. */
export const findLateDose = (records: DoseRecords, episode: RegimenEpisode, today: EpochDay) =>
  findOpenDose(records, episode, today, false);

/** The day of a dose that the schedule logs by itself, once nobody can take it late any more. */
export const readWaitingDoseDay = async (
  { willLog }: Pick<Journal['doses'], 'willLog'>,
  records: DoseRecords,
  episode: RegimenEpisode,
  today: EpochDay,
): Promise<EpochDay | null> => {
  const day = findOpenDose(records, episode, today, true)?.epochDay;
  return day !== undefined && (await willLog(episode.id, day)) ? day : null;
};

/** The first day on which a dose of any current regimen is missing. */
export const readLateDoseDay = async (
  { regimen, doses }: Pick<Journal, 'regimen' | 'doses'>,
  today: EpochDay,
): Promise<EpochDay | null> => {
  const [episodes, schedules, pauses, logged] = await Promise.all([
    regimen.getEpisodes(),
    doses.getSchedules(),
    doses.getPauses(),
    doses.getDosesForSlots(today, today),
  ]);
  const records = { episodes, schedules, pauses, doses: logged };
  const days = episodesOnDay(episodes, today).flatMap(
    (episode) => findLateDose(records, episode, today)?.epochDay ?? [],
  );
  return days.length > 0 ? Math.min(...days) : null;
};

/** Leads to the form for a dose of an earlier day. */
export const missedDoseHref = (episodeId: string, day: EpochDay) =>
  `/care/doses?add=1&episode=${episodeId}&date=${day}`;
