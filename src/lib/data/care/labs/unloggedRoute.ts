/**
 * Where no schedule tells what is due, the last dose in the log may say nothing any more: a pill of weeks
 * ago, or an injection before the change to gel that nobody logs.
 */
import { epochDayOfTimestamp } from '../../rules/epochDay.ts';
import { routeToLog } from '../doses/doseRoutes.ts';
import { isPaused } from '../doses/doseSlots.ts';
import { episodesOnDay, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import {
  hormoneOfAnalyte,
  hormoneOfDrug,
  pickDoseForAnalyte,
  type AnalysedDraw,
  type TimedDose,
} from './labTiming.ts';
import type { DosesArea } from '../doses/doses.ts';
import type { DoseRecords } from './openDose.ts';

/** The most days from one dose to the next. After more days, the doses between weren't logged. */
const LONGEST_BREAKS: Readonly<Record<string, number>> = {
  oral: 2,
  sublingual: 2,
  rectal: 2,
  gel: 2,
  patch: 7,
  im: 105,
  sc: 105,
};
/** A regimen often begins in the journal some days before its first injection. */
const LONGEST_START = 7;

/** The route of the doses that nobody logs, if the draw comes after such doses. */
export const findUnloggedRoute = async (
  doses: DosesArea,
  { episodes, schedules, pauses }: DoseRecords,
  { epochDay, analyte }: AnalysedDraw,
  last: TimedDose,
): Promise<string | undefined> => {
  const hormone = hormoneOfAnalyte(analyte);
  const current = episodesOnDay(episodes, epochDay).filter(
    ({ drug }) => hormoneOfDrug(drug) === hormone,
  );
  const isOfCurrent = ({ episodeId }: { readonly episodeId: string }) =>
    current.some(({ id }) => id === episodeId);
  if (current.length === 0 || schedules.some(isOfCurrent)) return undefined;

  const lastDay = epochDayOfTimestamp(last.timestamp);
  const longest = LONGEST_BREAKS[last.route] ?? Infinity;
  const hasReplaced = ({ route, startEpochDay: start }: RegimenEpisode) =>
    routeToLog(route) !== last.route && lastDay <= start && start + LONGEST_START < epochDay;
  if (epochDay - lastDay <= longest && !current.every(hasReplaced)) return undefined;

  // Who says that the latest doses were left out still logs.
  if (isPaused(pauses.filter(isOfCurrent), epochDay - 1)) return undefined;
  const near = await doses.getDosesForSlots(epochDay - Math.min(longest, LONGEST_START), epochDay);
  const isSkipped = near.some(
    (one) => one.status === 'skipped' && pickDoseForAnalyte(analyte, [one], episodes),
  );
  return isSkipped ? undefined : routeToLog(current[0].route);
};
