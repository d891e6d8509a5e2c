/** Spans of days whose ends may be open. Both ends belong to the span. */
import type { EpochDay } from './epochDay.ts';

/**
 * A null start reaches back without limit, a null end forward.
 */
export interface OpenDayRange {
  readonly startEpochDay: EpochDay | null;
  readonly endEpochDay: EpochDay | null;
}

export interface DaySpan {
  readonly fromEpochDay: EpochDay;
  readonly toEpochDay: EpochDay;
}

export const rangeContainsDay = (range: OpenDayRange, day: EpochDay): boolean =>
  !(range.startEpochDay !== null && day < range.startEpochDay) &&
  !(range.endEpochDay !== null && day > range.endEpochDay);

/**
 * A null `from` or `to` sets no limit on that side. One shared day is enough: 5 to 10 overlaps 10
 * to 12.
 */
export const rangeOverlaps = (
  range: OpenDayRange,
  from: EpochDay | null,
  to: EpochDay | null,
): boolean =>
  !(range.startEpochDay !== null && to !== null && range.startEpochDay > to) &&
  !(range.endEpochDay !== null && from !== null && range.endEpochDay < from);

/**
 * An open end can't be inverted, and a span of a single day is in order.
 */
export const isInvertedRange = ({ startEpochDay, endEpochDay }: OpenDayRange): boolean =>
  startEpochDay !== null && endEpochDay !== null && endEpochDay < startEpochDay;

export const assertRangeInOrder = (range: OpenDayRange) => {
  if (isInvertedRange(range)) throw new Error('date range ends before it starts');
};

/** Cuts a span at every boundary inside it. */
export const splitDaySpan = (
  boundaries: readonly EpochDay[],
  from: EpochDay,
  to: EpochDay,
): DaySpan[] => {
  if (to < from) return [];
  const inside = boundaries.filter((day) => day >= from && day <= to);
  // `from` opens the first piece whatever the boundaries are. The set drops repeated days, which
  // would otherwise make pieces that end before they start.
  const starts = [...new Set([from, ...inside])].sort((a, b) => a - b);
  // Each piece ends the day before the next begins, the last one at `to`. Boundaries 5, 8, 8 and
  // 20 cut 3 to 10 into 3–4, 5–7 and 8–10.
  return starts.map((start, index) => ({
    fromEpochDay: start,
    toEpochDay: (starts[index + 1] ?? to + 1) - 1,
  }));
};
