/** What is taken now, with its doses and its stock: all that the screen shows, read at one moment. */
import { DOSE_LOOKAHEAD_DAYS } from '#lib/areas/forwardLines.ts';
import { findLateDose, readWaitingDoseDay } from '#lib/areas/lateDoses.ts';
import { doseTotals, type DoseTotal } from '#lib/data/care/doses/exposure.ts';
import { findPause } from '#lib/data/care/doses/doseSlots.ts';
import {
  episodesOnDay,
  isTakenAlike,
  takingSinceDay,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import { stockNeedingAction } from '#lib/data/care/stock/stockProjection.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  areAllLogged,
  findEarlierDose,
  findLastDose,
  findNextDoseDay,
  type LastDose,
} from './laneDoses.ts';
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import type { MedicationStockEntry, StockItem } from '#lib/data/care/stock/stock.ts';
import type { StockProjection } from '#lib/data/care/stock/stockProjection.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

export const TOTALS_DAYS = 90;

export interface RunOut {
  readonly entry: MedicationStockEntry;
  readonly projection: StockProjection;
  /** When to reorder, or when nothing is left, if no time to reorder is known. */
  readonly actionableEpochDay: EpochDay;
}

/** One regimen that runs today. */
export interface CareLane {
  readonly episode: RegimenEpisode;
  /** Over changes of dose or route. */
  readonly takingSince: EpochDay;
  /** Null unless it is paused today. */
  readonly pausedSince: EpochDay | null;
  readonly lastDose: LastDose | null;
  readonly lateDoseDay: EpochDay | null;
  /** Of a dose that the schedule will log. */
  readonly waitingDoseDay: EpochDay | null;
  readonly nextDoseDay: EpochDay | null;
  /** Null while the stock lasts long, or nobody counted it. */
  readonly runOut: RunOut | null;
  readonly totals: readonly DoseTotal[];
  /**
   * A later regimen of the same drug and route runs, and this one has no last day. Maybe the person forgot to end
   * it: then both would count on the clinician summary and be logged.
   */
  readonly hasSuccessor: boolean;
}

export interface CareOverview {
  readonly lanes: readonly CareLane[];
  readonly latestLab: LabResult | null;
  readonly stock: readonly StockItem[];
}

export const loadCareOverview = async (
  { doses, regimen, stock, labs }: Pick<Journal, 'doses' | 'regimen' | 'stock' | 'labs'>,
  today: EpochDay,
): Promise<CareOverview> => {
  const firstDay = today - TOTALS_DAYS + 1;
  const [recent, taken, episodes, schedules, pauses, counted, latestLab] = await Promise.all([
    doses.getDosesForSlots(firstDay, today + DOSE_LOOKAHEAD_DAYS),
    doses.getTakenDoses(firstDay, today),
    regimen.getEpisodes(),
    doses.getSchedules(),
    doses.getPauses(),
    stock.getProjections(today),
    labs.getLatestResult(),
  ]);
  const { totals } = doseTotals(taken, episodes, firstDay, today);
  const runOuts = stockNeedingAction(counted, today, DOSE_LOOKAHEAD_DAYS);

  const running = episodesOnDay(episodes, today).sort((a, b) => a.startEpochDay - b.startEpochDay);
  const lastDoses = await Promise.all(
    running.map(
      (episode) =>
        findLastDose(episode, episodes, taken, today) ??
        findEarlierDose(doses, episode, episodes, firstDay - 1),
    ),
  );

  const records = { episodes, schedules, pauses, doses: recent };
  const waitingDays = await Promise.all(
    running.map((episode) => readWaitingDoseDay(doses, records, episode, today)),
  );
  const lanes = running.map((episode, index): CareLane => {
    const isOfDrug = ({ drug }: { readonly drug: string }) => sameDrug(drug, episode.drug);
    const alike = running.filter((one) => isTakenAlike(one, episode));
    return {
      episode,
      takingSince: takingSinceDay(episodes, episode),
      pausedSince: findPause(pauses, episode, today)?.startEpochDay ?? null,
      lastDose: lastDoses[index],
      lateDoseDay: findLateDose(records, episode, today)?.epochDay ?? null,
      waitingDoseDay: waitingDays[index],
      nextDoseDay: findNextDoseDay(records, episode, today),
      runOut: runOuts.find(({ entry }) => isOfDrug(entry)) ?? null,
      totals: totals.filter(isOfDrug),
      hasSuccessor:
        episode.endEpochDay === null &&
        episode !== alike.at(-1) &&
        !areAllLogged(records, alike, today),
    };
  });
  return { lanes, latestLab, stock: counted };
};
