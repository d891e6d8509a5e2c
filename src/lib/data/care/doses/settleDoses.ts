/**
 * Automatic logging: which expected doses the journal writes down by itself.
 *
 * Everything is decided once, by what holds at that moment, so that no later change can add, double
 * or alter a dose of a day that lies behind. `settleDoses` decides. It runs at every start, and
 * before anything changes that it goes by: a regimen, a schedule, a pause, the time zone.
 *
 * 1. A day lasts until 04:00 of the next one. When it has ended, the schedules owe its doses.
 * 2. Every logged dose counts for one day, as `doseCover` finds it, and goes on counting for that day.
 * 3. An owed dose that no logged one covers is written once it can't come late any more.
 *
 * What the next run must know of this one is `Settled`. Only deleting a dose that a schedule wrote
 * makes it owed again.
 */
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { clockOfZone, type EpochDay, type WallTime } from '../../rules/epochDay.ts';
import { isPositiveAmount } from '../../tables/validation.ts';
import { matchRoute, type RouteOption } from './doseRoutes.ts';
import {
  DAY_ENDS_AT_HOUR,
  dueMinutes,
  expectedSlots,
  firstSlotDay,
  isDayOff,
  largestSlotTolerance,
  scheduleTolerance,
  type DoseAmount,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from './doseSchedule.ts';
import { coverSlots, doseDistance, lastDosesBefore, mayBelong, OWN_TIME } from './doseCover.ts';
import { episodesOnDay, type RegimenEpisode } from './regimenEpisode.ts';
import type { DoseEvent } from './doseEvent.ts';

/** For so many days at least, it is remembered what a dose counted for. */
const REMEMBERED_DAYS = 14;
/** And of so many doses, however long ago they seem: the clock may be ahead. */
const REMEMBERED_DOSES = 60;

/** In minutes, more than any dose is from its time. */
const FARTHEST = 1e6;

/** An expected dose, with all that it would be logged with. */
export interface OwedDose extends Omit<DoseSlot, 'minute'> {
  /** After midnight, when it is due; unknown for one that was deleted. */
  readonly minute?: number;
  /** Of a dose that was logged before, and deleted. */
  readonly id?: string;
  /** The person had never changed that one. */
  readonly wasUntouched?: boolean;
  readonly episodeId: string;
  readonly amount: DoseAmount;
  readonly drug: string;
  readonly route: string;
  readonly dosesPerDay: number;
  /** By how many days it may be early or late. */
  readonly tolerance: number;
}

interface CountedDose {
  readonly timestamp: number;
  /** What the clocks showed then; older releases didn't remember it. */
  readonly at?: WallTime;
  readonly day: EpochDay;
  /** The regimen whose dose it covered; null when it covered none. */
  readonly episodeId: string | null;
  /** By how many days the dose that it covered might have been early or late. */
  readonly tolerance?: number;
  /** The deleted dose that it stands for. */
  readonly deletedId?: string;
  readonly drug: string | null;
  /** The drug as the dose itself names it. */
  readonly named: string | null;
}

export interface Settled {
  /** By its clocks the days were told. */
  readonly zone: string;
  /** The day that hadn't ended yet. */
  readonly openDay: EpochDay;
  /** For each regimen the first day whose doses weren't owed yet. */
  readonly from: Readonly<Record<string, EpochDay>>;
  /** What could still come late. */
  readonly owed: readonly OwedDose[];
  readonly counted: Readonly<Record<string, CountedDose>>;
  /** The last ones that weren't logged as their time was over. A clock that was ahead may have said so. */
  readonly covered?: readonly OwedDose[];
  /** The last ones, up to the days before they were deleted. The person may add them once more. */
  readonly deletedPauses?: readonly DosePause[];
  /** When this device last decided, on each of the days before. */
  readonly lookedAt?: readonly number[];
}

/** Also of what was covered: once a clock that was ahead is right again, it may be owed anew. */
export const changeOwed = (
  { owed, covered = [] }: Pick<Settled, 'owed' | 'covered'>,
  change: (doses: readonly OwedDose[]) => readonly OwedDose[],
) => ({ owed: change(owed), covered: change(covered) });

export interface Regimen {
  readonly episodes: readonly RegimenEpisode[];
  /** Those that log their doses. */
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
}

export interface DoseClock {
  readonly zone: string;
  readonly today: EpochDay;
  /** At night this is yesterday. */
  readonly openDay: EpochDay;
  read(timestamp: number): WallTime;
}

export const doseClock = (now: number, zone: string): DoseClock => {
  const read = clockOfZone(zone);
  const { day, hour } = read(now);
  return { zone, read, today: day, openDay: hour < DAY_ENDS_AT_HOUR ? day - 1 : day };
};

const firstRememberedDay = ({ schedules }: Regimen, { openDay }: DoseClock) =>
  openDay - REMEMBERED_DAYS - 3 * largestSlotTolerance(schedules);

/** All doses from this day on take part. */
export const firstDayToSettle = (
  { from, owed }: Settled,
  regimen: Regimen,
  deleted: readonly OwedDose[],
  clock: DoseClock,
): EpochDay => {
  const days = [
    ...[...owed, ...deleted].map(({ epochDay }) => epochDay),
    ...regimen.schedules.map(({ episodeId }) => from[episodeId]),
  ];
  const reach = largestSlotTolerance(regimen.schedules) + 1;
  return Math.min(firstRememberedDay(regimen, clock), ...days.map((day) => day - reach));
};

export const settleDoses = (
  before: Settled,
  regimen: Regimen,
  doses: readonly DoseEvent[],
  /** What schedules had written, and the person deleted since. */
  deleted: readonly OwedDose[],
  clock: DoseClock,
  options: readonly RouteOption[],
): { due: OwedDose[]; ahead: OwedDose[]; settled: Settled } => {
  const { schedules } = regimen;
  const { openDay, today } = clock;
  const hasEnded = ({ epochDay }: OwedDose) => epochDay < openDay;
  const isOver = ({ id, epochDay, tolerance }: OwedDose) =>
    epochDay + (id === undefined ? tolerance : 0) < openDay;
  const holds = (dose: OwedDose) => isStillExpected(dose, regimen);
  const late = before.owed.filter(holds);
  const expect = (schedule: DoseSchedule, from: EpochDay, to: EpochDay) =>
    expectedDoses(schedule, regimen, from, to, options).filter(holds);

  const firstDayOf = ({ episodeId, autoLogFromEpochDay }: DoseSchedule) =>
    Math.max(before.from[episodeId], autoLogFromEpochDay!);
  const expected = schedules.flatMap((schedule) => {
    const from = firstDayOf(schedule);
    // Early doses count for days that are still to come.
    const doses = expect(schedule, from, today + scheduleTolerance(schedule));
    // A new rhythm asks for none beside one of the old rhythm that may still come late.
    return doses.filter((dose) => !late.some((one) => isNextTo(one, dose)));
  });
  // Who ends a regimen logs its last day themselves: those doses aren't late ones of the day before.
  const leftToPerson = schedules.flatMap((schedule) => {
    const day = firstDayOf(schedule) - 1;
    return day >= before.openDay ? expect(schedule, day, day) : [];
  });
  // What else was expected on the day of a deleted dose has been decided, and keeps what covers it.
  const besides = schedules.flatMap((schedule) => {
    const own = deleted.filter(({ episodeId }) => episodeId === schedule.episodeId);
    const isDeleted = (dose: OwedDose) =>
      own.some((one) => one.epochDay === dose.epochDay && one.indexInDay === dose.indexInDay);
    const days = [...new Set(own.map(({ epochDay }) => epochDay))];
    return days.flatMap((day) => expect(schedule, day, day)).filter((dose) => !isDeleted(dose));
  });
  const { isCovered, counted } = countDoses(
    before,
    regimen,
    [...late, ...leftToPerson, ...expected, ...besides, ...deleted.filter(holds)],
    doses,
    clock,
    options,
  );

  const owed = [...before.owed, ...expected.filter(hasEnded), ...deleted];
  const due = owed.filter(
    (dose) => isOver(dose) && holds(dose) && !isCovered(dose) && isPositiveAmount(dose.amount.dose),
  );
  const covered = owed.filter((dose) => isOver(dose) && (!holds(dose) || isCovered(dose)));
  const from = Object.entries(before.from).map(([id, day]) => [id, Math.max(day, openDay)]);
  return {
    due,
    ahead: expected.filter((dose) => !hasEnded(dose)),
    settled: {
      ...before,
      zone: clock.zone,
      openDay: Math.max(before.openDay, openDay),
      from: Object.fromEntries(from),
      owed: owed.filter((dose) => !isOver(dose)),
      counted,
      covered: [...(before.covered ?? []), ...covered].slice(-REMEMBERED_DOSES),
    },
  };
};

/** Doses of one rhythm are never so near to each other. */
export const isNextTo = (
  one: OwedDose,
  other: Pick<OwedDose, 'episodeId' | 'epochDay' | 'tolerance'>,
) => {
  const distance = Math.abs(one.epochDay - other.epochDay);
  return (
    one.episodeId === other.episodeId &&
    distance > 0 &&
    distance <= Math.min(one.tolerance, other.tolerance)
  );
};

export const isStillExpected = ({ episodeId, epochDay }: OwedDose, { episodes, pauses }: Regimen) =>
  episodesOnDay(episodes, epochDay).some(({ id }) => id === episodeId) &&
  !pauses.some((pause) => pause.episodeId === episodeId && rangeContainsDay(pause, epochDay));

export const expectedDoses = (
  schedule: DoseSchedule,
  { episodes }: Regimen,
  from: EpochDay,
  to: EpochDay,
  options: readonly RouteOption[],
): OwedDose[] => {
  const episode = episodes.find(({ id }) => id === schedule.episodeId);
  const route = episode && matchRoute(episode.route, options);
  if (!route) return [];
  const { id: episodeId, startEpochDay, drug, dose, doseUnit } = episode;
  return expectedSlots(schedule, startEpochDay, from, to).map((slot) => ({
    ...slot,
    episodeId,
    amount: slot.amount ?? { dose, doseUnit },
    drug,
    route,
    dosesPerDay: schedule.dosesPerDay,
    tolerance: scheduleTolerance(schedule),
  }));
};

/** A logged dose, with its day and its drug as far as they are known. */
interface ReadDose extends DoseEvent {
  readonly day: EpochDay;
  /** Until its day has been decided, it may count for another one. */
  readonly isOpen: boolean;
  readonly at: WallTime;
  readonly named: string | null;
  readonly drug: string | null;
  /** The regimens of its drug on its day. */
  readonly running: readonly string[];
  /** Those of them that it can't belong to, since another one has its route. */
  readonly otherRoute: readonly string[];
  readonly counted: CountedDose | undefined;
}

const readDose = (
  dose: DoseEvent,
  before: Settled,
  { episodes }: Regimen,
  { read }: DoseClock,
  routeOf: ReadonlyMap<string, string | null>,
): ReadDose => {
  const shown = dose.takenAt ?? read(dose.timestamp);
  // A dose that the person gave another drug, or another day, is read anew.
  const memory = before.counted[dose.id];
  const known = memory?.named === dose.drug ? memory : undefined;
  const isUnmoved = known?.timestamp === dose.timestamp;
  const isOfDay = isUnmoved || read(known?.timestamp ?? 0).day === shown.day;
  const counted = isOfDay ? known : undefined;
  const isOpen = !counted || (counted.at !== undefined && counted.day >= before.openDay);
  const at = (isUnmoved && counted?.at) || shown;
  const day = counted?.day ?? shown.day;

  const active = episodesOnDay(episodes, day);
  const runningOf = (drug: string) => active.filter((episode) => sameDrug(episode.drug, drug));
  const isOnlyDrug = active.length > 0 && runningOf(active[0].drug).length === active.length;
  // The regimen may have got another name for its drug since.
  const regimenNow = episodes.find(({ id }) => id === known?.episodeId);
  const drug = regimenNow?.drug ?? known?.drug ?? dose.drug ?? (isOnlyDrug ? active[0].drug : null);
  const running = drug === null ? [] : runningOf(drug);
  const hasRoute = ({ id }: RegimenEpisode) => routeOf.get(id) === dose.route;
  const otherRoute = running.some(hasRoute) ? running.filter((one) => !hasRoute(one)) : [];
  return {
    ...dose,
    day,
    isOpen,
    at,
    named: dose.drug,
    drug,
    running: running.map(({ id }) => id),
    otherRoute: otherRoute.map(({ id }) => id),
    counted,
  };
};

/** Finds the day that each dose counts for, and the expected dose that it covers. */
const countDoses = (
  before: Settled,
  regimen: Regimen,
  expected: readonly OwedDose[],
  doses: readonly DoseEvent[],
  clock: DoseClock,
  options: readonly RouteOption[],
) => {
  const { episodes } = regimen;
  const drugOf = new Map(episodes.map(({ id, drug }) => [id, drug]));
  const routeOf = new Map(episodes.map(({ id, route }) => [id, matchRoute(route, options)]));
  const fits = ({ id, episodeId, drug, amount }: OwedDose, dose: ReadDose) => {
    // What covered another dose before can't stand for a deleted one.
    if (id && dose.counted?.episodeId && dose.counted.deletedId !== id) return false;
    if (dose.otherRoute.includes(episodeId)) return false;
    if (dose.drug === null) return amount.dose === dose.dose && amount.doseUnit === dose.doseUnit;
    // The drug's old name may still be meant, unless the dose is known to belong to a regimen.
    const names = [drugOf.get(episodeId)!, ...(dose.counted?.episodeId ? [] : [drug])];
    return names.some((name) => sameDrug(name, dose.drug!));
  };
  const farthest = expected.reduce((most, { tolerance }) => Math.max(most, tolerance), 0);

  const read = doses
    .toSorted((a, b) => a.timestamp - b.timestamp)
    .map((dose) => readDose(dose, before, regimen, clock, routeOf));
  const byPerson = read.filter(({ autoLogSlot }) => !autoLogSlot);
  // What covered a dose of a day that has been decided stays near that day, in a new rhythm too.
  const reachOf = ({ counted }: ReadDose) =>
    !counted?.episodeId || counted.day >= before.openDay ? Infinity : (counted.tolerance ?? 0);
  const planOf = (id: string) => ({
    schedule: regimen.schedules.find(({ episodeId }) => episodeId === id),
    episode: episodes.find((one) => one.id === id),
  });
  const isBetween = (id: string, day: EpochDay) => {
    const { schedule, episode } = planOf(id);
    return schedule && episode && isDayOff(schedule, episode.startEpochDay, day);
  };
  const timeOf = ({ epochDay, indexInDay, dosesPerDay, minute }: OwedDose) => ({
    epochDay,
    isOnlyOfDay: dosesPerDay === 1,
    minute: minute ?? dueMinutes({ dosesPerDay })[indexInDay],
  });

  const cover = coverSlots<OwedDose, ReadDose>(expected, read, {
    reach: farthest + 1,
    dayOf: ({ autoLogSlot, isOpen, at, day }) => autoLogSlot?.epochDay ?? (isOpen ? at.day : day),
    // Only a dose that covers nothing else can stand for a deleted one.
    isLast: ({ id }) => id !== undefined,
    distance(owed, dose, isLeft) {
      const { episodeId, epochDay, tolerance } = owed;
      const { autoLogSlot: own, isOpen, at, day, running } = dose;
      if (own) {
        const isOwn =
          dose.source === 'schedule' &&
          own.episodeId === episodeId &&
          own.epochDay === epochDay &&
          own.indexInDay === owed.indexInDay;
        return isOwn ? OWN_TIME : undefined;
      }
      if (!fits(owed, dose)) return undefined;
      const time = timeOf(owed);
      // The regimen's first day may have been corrected since to the one on which it was taken.
      const isKnown = dose.counted?.episodeId === episodeId;
      const isOfRegimen = isKnown || running.length === 0 || running.includes(episodeId);
      if (!isOpen) {
        const away = Math.abs(epochDay - day);
        const isNear = away <= Math.min(tolerance, reachOf(dose)) && isOfRegimen;
        return away === 0 || isNear ? away + doseDistance(time, at) / FARTHEST : undefined;
      }
      const isFromDayOff = isOfRegimen && isBetween(episodeId, at.day);
      const how = isFromDayOff ? 'fromDayOff' : isLeft ? 'leftOver' : 'usual';
      const isOfDay = mayBelong(time, at, 0, tolerance > 0 ? 'usual' : how);
      const isNear = mayBelong(time, at, tolerance) && isOfRegimen;
      return isOfDay || isNear ? doseDistance(time, at) : undefined;
    },
  });
  /** A new regimen's first dose, shortly after the last one of the regimen before. */
  const isTakenBefore = (owed: OwedDose) => {
    const { id, episodeId, epochDay, indexInDay, tolerance, drug, route } = owed;
    const { schedule, episode } = planOf(episodeId);
    const firstDay = schedule && episode && firstSlotDay(schedule, episode);
    // One that was logged before wasn't taken for that.
    if (firstDay !== epochDay || id !== undefined) return false;
    const running = episodesOnDay(episodes, epochDay).map(({ id }) => id);
    const last = lastDosesBefore(read, epochDay, tolerance, (dose) => {
      const covered = dose.autoLogSlot ?? cover.slotOf(dose) ?? dose.counted;
      const isOfOther = !covered?.episodeId || !running.includes(covered.episodeId);
      return isOfOther && dose.route === route && sameDrug(dose.drug ?? drug, drug);
    });
    return last.length > indexInDay;
  };

  const oldest = firstRememberedDay(regimen, clock);
  const counted = byPerson.map((dose): [string, CountedDose] => {
    const owed = cover.slotOf(dose);
    const { id, timestamp, named, at } = dose;
    const day = owed?.epochDay ?? dose.day;
    const { episodeId = null, tolerance } = owed ?? dose.counted ?? {};
    const deletedId = owed ? owed.id : dose.counted?.deletedId;
    const drug = dose.drug ?? owed?.drug ?? null;
    return [id, { timestamp, at, day, episodeId, tolerance, deletedId, drug, named }];
  });
  const remembered = Object.entries({ ...before.counted, ...Object.fromEntries(counted) })
    .toSorted(([, a], [, b]) => b.timestamp - a.timestamp)
    .filter(([, { day }], place) => day >= oldest || place < REMEMBERED_DOSES);
  return {
    isCovered: (dose: OwedDose) => cover.doseOf(dose) !== null || isTakenBefore(dose),
    counted: Object.fromEntries(remembered),
  };
};
