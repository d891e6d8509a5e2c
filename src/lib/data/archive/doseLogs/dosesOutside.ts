/**
 * Automatic doses on days that their regimen hadn't before the merge either: older releases left them
 * there. Where a device knows those days, and has no such dose, it has left that out since.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { isUntouched, type AutomaticDose, type DoseRows } from './doseLog.ts';

export const findDosesOutside = (here: DoseRows, there: DoseRows): readonly AutomaticDose[] => {
  const logs = [here, there].map(readDays);
  return [...here.doseEvents, ...there.doseEvents]
    .filter(isUntouched)
    .filter(
      (dose) =>
        logs.some(({ isOutside }) => isOutside(dose)) &&
        logs.every(({ ids, isOutside }) => ids.has(dose.id) || !isOutside(dose)),
    );
};

const readDays = ({ regimenEpisodes, dosePauses, doseEvents }: DoseRows) => {
  const ranges = new Map(
    regimenEpisodes.map(({ id, startEpochDay, endEpochDay = null }) => [
      id,
      { startEpochDay, endEpochDay },
    ]),
  );
  const pauses = Map.groupBy(dosePauses, ({ episodeId }) => episodeId);
  return {
    ids: new Set(doseEvents.map(({ id }) => id)),
    isOutside({ autoLogEpisodeId: id, autoLogEpochDay: day }: AutomaticDose) {
      const range = ranges.get(id);
      const isPaused = pauses.get(id)?.some((pause) => rangeContainsDay(pause, day)) ?? false;
      return range !== undefined && (isPaused || !rangeContainsDay(range, day));
    },
  };
};
