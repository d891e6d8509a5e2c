/**
 * What a change of the plan changes in the log. Only where the plan before and the one since differ, something
 * is written or taken back, so what the person has lived with for long stays. What they have touched is theirs.
 */
import { timestampOfDayAndTime, type EpochDay } from '../../rules/epochDay.ts';
import { isPositiveAmount } from '../../tables/validation.ts';
import { expectDoses, type ExpectedDose } from './dosePlan.ts';
import { DAY_ENDS_AT_HOUR, MOST_DAYS_LATE, type DoseAmount } from './doseSchedule.ts';
import { coverSlotsOf } from './doseSlots.ts';
import type { AutoLogSlot, DoseEvent } from './doseEvent.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';
import { firstDayOfNews, type RegimenWord } from './regimenWords.ts';

/** What the log goes by. */
export interface Known {
  readonly words: readonly RegimenWord[];
  /** The first day that isn't over. */
  readonly openDay: EpochDay;
  /** Those of the plan that the person has deleted since. */
  readonly deleted?: readonly AutoLogSlot[];
}

export interface StoredDose extends DoseEvent {
  readonly updatedAt: number;
  /** Nobody has changed it since a schedule wrote it. */
  readonly isUntouched: boolean;
}

interface AutomaticDose extends StoredDose {
  readonly autoLogSlot: AutoLogSlot;
}

type Plan = ReadonlyMap<string, ExpectedDose>;

export const placeOf = ({ episodeId, epochDay, indexInDay }: AutoLogSlot) =>
  [episodeId, epochDay, indexInDay].join(' ');

const isOver = ({ epochDay, tolerance }: ExpectedDose, openDay: EpochDay) =>
  epochDay + tolerance < openDay;

/** The doses that schedules must have logged by now. */
const planDoses = ({ words, openDay, deleted = [] }: Known, from: EpochDay): Plan => {
  const plan = new Map(
    expectDoses(words, from, openDay - 1)
      .filter((dose) => dose.isLogged && isOver(dose, openDay))
      .map((dose) => [placeOf(dose), dose]),
  );
  for (const slot of deleted) plan.delete(placeOf(slot));
  return plan;
};

const isAsPlanned = (
  plan: Plan,
  place: string,
  { dose, doseUnit }: DoseAmount,
  route: string | null,
) => {
  const planned = plan.get(place);
  const { amount } = planned ?? {};
  return amount?.dose === dose && amount.doseUnit === doseUnit && planned!.route === route;
};

/** What a plan asks for, and another one doesn't, or not like that. */
const findNew = (plan: Plan, other: Plan): readonly ExpectedDose[] =>
  [...plan].flatMap(([place, dose]) =>
    isAsPlanned(other, place, dose.amount, dose.route) ? [] : [dose],
  );

export interface PlanChange {
  readonly plan: Plan;
  /** Not due any more, or not like that. */
  readonly gone: readonly ExpectedDose[];
  /** Due since. */
  readonly come: readonly ExpectedDose[];
  /** Before it, nothing has changed. */
  readonly firstDay: EpochDay;
}

export const comparePlans = (
  before: Known,
  now: Known,
  /** What another device went by. */
  theirs?: Known,
): PlanChange => {
  const others = theirs ? [before, theirs] : [before];
  const days = others.flatMap(({ words, openDay, deleted = [] }) => [
    openDay,
    firstDayOfNews(words, now.words),
    ...deleted.map(({ epochDay }) => epochDay),
  ]);
  const from = Math.min(now.openDay, ...days) - 2 * MOST_DAYS_LATE;
  const plan = planDoses(now, from);
  const known = others.map((one) => planDoses(one, from));
  const gone = known.flatMap((one) => findNew(one, plan));
  // What one of them has decided is in its log, or was covered by another dose.
  const come = known.reduce<readonly ExpectedDose[]>(
    (left, one) => left.filter((dose) => !isAsPlanned(one, placeOf(dose), dose.amount, dose.route)),
    [...plan.values()],
  );
  const firstDay = [...gone, ...come].reduce(
    (least, { epochDay }) => Math.min(least, epochDay),
    now.openDay,
  );
  return { plan, gone, come, firstDay };
};

