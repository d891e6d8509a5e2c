/** Which of a day's doses each logged one stands for. */
import { timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { wallTimeOf, type DoseEvent } from './doseEvent.ts';
import { DAY_ENDS_AT_HOUR, type DoseSlot } from './doseSchedule.ts';

/** The place of the moment that is meant: a dose is rather late by some hours than early. */
export const nearestMoment = (
  moments: readonly number[],
  timestamp: number,
  places: readonly number[] = [...moments.keys()],
): number => {
  const distance = (place: number) =>
    Math.max(timestamp - moments[place], 2 * (moments[place] - timestamp));
  return places.toSorted((a, b) => distance(a) - distance(b))[0];
};

/** When the clocks of here show what those of its own place showed. */
const momentOf = ({ timestamp, takenAt }: DoseEvent) =>
  takenAt ? timestampOfDayAndTime(takenAt.day, `${takenAt.hour}:00`) : timestamp;

/**
 * A comparison with the schedule only tells how many doses are missing: equal ones cover its slots
 * from the first on. Here the evening's dose stands for the evening, though the morning's is missing.
 *
 * `moments` are the times at which the day's doses are due, `ids` those of the doses that a reminder
 * logs for them.
 */
export const placeDoses = (
  slots: readonly DoseSlot[],
  doses: readonly DoseEvent[],
  moments: readonly number[],
  ids: readonly string[],
): ReadonlyMap<number, DoseEvent> => {
  const placed = new Map<number, DoseEvent>();
  const place = (dose: DoseEvent, own?: number) => {
    const open = slots.filter(({ indexInDay }) => !placed.has(indexInDay));
    const isOwn = open.filter(({ indexInDay }) => indexInDay === own);
    const isLike = open.filter(
      ({ amount }) => amount?.dose === dose.dose && amount.doseUnit === dose.doseUnit,
    );
    const fitting = [isOwn, isLike, open].find(({ length }) => length > 0);
    if (!fitting) return;
    const places = fitting.map(({ indexInDay }) => indexInDay);
    placed.set(nearestMoment(moments, momentOf(dose), places), dose);
  };

  const reminded = doses.filter(({ id }) => ids.includes(id));
  const others = doses.filter((dose) => !reminded.includes(dose));
  // What is known for sure goes first.
  for (const dose of reminded) place(dose, ids.indexOf(dose.id));
  for (const dose of others.filter(({ autoLogSlot }) => autoLogSlot)) {
    place(dose, dose.autoLogSlot!.indexInDay);
  }
  for (const dose of others.filter(({ autoLogSlot }) => !autoLogSlot)) place(dose);
  return placed;
};

/**
 * Whoever takes the evening's dose after midnight still takes the morning's. A day off has neither.
 */
export const isOfEveningBefore = (dose: DoseEvent, evening = -Infinity, morning = Infinity) =>
  !dose.autoLogSlot &&
  wallTimeOf(dose).hour < DAY_ENDS_AT_HOUR &&
  momentOf(dose) - evening < morning - momentOf(dose);
