/** How moods and values of scales are rounded, written and compared. */
import type { DaySpread } from '#lib/data/insight/stats.ts';
import { formatFixed } from '#lib/kit/format/numbers.ts';
import { texts } from './texts.ts';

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
    ? texts.fromTo(formatScaleValue(key, range.low), formatScaleValue(key, range.high))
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
