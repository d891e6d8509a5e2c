/**
 * Doses that a device logged by itself because it didn't know of those that the person logged on the
 * other one.
 */
import { matchRoute, ROUTE_OPTIONS } from '../../care/doses/doseRoutes.ts';
import { DAY_ENDS_AT_HOUR, type DoseSlot } from '../../care/doses/doseSchedule.ts';
import { makeSlotCover } from '../../care/doses/doseSlots.ts';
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
      const { autoLogEpochDay: epochDay, autoLogIndex: indexInDay } = automatic;
      return { epochDay, indexInDay, amount: automatic, automatic };
    });

  const timeOf = ({ takenAt, timestamp }: DoseEvent) => takenAt ?? read(timestamp);
  const dayOf = (dose: DoseEvent) => timeOf(dose).day;
  const dayBefore = (dose: DoseEvent) => dayOf(dose) - 1;
  const isAtNight = (dose: DoseEvent) => timeOf(dose).hour < DAY_ENDS_AT_HOUR;
  const episodes = [...other.episodes.values()] as RegimenEpisode[];
  const fits = ({ automatic }: FilledSlot, dose: DoseEvent) => {
    const { drug, route, autoLogEpisodeId } = automatic;
    if (dose.drug === null) return automatic.dose === dose.dose;
    const isOfDrug = (name?: string | null) => name != null && sameDrug(name, dose.drug!);
    // The regimen may have got another name for its drug since.
    if (!isOfDrug(drug) && !isOfDrug(one.episodes.get(autoLogEpisodeId)?.drug)) return false;
    const hasRouteOfDose = (episode: RegimenEpisode) =>
      isOfDrug(episode.drug) && matchRoute(episode.route, ROUTE_OPTIONS) === dose.route;
    return route === dose.route || !episodesOnDay(episodes, dayOf(dose)).some(hasRouteOfDose);
  };
  const toleranceOf = ({ automatic }: FilledSlot) => one.toleranceOf(automatic.autoLogEpisodeId);
  const farthest = slots.reduce((most, slot) => Math.max(most, toleranceOf(slot)), 0);

  const cover = makeSlotCover<FilledSlot, DoseEvent>(slots);
  const atNight = doses.filter(isAtNight);
  const inDaytime = doses.filter((dose) => !isAtNight(dose));
  cover.coverDay(inDaytime, dayOf, fits);
  cover.coverDay(atNight, dayBefore, fits);
  cover.coverDay(atNight, dayOf, fits);
  const fitsNear = (slot: FilledSlot, dose: DoseEvent, distance: number) =>
    distance <= toleranceOf(slot) && fits(slot, dose);
  cover.coverNear(atNight, dayBefore, farthest, fitsNear);
  cover.coverNear(doses, dayOf, farthest, fitsNear);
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
