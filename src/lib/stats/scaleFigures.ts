/** How moods and values of scales are rounded, written and compared. */
import type { DaySpread } from '#lib/data/insight/stats.ts';
import { clampMood, normalizeInRange, type ValueRange } from '#lib/data/rules/scaleLevels.ts';
import { formatFixed } from '#lib/kit/format/numbers.ts';
import { statsMessages } from './texts.ts';

const decimalsOf = (key: string) => (key === 'mood' ? 1 : 0);

/** "mood" keeps one decimal, a scale none. */
export const roundScaleValue = (key: string, value: number): number => {
  const factor = 10 ** decimalsOf(key);
  return Math.round(value * factor) / factor;
};

export const formatScaleValue = (key: string, value: number): string =>
  // Adding 0 turns a negative zero into a plain one.
  formatFixed(roundScaleValue(key, value) + 0, decimalsOf(key));

export const formatScaleRange = (
  key: string,
  range: Pick<DaySpread, 'low' | 'high'> | null | undefined,
): string | null =>
  range && range.high > range.low
    ? statsMessages.fromTo(formatScaleValue(key, range.low), formatScaleValue(key, range.high))
    : null;

export type DaySplit =
  | { readonly kind: 'one' }
  | { readonly kind: 'split'; readonly first: number; readonly last: number };

/** Whether a day ended on another step than it began on. */
export const splitFirstLast = (
  spread: Pick<DaySpread, 'count' | 'first' | 'last'> | null | undefined,
  stepOf: (value: number) => number,
): DaySplit | null => {
  if (!spread) return null;
  const [first, last] = [stepOf(spread.first), stepOf(spread.last)];
  return spread.count > 1 && first !== last ? { kind: 'split', first, last } : { kind: 'one' };
};

/** "+" also for nothing; a true minus sign. `format` writes the size. */
export const formatSigned = (difference: number, format: (size: number) => string): string =>
  `${difference < 0 ? '\u2212' : '+'}${format(Math.abs(difference))}`;

export interface ScaleAverage {
  readonly key: string;
  readonly value: number | null;
  /** Where the average stands on the scale, from 0 to 1. */
  readonly share: number;
  readonly days: number;
}

type ValueRows = readonly { readonly value: number }[];

export const averageScales = (
  scales: readonly { readonly key: string; readonly range: ValueRange }[],
  readDays: (key: string) => ValueRows,
): ScaleAverage[] =>
  scales.map(({ key, range }) => {
    const rows = readDays(key);
    if (rows.length === 0) return { key, value: null, share: 0, days: 0 };
    const value = rows.reduce((sum, row) => sum + row.value, 0) / rows.length;
    return { key, value, share: normalizeInRange(value, range), days: rows.length };
  });

export const countMoodSteps = (rows: ValueRows) =>
  [1, 2, 3, 4, 5].map((step) => ({
    step,
    count: rows.filter(({ value }) => clampMood(value) === step).length,
  }));

/** Of several, the first. */
export const pickTopByCount = <Counted extends { readonly count: number }>(
  list: readonly Counted[],
): Counted | null =>
  list.reduce<Counted | null>((top, next) => (top && top.count >= next.count ? top : next), null);
