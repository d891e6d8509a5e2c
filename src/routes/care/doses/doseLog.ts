/** Everything that the dose log and its form go by, worked out from what the journal holds. */
import { readWaitingDoseDay } from '#lib/areas/lateDoses.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import {
  scheduleTolerance,
  type DosePause,
  type DoseSchedule,
} from '#lib/data/care/doses/doseSchedule.ts';
import { chooseEpisodeForDose } from '#lib/data/care/doses/doseSlots.ts';
import {
  episodesOnDay,
  resolveDoseDrug,
  resolveDoseEpisode,
  type EpisodeResolution,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import type { Journal } from '#lib/data/journal.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  EPOCH_DAY_HORIZON,
  epochDayOfTimestamp,
  startOfDayTimestamp,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

/** How many days the log shows at first, and how many more each time it is asked for more. */
export const DOSE_LOG_DAYS = 90;
/** For how long it is offered to mark as skipped what a schedule logged. */
const SKIP_OFFER_DAYS = 30;

interface DoseRecords {
  readonly episodes: readonly RegimenEpisode[];
  /** The first day that is shown. */
  readonly from: EpochDay;
  /** By time, from a little before that day. One that was given a wrong year must be found, too. */
  readonly doses: readonly DoseEvent[];
  readonly hasOlder: boolean;
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
  /** By regimen, the day of a dose that its schedule will log. */
  readonly waitingDays: ReadonlyMap<string, EpochDay | null>;
}

export interface DoseLog extends DoseRecords {
  readonly today: EpochDay;
  readonly running: readonly RegimenEpisode[];
  /** One for each drug that is taken now. */
  readonly drugChoices: readonly RegimenEpisode[];
  /** Of several regimens the one whose dose is due the soonest, if that can be told. */
  readonly likelyEpisode: RegimenEpisode | null;
}

export const readDoseRecords = async (
  { doses, regimen }: Journal,
  from: EpochDay,
  today: EpochDay,
): Promise<DoseRecords> => {
  const [shown, hasOlder, episodes, schedules, pauses] = await Promise.all([
    doses.getDosesForSlots(from, today + EPOCH_DAY_HORIZON),
    doses.hasDosesBefore(from),
    regimen.getEpisodes(),
    doses.getSchedules(),
    doses.getPauses(),
  ]);
  const records = { doses: shown, episodes, schedules, pauses };
  const waitingDays = await Promise.all(
    episodesOnDay(episodes, today).map(
      async (episode) =>
        [episode.id, await readWaitingDoseDay(doses, records, episode, today)] as const,
    ),
  );
  return { ...records, from, hasOlder, waitingDays: new Map(waitingDays) };
};

const findLikelyEpisode = (
  { episodes, schedules, pauses, doses }: DoseRecords,
  candidates: readonly RegimenEpisode[],
  today: EpochDay,
) => chooseEpisodeForDose(episodes, candidates, schedules, pauses, doses, today, DOSE_LOG_DAYS);

const oneForEachDrug = (episodes: readonly RegimenEpisode[]) =>
  episodes.filter(
    (episode, place) => episodes.findIndex(({ drug }) => sameDrug(drug, episode.drug)) === place,
  );

/** The drugs of that day and of today: a dose may be logged long after its regimen has ended. */
export const drugChoicesOn = ({ episodes, running }: DoseLog, day: EpochDay) =>
  oneForEachDrug([...episodesOnDay(episodes, day), ...running]);

/** Of several regimens of a drug, the one whose dose is due. */
export const likelyEpisodeOfDrug = (
  log: DoseLog,
  choice: RegimenEpisode,
  day = log.today,
): RegimenEpisode => {
  const ofDrug = episodesOnDay(log.episodes, day).filter(({ drug }) => sameDrug(drug, choice.drug));
  return findLikelyEpisode(log, ofDrug, day) ?? choice;
};

export const makeDoseLog = (records: DoseRecords, today: EpochDay): DoseLog => {
  const running = episodesOnDay(records.episodes, today);
  return {
    ...records,
    today,
    running,
    drugChoices: oneForEachDrug(running),
    likelyEpisode: findLikelyEpisode(records, running, today),
  };
};

export interface LoggedDose {
  readonly dose: DoseEvent;
  readonly day: EpochDay;
  readonly drug: string | null;
  readonly counted: EpisodeResolution;
  /** The unit of the planned dose, which is stored without one. */
  readonly scheduledUnit: string;
  readonly offersSkip: boolean;
}

const findScheduledUnit = (
  { scheduled, doseUnit }: DoseEvent,
  episode: RegimenEpisode | null,
  schedules: readonly DoseSchedule[],
) => {
  const amounts = schedules.find(({ episodeId }) => episodeId === episode?.id)?.doseAmounts ?? [];
  const planned = [...amounts, episode].find((amount) => amount?.dose === scheduled?.dose);
  return planned?.doseUnit || doseUnit;
};

export const describeLoggedDose = (
  { episodes, schedules, today }: DoseLog,
  dose: DoseEvent,
): LoggedDose => {
  const day = epochDayOfTimestamp(dose.timestamp);
  const counted = resolveDoseEpisode(episodes, dose);
  return {
    dose,
    day,
    drug: resolveDoseDrug(episodes, dose).drug,
    counted,
    scheduledUnit: findScheduledUnit(dose, counted.episode, schedules),
    offersSkip:
      dose.source === 'schedule' && dose.status !== 'skipped' && day >= today - SKIP_OFFER_DAYS,
  };
};

/** Newest first. */
export const listLoggedDoses = (log: DoseLog): LoggedDose[] => {
  const start = startOfDayTimestamp(log.from);
  return log.doses
    .filter(({ timestamp }) => timestamp >= start)
    .map((dose) => describeLoggedDose(log, dose))
    .reverse();
};

/**
 * Whether a schedule may log a dose again once it is deleted. One that was skipped stays away, and
 * what the person logged themselves is missed only while its day can still be settled.
 */
export const mayBeLoggedAgain = (log: DoseLog, dose: DoseEvent): boolean => {
  const { day, counted } = describeLoggedDose(log, dose);
  const episodeId = dose.autoLogSlot?.episodeId ?? counted.episode?.id;
  const schedule = log.schedules.find((one) => one.episodeId === episodeId);
  if (!schedule || schedule.autoLogFromEpochDay === null) return false;
  if (day < schedule.autoLogFromEpochDay || day >= log.today) return false;
  return dose.autoLogSlot
    ? dose.status !== 'skipped'
    : day + scheduleTolerance(schedule) >= log.today - 1;
};
