/** Which records of other areas an entry can bring along, from what the journal knows of its day. */
import { findLateDose, type DoseRecords } from '#lib/areas/lateDoses.ts';
import { routeToLog } from '#lib/data/care/doses/doseRoutes.ts';
import { wallTimeOf, type DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import { dosesToTake, matchDosesToSlots } from '#lib/data/care/doses/doseSlots.ts';
import {
  episodesForDose,
  episodesOnDay,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import { startOfDayTimestamp, wallTimeOfDate, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { eveningOf, type DoseSlot } from '#lib/data/care/doses/doseSchedule.ts';
import type { Procedure } from '#lib/data/health/procedures.ts';
import type { Tryout } from '#lib/data/transition/tryouts.ts';

/** Healing is asked about from the day after a surgery until this one. */
const RECOVERY_DAYS = 90;

/** A name or pronouns that were being tried on that day, and still are. */
export const findOpenTryout = <
  Tried extends Pick<Tryout, 'kind' | 'startEpochDay' | 'endEpochDay'>,
>(
  tryouts: readonly Tried[],
  day: EpochDay,
): Tried | undefined =>
  tryouts.find(
    ({ kind, startEpochDay, endEpochDay }) =>
      (kind === 'name' || kind === 'pronouns') && endEpochDay === null && startEpochDay <= day,
  );

export interface OfferedDose {
  readonly dose: number;
  readonly doseUnit: string;
  readonly drug: string;
  readonly route: string;
  /** When the dose was due that day, if its schedule has times. */
  readonly dueTime?: string;
}

/** People log what they have just taken, some of them hours early. */
const EARLY_MINUTES = 180;

const isDueByNow = ({ epochDay, minute }: DoseSlot) =>
  startOfDayTimestamp(epochDay) + (minute - EARLY_MINUTES) * 60_000 <= Date.now();

/**
 * Offers the first open or late dose of each regimen. Once the drug was taken that day, the next dose is
 * offered only when it is due, else the morning's pill would be logged twice; without a schedule, none is.
 * Equal doses, such as one from a regimen for the morning and one for the evening, are offered one after the
 * other: nobody could tell them apart.
 */
export const offerDoses = (records: DoseRecords, day: EpochDay): OfferedDose[] => {
  const { episodes, schedules, pauses, doses } = records;
  const ofDay = doses.filter((dose) => wallTimeOf(dose).day === day);
  const now = wallTimeOfDate(new Date());
  const from = now.day === day ? eveningOf(now) : day;
  const isTaken = (episode: RegimenEpisode) =>
    ofDay.some((dose) => episodesForDose(episodes, dose, day).includes(episode));
  return episodesOnDay(episodes, day)
    .flatMap((episode) => {
      const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
      const { rows } = schedule
        ? matchDosesToSlots(episodes, doses, schedule, pauses, from, day, schedules)
        : { rows: [] };
      const evening = rows.findLast(({ slot }) => slot.epochDay < day)?.dose;
      const isOver = evening && eveningOf(wallTimeOf(evening)) === from;
      const next = schedule && dosesToTake(rows, schedule).find(({ epochDay }) => epochDay === day);
      const open = next ?? findLateDose(records, episode, day);
      if (schedule && !open) return [];
      if ((isTaken(episode) || isOver) && !(open && isDueByNow(open))) return [];
      const { dose, doseUnit } = open?.amount ?? episode;
      const dueTime = open && schedule?.times?.[open.indexInDay];
      return { dose, doseUnit, drug: episode.drug, route: routeToLog(episode.route), dueTime };
    })
    .filter(({ dose }) => dose > 0)
    .filter((one, index, all) => index === all.findIndex((other) => isSameDose(other, one)));
};

/** A drug can be taken in two ways at a time, so its name alone doesn't tell. */
export const isSameDose = (
  one: { readonly dose: number; readonly drug?: string | null; readonly route?: string },
  other: OfferedDose,
) => sameDrug(one.drug ?? '', other.drug) && one.dose === other.dose && one.route === other.route;

/** Whether a dose was logged elsewhere after this one had been chosen: it is most likely the same. */
export const wasLoggedSince = (
  chosen: { readonly timestamp?: number; readonly drug?: string | null; readonly route?: string },
  doses: readonly DoseEvent[],
) =>
  chosen.timestamp !== undefined &&
  doses.some(
    ({ drug, route, timestamp }) =>
      timestamp >= chosen.timestamp! &&
      route === chosen.route &&
      (drug === null || sameDrug(drug, chosen.drug ?? '')),
  );

export interface Recovery {
  readonly procedureId: string;
  readonly name: string;
  readonly daysSince: number;
}

export const findRecovery = (
  procedures: readonly Pick<Procedure, 'id' | 'name' | 'surgeryEpochDay'>[],
  day: EpochDay,
): Recovery | undefined =>
  procedures
    .flatMap(({ id, name, surgeryEpochDay }) =>
      surgeryEpochDay === null ? [] : [{ procedureId: id, name, daysSince: day - surgeryEpochDay }],
    )
    .find(({ daysSince }) => daysSince >= 1 && daysSince <= RECOVERY_DAYS);
