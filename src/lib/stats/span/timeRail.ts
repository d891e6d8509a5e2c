/**
 * The rail on which a span is chosen: it runs from where the person's history begins to today, and
 * gives the days lately more room than those long ago.
 */
import {
  dateOfEpochDay,
  epochDayOfYmd,
  type DayRange,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import type { Era, JournalBounds } from '#lib/data/transition/eras.ts';

interface RailHistory {
  readonly bounds: Pick<JournalBounds, 'firstEpochDay'> | null | undefined;
  readonly milestones: readonly { readonly epochDay: EpochDay }[];
  readonly eras: readonly Pick<Era, 'startEpochDay'>[];
}

/** Null while there is nothing to look back on. */
export const findRailStart = (
  { bounds, milestones, eras }: RailHistory,
  today: EpochDay,
): EpochDay | null => {
  const days = [
    bounds?.firstEpochDay,
    ...milestones.map(({ epochDay }) => epochDay).filter((day) => day <= today),
    ...eras.map(({ startEpochDay }) => startEpochDay),
  ].filter((day) => day != null);
  return days.length > 0 ? Math.min(today, ...days) : null;
};

// Places from 0, the start, to 1, today

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

export const railPositionOfDay = (day: EpochDay, railStart: EpochDay, today: EpochDay): number => {
  const length = today - railStart;
  return length > 0 ? 1 - Math.sqrt(clamp(today - day, 0, length) / length) : 1;
};

export const railDayAtPosition = (
  position: number,
  railStart: EpochDay,
  today: EpochDay,
): EpochDay => Math.round(today - (1 - clamp(position, 0, 1)) ** 2 * (today - railStart));

// Moving an edge

/** In px: what is narrower can't be aimed at. */
const SMALLEST_STEP = 3;

export const snapGrainDays = (pixelsPerDay: number): 1 | 7 | 30 => {
  if (pixelsPerDay >= SMALLEST_STEP) return 1;
  return 7 * pixelsPerDay >= SMALLEST_STEP ? 7 : 30;
};

interface Snapping {
  readonly start: EpochDay;
  readonly today: EpochDay;
  readonly grain: number;
  /** Days worth stopping at; of two equally near ones the first holds. */
  readonly magnets: readonly EpochDay[];
  readonly toleranceDays: number;
}

export const snapRailDay = (
  day: EpochDay,
  { start, today, grain, magnets, toleranceDays }: Snapping,
): EpochDay => {
  const distance = (magnet: EpochDay) => Math.abs(magnet - day);
  const [magnet] = magnets
    .filter((candidate) => distance(candidate) <= toleranceDays)
    .toSorted((a, b) => distance(a) - distance(b));
  return clamp(magnet ?? today - Math.round((today - day) / grain) * grain, start, today);
};

export type SpanEdge = 'start' | 'end';

/** An edge stops at the other one. */
export const moveSpanEdge = ({ start, end }: DayRange, edge: SpanEdge, day: EpochDay): DayRange =>
  edge === 'start' ? { start: Math.min(day, end), end } : { start, end: Math.max(day, start) };

export const nearerSpanEdge = ({ start, end }: DayRange, day: EpochDay): SpanEdge =>
  Math.abs(day - start) < Math.abs(day - end) ? 'start' : 'end';

// Years

export interface YearTick {
  readonly epochDay: EpochDay;
  readonly year: number;
}

const MAX_YEAR_TICKS = 200;

const yearOf = (day: EpochDay) => dateOfEpochDay(day).getFullYear();

export const railYearTicks = (from: EpochDay, to: EpochDay): YearTick[] => {
  const first = yearOf(from) + 1;
  const count = Math.max(0, yearOf(to) - first + 1);
  const step = Math.max(1, Math.ceil(count / MAX_YEAR_TICKS));
  return Array.from({ length: Math.ceil(count / step) }, (_, index) => {
    const year = first + index * step;
    return { epochDay: epochDayOfYmd(year, 1, 1)!, year };
  });
};
