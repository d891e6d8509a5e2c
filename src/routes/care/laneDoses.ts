/** When the drug of a regimen was last taken, and when it is due next. */
import { DOSE_LOOKAHEAD_DAYS } from '#lib/areas/forwardLines.ts';
import { routeToLog } from '#lib/data/care/doses/doseRoutes.ts';
import { dosesToTake, matchDosesToSlots } from '#lib/data/care/doses/doseSlots.ts';
import {
  episodeBoundaries,
  resolveDoseDrug,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import { splitDaySpan } from '#lib/data/rules/dayRanges.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  epochDayOfTimestamp,
  MIN_EPOCH_DAY,
  startOfDayTimestamp,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import type { DoseRecords } from '#lib/areas/lateDoses.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type { Journal } from '#lib/data/journal.ts';

export interface LastDose {
  readonly id: string;
  readonly epochDay: EpochDay;
}

const isDoseOf = (
  { drug }: RegimenEpisode,
  episodes: readonly RegimenEpisode[],
  dose: DoseEvent,
) => {
  const { drug: taken } = resolveDoseDrug(episodes, dose);
  return taken !== null && sameDrug(taken, drug);
};

/** A skipped dose wasn't taken, and one that is dated ahead isn't yet. */
export const findLastDose = (
  episode: RegimenEpisode,
  episodes: readonly RegimenEpisode[],
  doses: readonly DoseEvent[],
  today: EpochDay,
): LastDose | null => {
  let last: DoseEvent | undefined;
  for (const dose of doses) {
    if (dose.status === 'skipped' || (last && dose.timestamp <= last.timestamp)) continue;
    const isPast = epochDayOfTimestamp(dose.timestamp) <= today;
    if (isPast && isDoseOf(episode, episodes, dose)) last = dose;
  }
  return last ? { id: last.id, epochDay: epochDayOfTimestamp(last.timestamp) } : null;
};

const STEP_DAYS = 90;

/**
 * The last dose until a day, of years of them: they are counted first, and only the stretch that
 * holds it is read.
 */
export const findEarlierDose = async (
  doses: Pick<Journal['doses'], 'countConsumingDosesByDrug' | 'getTakenDoses'>,
  episode: RegimenEpisode,
  episodes: readonly RegimenEpisode[],
  until: EpochDay,
): Promise<LastDose | null> => {
  const steps = Array.from({ length: Math.ceil(until / STEP_DAYS) }, (_, step) => step * STEP_DAYS);
  const boundaries = [...steps, ...episodeBoundaries(episodes)];
  const stretches = splitDaySpan(boundaries, MIN_EPOCH_DAY, until);
  const counts = await doses.countConsumingDosesByDrug(stretches);
  const last = stretches.findLast(({ fromEpochDay }, index) => {
    const timestamp = startOfDayTimestamp(fromEpochDay);
    return counts.some(({ drug: named, countsByRange }) => {
      if (countsByRange[index] === 0) return false;
      const { drug } = resolveDoseDrug(episodes, { drug: named, timestamp });
      return drug !== null && sameDrug(drug, episode.drug);
    });
  });
  if (!last) return null;
  const read = await doses.getTakenDoses(last.fromEpochDay, last.toEpochDay);
  return findLastDose(episode, episodes, read, until);
};

/** The next day on which a dose is expected that isn't logged. */
export const findNextDoseDay = (
  { episodes, schedules, pauses, doses }: DoseRecords,
  { id }: RegimenEpisode,
  today: EpochDay,
): EpochDay | null => {
  const schedule = schedules.find(({ episodeId }) => episodeId === id);
  if (!schedule) return null;
  const last = today + DOSE_LOOKAHEAD_DAYS;
  const { rows } = matchDosesToSlots(episodes, doses, schedule, pauses, today, last, schedules);
  return dosesToTake(rows, schedule)[0]?.epochDay ?? null;
};

const WEEK = 7;

/**
 * Whether the person really takes several regimens of a drug, such as one in the morning and another in the evening.
 * They do if they logged the doses of all on most days on which they logged any, since patches aren't changed daily.
 * Only the last week with doses that they logged themselves counts.
 */
export const areAllLogged = (
  { episodes, schedules, doses }: DoseRecords,
  regimens: readonly RegimenEpisode[],
  today: EpochDay,
): boolean => {
  const perDay = regimens.map(
    ({ id }) => schedules.find(({ episodeId }) => episodeId === id)?.dosesPerDay ?? 1,
  );
  const needed = perDay.reduce((sum, count) => sum + count, 0);
  const days = doses
    .filter(({ source, route }) => source === 'person' && route === routeToLog(regimens[0].route))
    .filter((dose) => isDoseOf(regimens[0], episodes, dose))
    .map(({ timestamp }) => epochDayOfTimestamp(timestamp))
    .filter((day) => day < today);
  const weekAgo = Math.max(...days) - WEEK;
  const logged = [...Map.groupBy(days, (day) => day)].filter(([day]) => day > weekAgo);
  const whole = logged.filter(([, { length }]) => length >= needed);
  // One such day may only be that of a raise, whose old regimen wasn't ended.
  return whole.length > Math.max(1, logged.length / 2);
};
