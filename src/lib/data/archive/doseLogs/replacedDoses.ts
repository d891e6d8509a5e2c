/**
 * Doses that a device logged by itself because it didn't know of those that the person logged on the
 * other one.
 */
import { matchRoute, ROUTE_OPTIONS } from '../../care/doses/doseRoutes.ts';
import { coverSlots, doseDistance, mayBelong } from '../../care/doses/doseCover.ts';
import { DAY_ENDS_AT_HOUR, dueMinutes, type DoseSlot } from '../../care/doses/doseSchedule.ts';
import { episodesOnDay, type RegimenEpisode } from '../../care/doses/regimenEpisode.ts';
import type { DoseClock } from '../../care/doses/settleDoses.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { isAutomatic, placeOf, toDoseEvent, type AutomaticDose, type DoseLog } from './doseLog.ts';
import type { DoseEvent } from '../../care/doses/doseEvent.ts';

interface FilledSlot extends DoseSlot {
  readonly automatic: AutomaticDose;
}

/** What the person logged on one device only. */
const newDosesOf = (one: DoseLog, other: DoseLog): DoseEvent[] =>
  one.doses
    .filter(
      (dose) =>
        !isAutomatic(dose) &&
        !other.ids.has(dose.id) &&
        (other.deletedAt.get(dose.id) ?? -1) < (dose.updatedAt ?? 0),
    )
    .map(toDoseEvent)
    .toSorted((a, b) => a.timestamp - b.timestamp);

/** Automatic doses of one device in whose place the person logged one on the other. */
export const findReplaced = (
  one: DoseLog,
  gone: ReadonlySet<string>,
  other: DoseLog,
  { read }: DoseClock,
): AutomaticDose[] => {
  const doses = newDosesOf(other, one);
  if (doses.length === 0) return [];
  // What the other one has as well stands beside the person's dose because they wanted it so.
  const slots = [...one.untouched.values()]
    .flat()
    .filter((dose) => !gone.has(dose.id) && !other.places.has(placeOf(dose)))
    .map((automatic): FilledSlot => {
      const { autoLogEpisodeId: id, autoLogEpochDay: epochDay, autoLogIndex } = automatic;
      const dosesPerDay = Math.max(one.schedules.get(id)?.dosesPerDay ?? 1, autoLogIndex + 1);
      const minute = dueMinutes({ dosesPerDay, times: one.timesOf(id) })[autoLogIndex];
      const slot = { epochDay, indexInDay: autoLogIndex, minute, isOnlyOfDay: dosesPerDay === 1 };
      return { ...slot, amount: automatic, automatic };
    });

  const timeOf = ({ takenAt, timestamp }: DoseEvent) => takenAt ?? read(timestamp);
  const episodes = [...other.episodes.values()] as RegimenEpisode[];
  const fits = ({ automatic }: FilledSlot, dose: DoseEvent) => {
    const { drug, route, autoLogEpisodeId } = automatic;
    if (dose.drug === null) return automatic.dose === dose.dose;
    const isOfDrug = (name?: string | null) => name != null && sameDrug(name, dose.drug!);
    // The regimen may have got another name for its drug since.
    if (!isOfDrug(drug) && !isOfDrug(one.episodes.get(autoLogEpisodeId)?.drug)) return false;
    const hasRouteOfDose = (episode: RegimenEpisode) =>
      isOfDrug(episode.drug) && matchRoute(episode.route, ROUTE_OPTIONS) === dose.route;
    return route === dose.route || !episodesOnDay(episodes, timeOf(dose).day).some(hasRouteOfDose);
  };
  const toleranceOf = ({ automatic }: FilledSlot) => one.toleranceOf(automatic.autoLogEpisodeId);
  const farthest = slots.reduce((most, slot) => Math.max(most, toleranceOf(slot)), 0);

  const cover = coverSlots<FilledSlot, DoseEvent>(slots, doses, {
    reach: farthest + 1,
    dayOf: (dose) => timeOf(dose).day,
    distance: (slot, dose, isLeft) =>
      mayBelong(slot, timeOf(dose), toleranceOf(slot), isLeft ? 'leftOver' : 'usual') &&
      fits(slot, dose)
        ? doseDistance(slot, timeOf(dose))
        : undefined,
  });
  return slots.filter((slot) => cover.doseOf(slot) !== null).map(({ automatic }) => automatic);
};

/**
 * Of several doses a day the person may have logged one here and another one there. Then both devices
 * have logged the rest, which is too much for both together.
 */
export const findSurplus = (
  here: DoseLog,
  there: DoseLog,
  gone: ReadonlySet<string>,
  { read }: DoseClock,
): AutomaticDose[] => {
  const dayOf = ({ timestamp, takenAt }: DoseEvent) => {
    const { day, hour } = takenAt ?? read(timestamp);
    return hour < DAY_ENDS_AT_HOUR ? day - 1 : day;
  };
  const daysHere = new Set(newDosesOf(here, there).map(dayOf));
  const days = new Set(
    newDosesOf(there, here)
      .map(dayOf)
      .filter((day) => daysHere.has(day)),
  );
  if (days.size === 0) return [];

  return [...here.untouched].flatMap(([episodeId, doses]) => {
    const { dosesPerDay = 0 } = here.schedules.get(episodeId) ?? {};
    const { drug } = here.episodes.get(episodeId) ?? {};
    const shared = doses.filter(
      (dose) =>
        days.has(dose.autoLogEpochDay) && there.places.has(placeOf(dose)) && !gone.has(dose.id),
    );
    return [...Map.groupBy(shared, (dose) => dose.autoLogEpochDay)].flatMap(([day, ofDay]) => {
      const byPerson = [here, there].map((log) =>
        log.doses
          .filter((dose) => !isAutomatic(dose) && dayOf(toDoseEvent(dose)) === day)
          .filter((dose) => dose.drug != null && drug && sameDrug(dose.drug, drug))
          .map(({ id }) => id),
      );
      // Where one device has more than were due, the person wanted them so.
      if (byPerson.some(({ length }) => length + ofDay.length > dosesPerDay)) return [];
      const surplus = new Set(byPerson.flat()).size + ofDay.length - dosesPerDay;
      const inOrder = ofDay.toSorted((a, b) => a.autoLogIndex - b.autoLogIndex);
      return surplus > 0 ? inOrder.slice(-surplus) : [];
    });
  });
};
