/** When the drug of a regimen was last taken, and when it is due next. */
import { DOSE_LOOKAHEAD_DAYS } from '#lib/areas/forwardLines.ts';
import {
  scheduleTolerance,
  type DosePause,
  type DoseSchedule,
} from '#lib/data/care/doses/doseSchedule.ts';
import { matchDosesToSlots, type SlotAssignment } from '#lib/data/care/doses/doseSlots.ts';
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
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type { Journal } from '#lib/data/journal.ts';

export interface LastDose {
  readonly id: string;
  readonly epochDay: EpochDay;
}

/** A skipped dose wasn't taken, and one that is dated ahead isn't yet. */
export const findLastDose = (
  { drug }: RegimenEpisode,
  episodes: readonly RegimenEpisode[],
  doses: readonly DoseEvent[],
  today: EpochDay,
): LastDose | null => {
  const isOfDrug = (dose: DoseEvent) => {
    const { drug: taken } = resolveDoseDrug(episodes, dose);
    return taken !== null && sameDrug(taken, drug);
  };
  let last: DoseEvent | undefined;
  for (const dose of doses) {
    if (dose.status === 'skipped' || (last && dose.timestamp <= last.timestamp)) continue;
    if (epochDayOfTimestamp(dose.timestamp) <= today && isOfDrug(dose)) last = dose;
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

/** The days on which the schedule expects a dose that isn't logged. */
export const findOpenDoseDays = (
  episodes: readonly RegimenEpisode[],
  doses: readonly DoseEvent[],
  schedule: DoseSchedule | undefined,
  pauses: readonly DosePause[],
  today: EpochDay,
  schedules: readonly DoseSchedule[] = [],
): { readonly lateDoseDay: EpochDay | null; readonly nextDoseDay: EpochDay | null } => {
  if (!schedule) return { lateDoseDay: null, nextDoseDay: null };
  const match = (from: EpochDay, until: EpochDay) =>
    matchDosesToSlots(episodes, doses, schedule, pauses, from, until, schedules);
  const openDays = ({ rows }: SlotAssignment) =>
    rows.filter(({ dose }) => dose === null).map(({ slot }) => slot.epochDay);
  const tolerance = scheduleTolerance(schedule);
  const before = match(today - 2 * tolerance, today - 1);
  /** The schedule had logged it, and then its days were moved. */
  const isLogged = (day: EpochDay) =>
    before.unmatched.some(
      ({ autoLogSlot }) => autoLogSlot && Math.abs(autoLogSlot.epochDay - day) <= tolerance,
    );
  return {
    // It wasn't logged in time, but may still be late.
    lateDoseDay: openDays(before).find((day) => day >= today - tolerance && !isLogged(day)) ?? null,
    nextDoseDay: openDays(match(today, today + DOSE_LOOKAHEAD_DAYS))[0] ?? null,
  };
};
