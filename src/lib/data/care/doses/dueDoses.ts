/**
 * What a change of the plan changes in the log. Doses are written or taken back only where the plan differs from
 * the one before, so old doses stay as the person knows them. A dose that the person has changed is theirs, and
 * stays, too.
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
  /** Doses of the plan that the person has deleted since. */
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

/** The doses of a plan that the other plan lacks, or has with another amount or route. */
const findNew = (plan: Plan, other: Plan): readonly ExpectedDose[] =>
  [...plan].flatMap(([place, dose]) =>
    isAsPlanned(other, place, dose.amount, dose.route) ? [] : [dose],
  );

export interface PlanChange {
  readonly plan: Plan;
  /** Doses that aren't due any more, or are due with another amount or route. */
  readonly gone: readonly ExpectedDose[];
  /** Doses that have become due. */
  readonly come: readonly ExpectedDose[];
  /** The first day with a change. */
  readonly firstDay: EpochDay;
}

export const comparePlans = (
  before: Known,
  now: Known,
  /** What another device knew, for a merge. */
  theirs?: Known,
): PlanChange => {
  const others = theirs ? [before, theirs] : [before];
  const days = others.flatMap(({ words, openDay, deleted = [] }) => [
    openDay,
    firstDayOfNews(words, now.words),
    ...deleted.map(({ epochDay }) => epochDay),
  ]);
  // A dose may come a week late, and two raises soon after each other may each have put one off.
  const from = Math.min(now.openDay, ...days) - 3 * MOST_DAYS_LATE;
  const plan = planDoses(now, from);
  const known = others.map((one) => planDoses(one, from));
  const gone = known.flatMap((one) => findNew(one, plan));
  // A dose that was due by either plan is in that device's log already, or another dose covered it.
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
  /** Doses that the person has changed, and that no schedule asks for any more. */
  readonly freed: readonly StoredDose[];
  readonly missing: readonly ExpectedDose[];
}

export const compareWithLog = (
  { plan, gone, come }: Omit<PlanChange, 'firstDay'>,
  openDay: EpochDay,
  /** All expected doses near the changes, in the order of their regimens. */
  expected: readonly ExpectedDose[],
  doses: readonly StoredDose[],
  episodes: readonly RegimenEpisode[],
  /** The doses that only one of two devices has, by id. */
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

  // If a dose isn't due any more that the person has changed, it may cover another expected dose.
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
   * The person had logged this dose before the schedule did. That dose covered an expected one that isn't due any
   * more, or it was logged on the other device. Where one device had both doses, the person wanted both.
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
