/** A scheduled dose that nobody has logged by its day, as long as it may only be late. */
import { scheduleTolerance } from '#lib/data/care/doses/doseSchedule.ts';
import { matchDosesToSlots } from '#lib/data/care/doses/doseSlots.ts';
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type { DosePause, DoseSchedule, DoseSlot } from '#lib/data/care/doses/doseSchedule.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

export interface DoseRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
  /** At least those that `getDosesForSlots` gives for the day. */
  readonly doses: readonly DoseEvent[];
}

/**
 * What a schedule logs by itself comes some days later: whoever thinks that they missed it may take it
 * twice.
 */
export const findLateDose = (
  { episodes, schedules, pauses, doses }: DoseRecords,
  { id }: RegimenEpisode,
  today: EpochDay,
): DoseSlot | undefined => {
  const schedule = schedules.find(({ episodeId }) => episodeId === id);
  if (!schedule) return undefined;
  const from = today - scheduleTolerance(schedule);
  const logsFrom = schedule.autoLogFromEpochDay ?? Infinity;
  return matchDosesToSlots(episodes, doses, schedule, pauses, from, today - 1, schedules).rows.find(
    ({ slot, dose }) => dose === null && slot.epochDay < logsFrom,
  )?.slot;
};

/** Of all regimens that run; the first, if there are several. */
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

/** To the form for the dose of a day that lies behind. */
export const missedDoseHref = (episodeId: string, day: EpochDay) =>
  `/care/doses?add=1&episode=${episodeId}&date=${day}`;
