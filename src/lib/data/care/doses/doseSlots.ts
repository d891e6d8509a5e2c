/**
 * Which logged dose covers which expected one, by the schedules as they are now: so the screens know what is still
 * to be taken. What a schedule has to log by itself, `dosePlan.ts` tells.
 */
import { rangeContainsDay, type DaySpan } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { startOfDayTimestamp, type EpochDay, type WallTime } from '../../rules/epochDay.ts';
import {
  coverSlots,
  doseDistance,
  lastDosesBefore,
  mayBelong,
  minutesLate,
  OWN_TIME,
} from './doseCover.ts';
import {
  expectedSlots,
  firstSlotDay,
  isDailySchedule,
  isDayOff,
  isTooSoonAfter,
  largestSlotTolerance,
  scheduleTolerance,
  type DoseAmount,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from './doseSchedule.ts';
import {
  episodesActiveAt,
  episodesForDose,
  episodesOnDay,
  hasRouteOf,
  isRaiseOf,
  resolveDoseDrug,
  type RegimenEpisode,
} from './regimenEpisode.ts';
import { wallTimeOf, type DoseEvent } from './doseEvent.ts';

export interface SlotRow {
  readonly slot: DoseSlot;
  readonly dose: DoseEvent | null;
}

export interface SlotAssignment {
  readonly rows: readonly SlotRow[];
  /** Doses that cover no slot, by time. */
  readonly unmatched: readonly DoseEvent[];
}

export type DoseComparison =
  | { readonly reason: 'multipleEpisodes' | 'noEpisode' }
  | { readonly reason: 'noSchedule'; readonly activeEpisode: RegimenEpisode }
  | {
      readonly reason: null;
      readonly activeEpisode: RegimenEpisode;
      readonly schedule: DoseSchedule;
      readonly pauses: readonly DosePause[];
      readonly comparison: SlotAssignment;
    };

export const isPaused = (pauses: readonly DosePause[], day: EpochDay) =>
  pauses.some((pause) => rangeContainsDay(pause, day));

/** The pause of a regimen that holds on a day. */
export const findPause = (
  pauses: readonly DosePause[],
  { id }: Pick<RegimenEpisode, 'id'>,
  day: EpochDay,
) => pauses.find((pause) => pause.episodeId === id && rangeContainsDay(pause, day));

/** An expected dose. Those of several regimens compete for the logged doses. */
interface RegimenSlot extends DoseSlot {
  readonly episodeId?: string;
  readonly schedule?: DoseSchedule;
  /** By how many days a dose may be early or late. */
  readonly tolerance: number;
  /** Whether no dose was due on the day on which this one was taken. */
  isFromDayOff?(dose: DoseEvent, day: EpochDay): boolean;
}

const coverExpected = (
  slots: readonly RegimenSlot[],
  doses: readonly DoseEvent[],
  isOf: (dose: DoseEvent, slot: RegimenSlot) => boolean = () => true,
) => {
  const times = new Map(doses.map((dose) => [dose, wallTimeOf(dose)]));
  return coverSlots(slots, doses, {
    reach: slots.reduce((most, { tolerance }) => Math.max(most, tolerance), 0) + 1,
    dayOf: (dose) => (dose.autoLogSlot ?? dose.reminderSlot)?.epochDay ?? times.get(dose)!.day,
    distance(slot, dose) {
      const { autoLogSlot, reminderSlot, source } = dose;
      const own = autoLogSlot ?? reminderSlot;
      const isOwn =
        own?.epochDay === slot.epochDay &&
        own.indexInDay === slot.indexInDay &&
        (slot.episodeId ?? own.episodeId) === own.episodeId;
      if (autoLogSlot) return isOwn && source === 'schedule' ? OWN_TIME : undefined;
      if (isOwn) return OWN_TIME;
      const at = times.get(dose)!;
      const how = slot.isFromDayOff?.(dose, at.day) ? 'fromDayOff' : 'usual';
      const fits = mayBelong(slot, at, slot.tolerance, how) && isOf(dose, slot);
      if (!fits) return undefined;
      // Until late at night, a tablet is rather yesterday's than tomorrow's, unless the schedule logs by itself.
      const isAhead =
        how === 'fromDayOff' &&
        slot.tolerance === 0 &&
        slot.epochDay > at.day &&
        slot.schedule?.autoLogFromEpochDay === null;
      return doseDistance(slot, at) * (isAhead ? 2 : 1);
    },
  });
};

/**
 * Doses that a schedule wrote go to their own slot, the others to the nearest one that they may belong
 * to. Whether a dose was skipped plays no part.
 */
export const assignDosesToSlots = (
  slots: readonly DoseSlot[],
  doses: readonly DoseEvent[],
  pauses: readonly DosePause[],
  tolerance = 0,
  episodeId?: string,
): SlotAssignment => {
  const expected = slots
    .filter(({ epochDay }) => !isPaused(pauses, epochDay))
    .map((slot): RegimenSlot => ({ ...slot, episodeId, tolerance }));
  const byTime = doses.toSorted((a, b) => a.timestamp - b.timestamp);
  const cover = coverExpected(expected, byTime);
  return {
    rows: expected.map((slot) => ({ slot, dose: cover.doseOf(slot) })),
    unmatched: byTime.filter((dose) => !cover.slotOf(dose)),
  };
};

/** Doses beyond a span may cover slots in it, and slots beyond it compete for its doses. */
const MARGIN_DAYS = 3;

/** The days whose doses tell what covers the slots of a span. */
export const daysAround = (
  { fromEpochDay, toEpochDay }: DaySpan,
  schedules: readonly DoseSchedule[],
): DaySpan => {
  const margin = 2 * largestSlotTolerance(schedules) + MARGIN_DAYS;
  return { fromEpochDay: fromEpochDay - margin, toEpochDay: toEpochDay + margin };
};

/** A regimen's last day, or the day before if another regimen takes over on it. */
const lastOwnDay = (episode: RegimenEpisode, episodes: readonly RegimenEpisode[]) => {
  const { endEpochDay: end } = episode;
  if (end === null) return Infinity;
  return episodesOnDay(episodes, end).includes(episode) ? end : end - 1;
};

/** Which regimens of a day a dose may be of: worked out once for all doses of a drug and route. */
const makeEpisodeFinder = (episodes: readonly RegimenEpisode[]) => {
  const known = new Map<string, Map<EpochDay, readonly string[]>>();
  return (dose: DoseEvent, day: EpochDay) => {
    const key = `${dose.route} ${dose.drug ?? ''}`;
    const days = known.get(key) ?? new Map<EpochDay, readonly string[]>();
    const found = days.get(day) ?? episodesForDose(episodes, dose, day).map(({ id }) => id);
    known.set(key, days.set(day, found));
    return found;
  };
};

interface ScheduledSlot extends DoseSlot {
  readonly episodeId: string;
  readonly schedule: DoseSchedule;
  readonly tolerance: number;
}

/**
 * Finds which dose covers which slot, over all given regimens.
 */
export const coverSlotsOf = <Slot extends ScheduledSlot, Dose extends DoseEvent>(
  episodes: readonly RegimenEpisode[],
  slots: readonly Slot[],
  doses: readonly Dose[],
  /** Doses that are known to cover other slots. */
  settled: readonly Dose[] = [],
) => {
  const episodesOf = makeEpisodeFinder(episodes);
  const regimens = new Map(episodes.map((episode) => [episode.id, episode]));
  const isFromDayOff = ({ episodeId, schedule }: Slot, dose: DoseEvent, day: EpochDay) => {
    const running = episodesOf(dose, day);
    const isOfNext = running.length > 0 && !running.includes(episodeId);
    return (
      !isOfNext &&
      isDayOff(schedule, regimens.get(episodeId)!.startEpochDay, day) &&
      // By a new rhythm, that day may have a dose of its own.
      !slots.some((slot) => slot.episodeId === episodeId && slot.epochDay === day)
    );
  };
  const asked = new Map(
    slots.map((slot) => [
      slot,
      {
        ...slot,
        // Without amounts of its own, a schedule goes by the regimen's dose.
        amount: slot.amount ?? regimens.get(slot.episodeId)!,
        isFromDayOff: (dose: DoseEvent, day: EpochDay) => isFromDayOff(slot, dose, day),
      },
    ]),
  );
  const slotOf = new Map([...asked].map(([slot, one]) => [one as RegimenSlot, slot]));
  // A dose without a name is of the only drug that was taken then.
  const named = new Map(
    doses
      .toSorted((a, b) => a.timestamp - b.timestamp || (a.id < b.id ? -1 : 1))
      .map((dose) => [
        dose,
        dose.drug ? dose : { ...dose, drug: resolveDoseDrug(episodes, dose).drug },
      ]),
  );
  const original = new Map([...named].map(([dose, one]) => [one as DoseEvent, dose]));
  /** On the day of a raised dose, nobody takes one of the old regimen late. */
  const isReplaced = ({ episodeId, epochDay, tolerance }: RegimenSlot, day: EpochDay) =>
    tolerance > 0 &&
    epochDay < day &&
    slots.some(
      (slot) =>
        slot.epochDay === day &&
        isRaiseOf(regimens.get(slot.episodeId)!, regimens.get(episodeId!)!),
    );
  const isOf = (dose: DoseEvent, slot: RegimenSlot) => {
    if (isReplaced(slot, wallTimeOf(dose).day)) return false;
    const { episodeId, epochDay, amount } = slot;
    const running = episodesOf(dose, epochDay);
    // On the day on which a second drug is added, a dose without a name may be of either: the amount tells.
    const isOfAmount = amount?.dose === dose.dose && amount.doseUnit === dose.doseUnit;
    return running.includes(episodeId!) || (running.length === 0 && !dose.drug && isOfAmount);
  };
  const cover = coverExpected([...asked.values()], [...named.values()], isOf);
  const coveredBy = (dose: Dose) => slotOf.get(cover.slotOf(named.get(dose)!)!);
  const doseOf = (slot: Slot) => original.get(cover.doseOf(asked.get(slot)!)!) ?? null;

  /** A new regimen's first dose isn't due while the last one of the regimen before still has its time. */
  const lastBefore = (slot: Slot): Dose | null => {
    const { episodeId, schedule, epochDay, indexInDay, tolerance } = slot;
    const episode = regimens.get(episodeId)!;
    if (epochDay !== firstSlotDay(schedule, episode)) return null;
    const running = episodesOnDay(episodes, epochDay).map(({ id }) => id);
    const all = [...named.keys(), ...settled];
    const last = lastDosesBefore(all, epochDay, tolerance, (dose) => {
      const owner =
        dose.autoLogSlot?.episodeId ?? (named.has(dose) ? coveredBy(dose)?.episodeId : undefined);
      const drug = named.get(dose)?.drug ?? dose.drug;
      const isOfDrug = !drug || sameDrug(drug, episode.drug);
      if (!isOfDrug || !hasRouteOf(episode, dose)) return false;
      if (owner === undefined) return true;
      const before = slots.find((one) => one.episodeId === owner);
      const day = { epochDay: wallTimeOf(dose).day, tolerance: before?.tolerance ?? tolerance };
      return !running.includes(owner) && isTooSoonAfter(day, slot);
    });
    return last[indexInDay] ?? null;
  };
  return { doseOf, coveredBy, lastBefore };
};

/**
 * The slots of one schedule over some days, each with its dose. The other `schedules` of the drug compete for the
 * doses, since one may be the last dose of the regimen before.
 */
export const matchDosesToSlots = (
  episodes: readonly RegimenEpisode[],
  doses: readonly DoseEvent[],
  schedule: DoseSchedule,
  pauses: readonly DosePause[],
  from: EpochDay,
  to: EpochDay,
  schedules: readonly DoseSchedule[] = [],
): SlotAssignment => {
  const episode = episodes.find(({ id }) => id === schedule.episodeId);
  if (!episode) return { rows: [], unmatched: [] };
  const isOfDrug = ({ drug }: { readonly drug: string | null }) =>
    drug === null || sameDrug(drug, episode.drug);
  const others = schedules.filter(({ episodeId }) => episodeId !== episode.id);
  const span = daysAround({ fromEpochDay: from, toEpochDay: to }, [schedule, ...others]);
  // Where a dose fits two regimens alike, it must be the same one's for whoever asks.
  const competing = [schedule, ...others].sort((a, b) => (a.episodeId < b.episodeId ? -1 : 1));
  const slots = competing.flatMap((one): ScheduledSlot[] => {
    const { episodeId } = one;
    const regimen = episodes.find(({ id }) => id === episodeId);
    if (!regimen || !isOfDrug(regimen)) return [];
    const last = Math.min(span.toEpochDay, lastOwnDay(regimen, episodes));
    const own = pauses.filter((pause) => pause.episodeId === episodeId);
    const tolerance = scheduleTolerance(one);
    return expectedSlots(one, regimen.startEpochDay, span.fromEpochDay, last)
      .filter(({ epochDay }) => !isPaused(own, epochDay))
      .map((slot) => ({ ...slot, episodeId, schedule: one, tolerance }));
  });

  const dayOf = (dose: DoseEvent) => dose.autoLogSlot?.epochDay ?? wallTimeOf(dose).day;
  const near = doses
    .filter((dose) => isOfDrug(dose) || dose.autoLogSlot)
    .filter((dose) => dayOf(dose) >= span.fromEpochDay && dayOf(dose) <= span.toEpochDay)
    .sort((a, b) => a.timestamp - b.timestamp);
  const episodeOf = ({ episodeId }: ScheduledSlot) => episodes.find(({ id }) => id === episodeId)!;
  const all = coverSlotsOf(episodes, slots, near);
  /** The regimen before logs a dose right before by itself, unless the person has skipped that one. */
  const isTooSoon = (slot: ScheduledSlot): boolean =>
    slot.tolerance > 0 &&
    slots.some(
      (last) =>
        last.indexInDay === slot.indexInDay &&
        isTooSoonAfter(last, slot) &&
        last.epochDay >= (last.schedule.autoLogFromEpochDay ?? Infinity) &&
        last.epochDay !== last.schedule.endedOn &&
        isRaiseOf(episodeOf(slot), episodeOf(last)) &&
        all.doseOf(last)?.status !== 'skipped' &&
        !isTooSoon(last),
    );
  const due = slots.filter((slot) => !isTooSoon(slot));
  const { doseOf, coveredBy, lastBefore } =
    due.length === slots.length ? all : coverSlotsOf(episodes, due, near);

  const within = (day: EpochDay) => day >= from && day <= to;
  const isOwn = (dose: DoseEvent) =>
    dose.autoLogSlot
      ? dose.autoLogSlot.episodeId === episode.id &&
        rangeContainsDay(episode, dose.autoLogSlot.epochDay)
      : episodesForDose(episodes, dose, dayOf(dose)).includes(episode);
  return {
    rows: slots
      .filter(({ episodeId, epochDay }) => episodeId === episode.id && within(epochDay))
      .map((slot) => ({ slot, dose: doseOf(slot) ?? lastBefore(slot) }))
      .filter(({ slot, dose }) => dose || due.includes(slot)),
    unmatched: near.filter((dose) => !coveredBy(dose) && within(dayOf(dose)) && isOwn(dose)),
  };
};

/** Taken long before its time, a dose is rather the one before. */
const isItsTime = ({ slot }: SlotRow, before: SlotRow | undefined, at: WallTime) =>
  -minutesLate(slot, at) <= (slot.minute - (before?.slot.minute ?? 0)) / 4;

/** How many doses of a day are over once one was logged, whether it covers this slot or was a late one before it. */
const countOver = (row: SlotRow, before: SlotRow | undefined) =>
  row.dose ? row.slot.indexInDay + Number(isItsTime(row, before, wallTimeOf(row.dose))) : 0;

/**
 * The doses that the person still has to take. Whoever has logged the evening's tablet has forgotten the morning's,
 * and mustn't be asked for another one. `now` tells which one to take at this moment: morning and evening may have
 * other amounts.
 */
export const dosesToTake = (
  rows: readonly SlotRow[],
  schedule: DoseSchedule,
  now?: WallTime,
): DoseSlot[] => {
  const asked = rows.filter(({ slot }) => slot.epochDay !== schedule.stoppedOn);
  // Two patches for some days are changed together: the first one logged leaves the other.
  if (!isDailySchedule(schedule)) {
    return asked.filter(({ dose }) => dose === null).map(({ slot }) => slot);
  }
  return [...Map.groupBy(asked, ({ slot }) => slot.epochDay)].flatMap(([day, ofDay]) => {
    const open = ofDay.filter(({ dose }) => dose === null).map(({ slot }) => slot);
    const isNow = (row: SlotRow, place: number) =>
      day === now?.day && isItsTime(row, ofDay[place - 1], now);
    const over = Math.max(
      ofDay.findLastIndex(isNow),
      ...ofDay.map((row, place) => countOver(row, ofDay[place - 1])),
    );
    const forgotten = over - (ofDay.length - open.length);
    return open.slice(Math.max(0, forgotten));
  });
};

export const compareScheduleWithDoses = (
  episodes: readonly RegimenEpisode[],
  doses: readonly DoseEvent[],
  schedules: readonly DoseSchedule[],
  pauses: readonly DosePause[],
  { fromEpochDay, toEpochDay, drug }: DaySpan & { readonly drug?: string | null },
): DoseComparison => {
  const active = episodesActiveAt(episodes, startOfDayTimestamp(toEpochDay));
  const ofDrug = drug ? active.filter((episode) => sameDrug(episode.drug, drug)) : [];
  const [activeEpisode, ...others] = ofDrug.length > 0 ? ofDrug : active;
  if (others.length > 0) return { reason: 'multipleEpisodes' };
  if (!activeEpisode) return { reason: 'noEpisode' };
  const schedule = schedules.find(({ episodeId }) => episodeId === activeEpisode.id);
  if (!schedule) return { reason: 'noSchedule', activeEpisode };
  return {
    reason: null,
    activeEpisode,
    schedule,
    pauses: pauses.filter(({ episodeId }) => episodeId === activeEpisode.id),
    comparison: matchDosesToSlots(
      episodes,
      doses,
      schedule,
      pauses,
      fromEpochDay,
      toEpochDay,
      schedules,
    ),
  };
};

/** How far the nearest slot is that no dose covers yet; null when none is near. */
const openSlotDistance = ({ rows }: SlotAssignment, day: EpochDay): number | null => {
  const distances = rows
    .filter(({ dose }) => dose === null)
    .map(({ slot }) => Math.abs(slot.epochDay - day));
  return distances.length > 0 ? Math.min(...distances) : null;
};

/** Of several episodes, the one whose next open slot is clearly the nearest. */
export const chooseEpisodeForDose = (
  episodes: readonly RegimenEpisode[],
  candidates: readonly RegimenEpisode[],
  schedules: readonly DoseSchedule[],
  pauses: readonly DosePause[],
  doses: readonly DoseEvent[],
  day: EpochDay,
  windowLimit: number,
): RegimenEpisode | null => {
  if (candidates.length <= 1) return candidates[0] ?? null;
  const ranked = candidates.flatMap((episode) => {
    const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
    if (!schedule) return [];
    const { recurrence } = schedule;
    const period = recurrence.kind === 'everyNDays' ? Math.max(1, recurrence.everyNDays) : 7;
    const half = Math.min(period, windowLimit);
    const [from, to] = [day - half, day + half];
    const distance = openSlotDistance(
      matchDosesToSlots(episodes, doses, schedule, pauses, from, to, schedules),
      day,
    );
    return distance === null ? [] : [{ episode, distance }];
  });
  const smallest = Math.min(...ranked.map(({ distance }) => distance));
  const nearest = ranked.filter(({ distance }) => distance === smallest);
  return nearest.length === 1 ? nearest[0].episode : null;
};

export interface DueDoseSlot {
  readonly episodeId: string;
  readonly drug: string;
  readonly amount: DoseAmount | null;
  readonly indexInDay: number;
  readonly dosesPerDay: number;
}

/** The doses that are due and not logged. Without daily schedules, whose doses are due every day. */
export const doseSlotsDueOnDay = (
  episodes: readonly RegimenEpisode[],
  schedules: readonly DoseSchedule[],
  pauses: readonly DosePause[],
  doses: readonly DoseEvent[],
  day: EpochDay,
): DueDoseSlot[] =>
  episodesActiveAt(episodes, startOfDayTimestamp(day)).flatMap((episode) => {
    const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
    if (!schedule || isDailySchedule(schedule)) return [];
    return matchDosesToSlots(episodes, doses, schedule, pauses, day, day, schedules)
      .rows.filter(({ dose }) => dose === null)
      .map(({ slot: { amount, indexInDay } }) => ({
        episodeId: episode.id,
        drug: episode.drug,
        amount,
        indexInDay,
        dosesPerDay: schedule.dosesPerDay,
      }));
  });

export const lastMissedSlot = ({ rows }: SlotAssignment, day: EpochDay): SlotRow | null => {
  const missed = rows.filter(({ slot, dose }) => dose === null && slot.epochDay < day);
  const latest = Math.max(...missed.map(({ slot }) => slot.epochDay));
  return missed.find(({ slot }) => slot.epochDay === latest) ?? null;
};

/** The slot that a dose taken at a moment would cover; null when none is open. */
export const openSlotAt = (
  { rows }: SlotAssignment,
  schedule: DoseSchedule,
  at: WallTime,
): DoseSlot | null => {
  const open = rows
    .filter(({ dose }) => dose === null)
    .map(({ slot }) => slot)
    .filter((slot) => mayBelong(slot, at, scheduleTolerance(schedule)))
    .sort((a, b) => doseDistance(a, at) - doseDistance(b, at));
  return open[0] ?? null;
};
