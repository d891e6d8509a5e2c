/** Which records of other areas an entry can bring along, from what the journal knows of its day. */
import { routeToLog } from '#lib/data/care/doses/doseRoutes.ts';
import {
  expectedSlots,
  type DoseAmount,
  type DoseSchedule,
} from '#lib/data/care/doses/doseSchedule.ts';
import {
  episodesOnDay,
  resolveDoseDrug,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type { Procedure } from '#lib/data/health/procedures.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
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
}

/** Where doses take several amounts in turn, it is the schedule that knows the day's. */
const amountOn = (
  day: EpochDay,
  { id, startEpochDay, dose, doseUnit }: RegimenEpisode,
  schedules: readonly DoseSchedule[],
): DoseAmount => {
  const schedule = schedules.find(({ episodeId }) => episodeId === id);
  const [slot] = schedule ? expectedSlots(schedule, startEpochDay, day, day) : [];
  return slot?.amount ?? { dose, doseUnit };
};

/** The doses of the day's regimens whose drug has none yet. */
export const offerDoses = (
  episodes: readonly RegimenEpisode[],
  schedules: readonly DoseSchedule[],
  dosesOfDay: readonly DoseEvent[],
  day: EpochDay,
): OfferedDose[] => {
  const logged = dosesOfDay.flatMap((dose) => resolveDoseDrug(episodes, dose).drug ?? []);
  return episodesOnDay(episodes, day)
    .filter(({ drug }) => !logged.some((other) => sameDrug(other, drug)))
    .map((episode) => {
      const { dose, doseUnit } = amountOn(day, episode, schedules);
      return { dose, doseUnit, drug: episode.drug, route: routeToLog(episode.route) };
    })
    .filter(({ dose }) => dose > 0);
};

/** A drug can be taken in two ways at a time, so its name alone doesn't tell. */
export const isSameDose = (
  one: { readonly dose: number; readonly drug?: string | null; readonly route?: string },
  other: OfferedDose,
) => sameDrug(one.drug ?? '', other.drug) && one.dose === other.dose && one.route === other.route;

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
