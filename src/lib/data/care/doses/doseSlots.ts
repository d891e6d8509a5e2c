/** Which logged dose covers which expected one. */
import { rangeContainsDay, type DaySpan } from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { startOfDayTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import {
  DAY_ENDS_AT_HOUR,
  expectedSlots,
  isDailySchedule,
  scheduleTolerance,
  type DoseAmount,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from './doseSchedule.ts';
import {
  episodesActiveAt,
  episodesOnDay,
  resolveDoseEpisode,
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

const isPaused = (pauses: readonly DosePause[], day: EpochDay) =>
  pauses.some((pause) => rangeContainsDay(pause, day));

const hasAmountOf = ({ amount }: DoseSlot, { dose, doseUnit }: DoseEvent) =>
  amount?.dose === dose && amount.doseUnit === doseUnit;

/** Lets doses cover slots, step by step: a dose covers one at most, and a slot is covered once. */
export const makeSlotCover = <Slot extends DoseSlot, Dose extends DoseEvent>(
  slots: readonly Slot[],
) => {
  const free = Map.groupBy(slots, ({ epochDay }) => epochDay);
  const doseOf = new Map<Slot, Dose>();
  const slotOf = new Map<Dose, Slot>();

  type Fits = (slot: Slot, dose: Dose) => boolean;
  const take = (dose: Dose, day: EpochDay, fits: Fits): boolean => {
    const ofDay = free.get(day) ?? [];
    const index = ofDay.findIndex((slot) => fits(slot, dose));
    if (index < 0) return false;
    const [slot] = ofDay.splice(index, 1);
    doseOf.set(slot, dose);
    slotOf.set(dose, slot);
    return true;
  };
  const takeOwnAmount = (dose: Dose, day: EpochDay, fits: Fits) =>
    take(dose, day, (slot) => hasAmountOf(slot, dose) && fits(slot, dose));
  const open = (doses: readonly Dose[]) => doses.filter((dose) => !slotOf.has(dose));

  return {
    doseOf: (slot: Slot) => doseOf.get(slot) ?? null,
    slotOf: (dose: Dose) => slotOf.get(dose) ?? null,

    /** Doses that a schedule wrote cover the very slot that they were written for. */
    coverOwn(doses: readonly Dose[], fits: Fits) {
      for (const dose of open(doses)) {
        const own = dose.source === 'schedule' ? dose.autoLogSlot : undefined;
        if (!own) continue;
        const isOwn: Fits = (slot) => slot.indexInDay === own.indexInDay && fits(slot, dose);
        take(dose, own.epochDay, isOwn);
      }
    },

    /** Of their day's slots, doses cover those of their own amount before any other. */
    coverDay(doses: readonly Dose[], dayOf: (dose: Dose) => EpochDay, fits: Fits) {
      for (const dose of open(doses)) takeOwnAmount(dose, dayOf(dose), fits);
      for (const dose of open(doses)) take(dose, dayOf(dose), fits);
    },

    /** Early and late doses cover the nearest slot; of two equally near ones the earlier. */
    coverNear(
      doses: readonly Dose[],
      dayOf: (dose: Dose) => EpochDay,
      farthest: number,
      fits: (slot: Slot, dose: Dose, distance: number) => boolean,
    ) {
      if (farthest < 1) return;
      // Not day by day: an interval may be as long as the person likes.
      const days = [...free.keys()].sort((a, b) => a - b);
      for (const dose of open(doses)) {
        const distanceTo = (day: EpochDay) => Math.abs(day - dayOf(dose));
        days
          .filter((day) => distanceTo(day) > 0 && distanceTo(day) <= farthest)
          .sort((a, b) => distanceTo(a) - distanceTo(b))
          .some((day) => {
            const fitsHere: Fits = (slot) => fits(slot, dose, distanceTo(day));
            return takeOwnAmount(dose, day, fitsHere) || take(dose, day, fitsHere);
          });
      }
    },
  };
};

const ownDayOf = (dose: DoseEvent) => wallTimeOf(dose).day;
const dayBeforeOf = (dose: DoseEvent) => ownDayOf(dose) - 1;
const isAtNight = (dose: DoseEvent) =>
  !dose.autoLogSlot && wallTimeOf(dose).hour < DAY_ENDS_AT_HOUR;

/**
 * Doses that a schedule wrote go to their own slot; the others first to one of their day, and then,
 * if they may be early or late, to the nearest free one. At night, the day before comes first while it
 * still waits for a dose. Whether a dose was skipped plays no part.
 */
export const assignDosesToSlots = (
  slots: readonly DoseSlot[],
  doses: readonly DoseEvent[],
  pauses: readonly DosePause[],
  tolerance = 0,
  episodeId?: string,
): SlotAssignment => {
  const expected = slots.filter(({ epochDay }) => !isPaused(pauses, epochDay));
  const byTime = doses.toSorted((a, b) => a.timestamp - b.timestamp);
  const byPerson = byTime.filter((dose) => !dose.autoLogSlot);
  const cover = makeSlotCover<DoseSlot, DoseEvent>(expected);
  const any = () => true;
  cover.coverOwn(byTime, (_, { autoLogSlot: own }) => !episodeId || own?.episodeId === episodeId);
  // Day by day: whether an evening still waits shows once all of its own day has been counted.
  for (const ofDay of Map.groupBy(byPerson, ownDayOf).values()) {
    cover.coverDay(ofDay.filter(isAtNight), dayBeforeOf, any);
    cover.coverDay(ofDay, ownDayOf, any);
  }
  cover.coverNear(byPerson.filter(isAtNight), dayBeforeOf, tolerance, any);
  cover.coverNear(byPerson, ownDayOf, tolerance, any);
  return {
    rows: expected.map((slot) => ({ slot, dose: cover.doseOf(slot) })),
    unmatched: byTime.filter((dose) => !cover.slotOf(dose)),
  };
};

/** The first day, from the given one back, whose night has no dose that may be of the day before. */
export const quietDayFrom = (day: EpochDay, doses: readonly DoseEvent[]): EpochDay => {
  const nights = new Set(doses.filter(isAtNight).map(ownDayOf));
  let quiet = day;
  while (nights.has(quiet)) quiet -= 1;
  return quiet;
};

/** The day on which another regimen takes over is no longer the old one's. */
const lastOwnDay = (episode: RegimenEpisode, episodes: readonly RegimenEpisode[]) => {
  const { endEpochDay: end } = episode;
  if (end === null) return Infinity;
  return episodesOnDay(episodes, end).includes(episode) ? end : end - 1;
};

/**
 * Looks beyond the span's ends, so that a dose near one goes to the slot just outside it. `schedules`
 * are those of the other regimens: on its first night, a dose may still be of the one before.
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

  const episodeOn = (day: EpochDay, { drug }: DoseEvent) =>
    resolveDoseEpisode(episodes, { drug, timestamp: startOfDayTimestamp(day) }).episode;
  const isOwn = (dose: DoseEvent) => episodeOn(ownDayOf(dose), dose) === episode;
  const isAwaitedBefore = (dose: DoseEvent) => {
    const day = dayBeforeOf(dose);
    const old = schedules.find(({ episodeId }) => episodeId === episodeOn(day, dose)?.id);
    if (!old || old.episodeId === episode.id) return false;
    const { rows } = matchDosesToSlots(episodes, doses, old, pauses, day, day);
    return rows.some((row) => row.dose === dose);
  };
  const belongs = (dose: DoseEvent) => {
    if (dose.autoLogSlot) {
      return (
        dose.source === 'schedule' &&
        dose.autoLogSlot.episodeId === episode.id &&
        rangeContainsDay(episode, dose.autoLogSlot.epochDay)
      );
    }
    if (!isAtNight(dose)) return isOwn(dose);
    return isOwn(dose) ? !isAwaitedBefore(dose) : episodeOn(dayBeforeOf(dose), dose) === episode;
  };

  const own = doses.filter(belongs);
  const tolerance = scheduleTolerance(schedule);
  const last = Math.min(to + tolerance, lastOwnDay(episode, episodes));
  // At night, a dose may be late by one more day.
  const first = quietDayFrom(from - tolerance - 1, own);
  const { rows, unmatched } = assignDosesToSlots(
    expectedSlots(schedule, episode.startEpochDay, first, last),
    own,
    pauses.filter(({ episodeId }) => episodeId === episode.id),
    tolerance,
    episode.id,
  );
  const within = (day: EpochDay) => day >= from && day <= to;
  return {
    rows: rows.filter(({ slot }) => within(slot.epochDay)),
    unmatched: unmatched.filter(
      (dose) =>
        within(dose.autoLogSlot?.epochDay ?? ownDayOf(dose)) && (dose.autoLogSlot || isOwn(dose)),
    ),
  };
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
export const openSlotDistance = (
  schedule: DoseSchedule,
  episodeStart: EpochDay,
  doses: readonly DoseEvent[],
  pauses: readonly DosePause[],
  day: EpochDay,
  windowLimit: number,
): number | null => {
  const { recurrence } = schedule;
  const period = recurrence.kind === 'everyNDays' ? Math.max(1, recurrence.everyNDays) : 7;
  const half = Math.min(period, windowLimit);
  const slots = expectedSlots(schedule, episodeStart, day - half, day + half);
  const { rows } = assignDosesToSlots(slots, doses, pauses, scheduleTolerance(schedule));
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
    const distance = openSlotDistance(
      schedule,
      episode.startEpochDay,
      doses.filter((dose) => resolveDoseEpisode(episodes, dose).episode === episode),
      pauses.filter(({ episodeId }) => episodeId === episode.id),
      day,
      windowLimit,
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

/** Those that aren't logged yet. Daily schedules have no list of due doses: they are due every day. */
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

export const missedSlotAmountOnDay = ({ rows }: SlotAssignment, day: EpochDay): DoseAmount | null =>
  rows.find(({ slot, dose }) => dose === null && slot.epochDay === day)?.slot.amount ?? null;
