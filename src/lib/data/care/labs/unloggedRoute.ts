/**
 * Where no schedule tells what is due, the last dose in the log may say nothing any more: a pill of weeks
 * ago, or an injection before the change to gel that nobody logs.
 */
import { epochDayOfTimestamp } from '../../rules/epochDay.ts';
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

/** The route of the doses that nobody logs, if the draw comes after such. */
export const findUnloggedRoute = async (
  doses: DosesArea,
  { episodes, schedules, pauses }: DoseRecords,
  { epochDay, analyte }: Draw & { readonly analyte: string },
  last: LastDose,
): Promise<string | undefined> => {
  const hormone = hormoneOfAnalyte(analyte);
  const lastDay = epochDayOfTimestamp(last.timestamp);
  const isLongAgo = epochDay - lastDay > (LONGEST_BREAKS[last.route] ?? Infinity);
  const current = episodesOnDay(episodes, epochDay).filter(
    ({ drug }) => hormoneOfDrug(drug) === hormone,
  );
  const isLeftBehind = current.every(({ id, route, startEpochDay }) => {
    const ofEpisode = ({ episodeId }: { readonly episodeId: string }) => episodeId === id;
    const isNewRoute =
      routeToLog(route) !== last.route &&
      lastDay <= startEpochDay &&
      startEpochDay + LONGEST_START < epochDay;
    // On the morning after a pause, its last dose is still the one before.
    const isUnlogged = isLongAgo && !isPaused(pauses.filter(ofEpisode), epochDay - 1);
    return !schedules.some(ofEpisode) && (isNewRoute || isUnlogged);
  });
  if (current.length === 0 || !isLeftBehind) return undefined;

  // Whoever has marked doses as skipped since then does log them.
  const route = routeToLog(current[0].route);
  const from = epochDay - (LONGEST_BREAKS[route] ?? 0);
  const skipped = (await doses.getDosesForSlots(from, epochDay)).filter(
    (one) =>
      one.status === 'skipped' && one.timestamp > last.timestamp && wallTimeOf(one).day >= from,
  );
  return pickDoseForAnalyte(analyte, skipped, episodes) ? undefined : route;
};