interface LogChange {
  /** Automatic doses that nobody took. */
  readonly removed: readonly StoredDose[];
  /** Changed by the person, and no more of a schedule. */
  readonly freed: readonly StoredDose[];
  readonly missing: readonly ExpectedDose[];
}

export const compareWithLog = (
  { plan, gone, come }: Omit<PlanChange, 'firstDay'>,
  openDay: EpochDay,
  /** In order, and around the changes. */
  expected: readonly ExpectedDose[],
  doses: readonly StoredDose[],
  episodes: readonly RegimenEpisode[],
  /** By id, those that only one of two devices has. */
  onlyOn: ReadonlyMap<string, 'here' | 'there'> = new Map(),
): LogChange => {
  const slots = new Map(expected.map((slot) => [placeOf(slot), slot]));
  const gonePlaces = new Set(gone.map(placeOf));
  const automatic = doses.filter((dose): dose is AutomaticDose => dose.autoLogSlot !== undefined);
  const untouched = automatic.filter(({ isUntouched }) => isUntouched);
  const isGone = (dose: AutomaticDose) => {
    const place = placeOf(dose.autoLogSlot);
    return gonePlaces.has(place) && !isAsPlanned(plan, place, dose, dose.route);
  };

  // What the person has made of a dose that isn't due any more stands for another one.
  const freed = automatic.filter(({ isUntouched, autoLogSlot }) => {
    const place = placeOf(autoLogSlot);
    return !isUntouched && gonePlaces.has(place) && !slots.has(place);
  });
  const free = new Set(freed.map(({ id }) => id));
  const byPerson = doses
    .filter(({ isUntouched }) => !isUntouched)
    .map((dose) => (free.has(dose.id) ? { ...dose, autoLogSlot: undefined } : dose));
  const kept = untouched.filter((dose) => !isGone(dose));
  const { doseOf, lastBefore } = coverSlotsOf(episodes, expected, byPerson, kept);

  const goneDays = new Set(gone.map(({ epochDay }) => epochDay));
  const isNearGone = ({ epochDay, tolerance }: ExpectedDose) =>
    Array.from({ length: 2 * tolerance + 1 }, (_, index) => epochDay - tolerance + index).some(
      (day) => goneDays.has(day),
    );
  /**
   * The person had logged it before the schedule did, but for a dose that isn't due any more, or on another
   * device. Where one device had both, they wanted them so.
   */
  const isReplaced = ({ id }: StoredDose, slot: ExpectedDose) => {
    const by = doseOf(slot);
    if (!by) return false;
    if (free.has(by.id)) return true;
    const lastDay = slot.epochDay + slot.tolerance;
    const isInTime = by.updatedAt < timestampOfDayAndTime(lastDay + 1, `${DAY_ENDS_AT_HOUR}:00`);
    const [device, byDevice] = [onlyOn.get(id), onlyOn.get(by.id)];
    if (device && byDevice) return device !== byDevice;
    return isInTime && (device !== undefined || byDevice !== undefined || isNearGone(slot));
  };
  const removed = untouched.filter((dose) => {
    const slot = slots.get(placeOf(dose.autoLogSlot));
    const isEarly = slot ? !isOver(slot, openDay) : dose.autoLogSlot.epochDay > openDay;
    return isGone(dose) || isEarly || (slot && isReplaced(dose, slot));
  });

  const removedIds = new Set(removed.map(({ id }) => id));
  const taken = new Set(
    automatic
      .filter(({ id }) => !removedIds.has(id))
      .map(({ autoLogSlot }) => placeOf(autoLogSlot)),
  );
  const changed = new Set([...come, ...gone].map(placeOf));
  const missing = expected.filter(
    (slot) =>
      changed.has(placeOf(slot)) &&
      plan.has(placeOf(slot)) &&
      !taken.has(placeOf(slot)) &&
      isPositiveAmount(slot.amount.dose) &&
      !doseOf(slot) &&
      !lastBefore(slot),
  );
  return { removed, freed, missing };
};
