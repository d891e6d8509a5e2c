/** A change of the person's own, while it is being written. */
import {
  epochDayFromIsoDate,
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  spansYears,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { formatDayFull, formatEpochDay } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { texts } from '../texts.ts';
import type { SideEffect } from '#lib/data/health/sideEffects.ts';

/**
 * Kept as strings while editing; sideEffectFromDraft turns them into numbers, and
 * sideEffectDraftOf casts them back without checking the range.
 */
export type Severity = '1' | '2' | '3' | '4' | '5';
export type SideEffectStatus = 'ongoing' | 'resolved';

export interface SideEffectDraft {
  /**
   * Absent for a change that hasn't been saved yet.
   */
  id?: string;
  name: string;
  severity: Severity | '';
  startDate: string;
  /** Empty while it lasts. */
  resolvedDate: string;
}

export const newSideEffectDraft = (): SideEffectDraft => ({
  name: '',
  severity: '',
  startDate: isoDateOfEpochDay(todayEpochDay()),
  resolvedDate: '',
});

export const sideEffectDraftOf = (effect: SideEffect): SideEffectDraft => ({
  id: effect.id,
  name: effect.name,
  severity: effect.severity === null ? '' : (String(effect.severity) as Severity),
  startDate: isoDateOfEpochDay(effect.epochDay),
  resolvedDate: effect.resolvedEpochDay === null ? '' : isoDateOfEpochDay(effect.resolvedEpochDay),
});

/**
 * The status isn't stored but read off the end date, so switching it means writing the result of
 * resolvedDateFor into the draft.
 */
export const statusOf = ({ resolvedDate }: SideEffectDraft): SideEffectStatus =>
  resolvedDate ? 'resolved' : 'ongoing';

/** A change that is over ended today, unless it only begins later. */
export const resolvedDateFor = (
  status: SideEffectStatus,
  { startDate, resolvedDate }: SideEffectDraft,
): string => {
  // Going back to ongoing gives an empty date, whatever end was entered before.
  if (status === 'ongoing') return '';
  // An end that is already entered is kept. Otherwise the later day wins: with today as day 100, a
  // start on day 90 gives 100, and a start on day 105 gives 105, so the end never falls before the
  // start.
  const start = epochDayFromIsoDateOrToday(startDate);
  return resolvedDate || isoDateOfEpochDay(Math.max(start, todayEpochDay()));
};

/**
 * The id is left out altogether for a new change instead of being set to undefined. An empty
 * severity or end date becomes null.
 */
export const sideEffectFromDraft = (draft: SideEffectDraft) => ({
  ...(draft.id !== undefined && { id: draft.id }),
  name: draft.name.trim(),
  severity: draft.severity ? Number(draft.severity) : null,
  epochDay: epochDayFromIsoDateOrToday(draft.startDate),
  resolvedEpochDay: epochDayFromIsoDate(draft.resolvedDate) ?? null,
});

/**
 * Compares the days as they would be saved, not the raw strings. An end on the day of the start is
 * fine, and so is having no end.
 */
export const endsBeforeStart = (draft: SideEffectDraft): boolean => {
  const { epochDay, resolvedEpochDay } = sideEffectFromDraft(draft);
  return resolvedEpochDay !== null && resolvedEpochDay < epochDay;
};

/** Why it can't be saved yet; nothing when it can. */
export const missingFromSideEffect = (draft: SideEffectDraft): string[] =>
  [
    !draft.name.trim() && kitMessages.writeNameFirst,
    endsBeforeStart(draft) && kitMessages.endBeforeStart,
  ].filter((line) => line !== false);

/**
 * Gives one of three forms: since a day, a single day when start and end coincide, or a range.
 */
export const sideEffectPeriod = ({ epochDay, resolvedEpochDay }: SideEffect): string => {
  if (resolvedEpochDay === null) return texts.since(formatDayFull(epochDay));
  const end = formatDayFull(resolvedEpochDay);
  if (resolvedEpochDay === epochDay) return end;
  // The start is cut to day and month unless spansYears holds for the two days; the end keeps its
  // full form.
  const start = spansYears(epochDay, resolvedEpochDay)
    ? formatDayFull(epochDay)
    : formatEpochDay(epochDay, { day: 'numeric', month: 'long' });
  return kitMessages.fromTo(start, end);
};
