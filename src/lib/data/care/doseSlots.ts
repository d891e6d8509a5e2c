/** Which logged dose covers which expected one. */
import { rangeContainsDay, type DaySpan } from '../rules/dayRanges.ts';
import { sameDrug } from '../rules/drugKey.ts';
import { epochDayOfTimestamp, startOfDayTimestamp, type EpochDay } from '../rules/epochDay.ts';
import {
  expectedSlots,
  isDailySchedule,
  scheduleTolerance,
  type DoseAmount,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from './doseSchedule.ts';
import { episodesActiveAt, resolveDoseEpisode, type RegimenEpisode } from './regimenEpisode.ts';
import type { DoseEvent } from './doseEvent.ts';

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

/**
 * Doses that a schedule wrote go to their own slot; the others first to one of their day, and then,
 * if they may be early or late, to the nearest free one. Whether a dose was skipped plays no part.
 */
export const assignDosesToSlots = (
  slots: readonly DoseSlot[],
  doses: readonly DoseEvent[],
  pauses: readonly DosePause[],
  tolerance = 0,
  episodeId?: string,
): SlotAssignment => {
  const rows = slots
    .filter(({ epochDay }) => !isPaused(pauses, epochDay))
    .map((slot) => ({ slot, dose: null as DoseEvent | null }));
  const byTime = doses.toSorted((a, b) => a.timestamp - b.timestamp);
  const assigned = new Set<DoseEvent>();

  const take = (dose: DoseEvent, row: (typeof rows)[number] | undefined) => {
    if (!row) return;
    row.dose = dose;
    assigned.add(dose);
  };
  const findFree = (fits: (slot: DoseSlot) => boolean) =>
    rows.find(({ slot, dose }) => dose === null && fits(slot));

  for (const dose of byTime) {
    const own = dose.autoLogSlot;
    if (!own || dose.source !== 'schedule') continue;
    if (episodeId !== undefined && own.episodeId !== episodeId) continue;
    take(
      dose,
      findFree((slot) => slot.epochDay === own.epochDay && slot.indexInDay === own.indexInDay),
    );
  }

  const free = byTime
    .filter((dose) => !dose.autoLogSlot)
    .map((dose) => ({ dose, day: epochDayOfTimestamp(dose.timestamp) }));
  for (const { dose, day } of free) {
    take(
      dose,
      findFree((slot) => slot.epochDay === day),
    );
  }
  for (const { dose, day } of tolerance > 0 ? free : []) {
    if (assigned.has(dose)) continue;
    const distance = ({ slot }: SlotRow) => Math.abs(slot.epochDay - day);
    const near = rows.filter((row) => row.dose === null && distance(row) <= tolerance);
    const nearest = Math.min(...near.map(distance));
    take(
      dose,
      near.find((row) => distance(row) === nearest),
    );
  }
  return { rows, unmatched: byTime.filter((dose) => !assigned.has(dose)) };
};

const dayOfDose = (dose: DoseEvent) =>
  dose.autoLogSlot?.epochDay ?? epochDayOfTimestamp(dose.timestamp);

/** Looks beyond the span's ends, so that a dose near one goes to the slot just outside it. */
export const matchDosesToSlots = (
  episodes: readonly RegimenEpisode[],
  doses: readonly DoseEvent[],
  schedule: DoseSchedule,
  pauses: readonly DosePause[],
  from: EpochDay,
  to: EpochDay,
): SlotAssignment => {
  const episode = episodes.find(({ id }) => id === schedule.episodeId);
  if (!episode) return { rows: [], unmatched: [] };
  const tolerance = scheduleTolerance(schedule);
  const last = Math.min(to + tolerance, episode.endEpochDay ?? Infinity);
  const slots = expectedSlots(schedule, episode.startEpochDay, from - tolerance, last);

  const belongs = (dose: DoseEvent) =>
    dose.autoLogSlot
      ? dose.source === 'schedule' &&
        dose.autoLogSlot.episodeId === episode.id &&
        rangeContainsDay(episode, dose.autoLogSlot.epochDay)
      : resolveDoseEpisode(episodes, dose).episode === episode;

  const { rows, unmatched } = assignDosesToSlots(
    slots,
    doses.filter(belongs),
    pauses.filter(({ episodeId }) => episodeId === episode.id),
    tolerance,
    episode.id,
  );
  const within = (day: EpochDay) => day >= from && day <= to;
  return {
    rows: rows.filter(({ slot }) => within(slot.epochDay)),
    unmatched: unmatched.filter((dose) => within(dayOfDose(dose))),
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
    comparison: matchDosesToSlots(episodes, doses, schedule, pauses, fromEpochDay, toEpochDay),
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

/** Daily schedules have no list of due doses: they are due every day. */
export const doseSlotsDueOnDay = (
  episodes: readonly RegimenEpisode[],
  schedules: readonly DoseSchedule[],
  pauses: readonly DosePause[],
  day: EpochDay,
): DueDoseSlot[] =>
  episodesActiveAt(episodes, startOfDayTimestamp(day)).flatMap((episode) => {
    const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
    const own = pauses.filter(({ episodeId }) => episodeId === episode.id);
    if (!schedule || isDailySchedule(schedule) || isPaused(own, day)) return [];
    return expectedSlots(schedule, episode.startEpochDay, day, day).map(
      ({ amount, indexInDay }) => ({
        episodeId: episode.id,
        drug: episode.drug,
        amount,
        indexInDay,
        dosesPerDay: schedule.dosesPerDay,
      }),
    );
  });

export const lastMissedSlot = ({ rows }: SlotAssignment, day: EpochDay): SlotRow | null => {
  const missed = rows.filter(({ slot, dose }) => dose === null && slot.epochDay < day);
  const latest = Math.max(...missed.map(({ slot }) => slot.epochDay));
  return missed.find(({ slot }) => slot.epochDay === latest) ?? null;
};

export const missedSlotAmountOnDay = ({ rows }: SlotAssignment, day: EpochDay): DoseAmount | null =>
  rows.find(({ slot, dose }) => dose === null && slot.epochDay === day)?.slot.amount ?? null;
