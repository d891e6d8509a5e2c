/**
 * Where no schedule tells what is due, the last dose in the log may say nothing any more: a pill of weeks
 * ago, or an injection before the change to gel that nobody logs.
 */
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { wallTimeOf } from '../doses/doseEvent.ts';
import { routeToLog } from '../doses/doseRoutes.ts';
import { isPaused } from '../doses/doseSlots.ts';
import { episodesOnDay } from '../doses/regimenEpisode.ts';
import { hormoneOfAnalyte, hormoneOfDrug, pickDoseForAnalyte, type Draw } from './labTiming.ts';
import type { DosesArea } from '../doses/doses.ts';
import type { DoseRecords, LastDose } from './openDose.ts';

/** From one dose to the next it is hardly ever more days: then those between aren't logged. */
const LONGEST_BREAKS: Readonly<Record<string, number>> = {
  oral: 2,
  sublingual: 2,
  rectal: 2,
  gel: 2,
  patch: 7,
  im: 105,
  sc: 105,
};
/** A regimen often begins in the journal days before its first injection. */
const LONGEST_START = 7;
/** So many are read at a time: who logged this hormone years ago may have logged other drugs ever since. */
const READ_DAYS = 30;

/** The route of the doses that nobody logs, if the draw comes after such. */
export const findUnloggedRoute = async (
  doses: DosesArea,
  { episodes, schedules, pauses }: DoseRecords,
  { epochDay, analyte }: Draw & { readonly analyte: string },
  last: LastDose,
): Promise<string | undefined> => {
  const hormone = hormoneOfAnalyte(analyte);
  const lastDay = epochDayOfTimestamp(last.timestamp);
  const current = episodesOnDay(episodes, epochDay).filter(
    ({ drug }) => hormoneOfDrug(drug) === hormone,
  );
  const isOfCurrent = ({ episodeId }: { readonly episodeId: string }) =>
    current.some(({ id }) => id === episodeId);
  if (current.length === 0 || schedules.some(isOfCurrent)) return undefined;

  const longestBreak = LONGEST_BREAKS[last.route] ?? Infinity;
  const longest = current.map(({ route, startEpochDay }) => {
    const isNewRoute =
      routeToLog(route) !== last.route &&
      lastDay <= startEpochDay &&
      startEpochDay + LONGEST_START < epochDay;
    return isNewRoute ? Math.min(longestBreak, LONGEST_START) : longestBreak;
  });
  const mostSilentDays = Math.max(...longest);
  if (epochDay - lastDay <= mostSilentDays) return undefined;

  const readSkippedDays = async (from: EpochDay, to: EpochDay) =>
    (await doses.getDosesForSlots(from, to))
      .filter((one) => one.status === 'skipped' && pickDoseForAnalyte(analyte, [one], episodes))
      .map((one) => wallTimeOf(one).day);
  const ownPauses = pauses.filter(isOfCurrent);

  // Doses that were left out are told of: only days without a word mean that nobody logs.
  let silentDays = 0;
  let readFrom = epochDay;
  let skippedDays: readonly EpochDay[] = [];
  for (let day = epochDay - 1; day > lastDay; day--) {
    if (day < readFrom) {
      readFrom = Math.max(lastDay, day - READ_DAYS);
      skippedDays = await readSkippedDays(readFrom, day);
    }
    silentDays = skippedDays.includes(day) || isPaused(ownPauses, day) ? 0 : silentDays + 1;
    if (silentDays >= mostSilentDays) return routeToLog(current[0].route);
  }
  return undefined;
};
