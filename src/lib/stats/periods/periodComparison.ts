/** Two periods set side by side: what moved between them, and how far. */
import type { TagCount } from '#lib/data/insight/tagStats.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';
import { MOOD_RANGE } from '#lib/data/rules/scaleLevels.ts';
import { roundScaleValue } from '../scaleFigures.ts';
import type { ChartMetric } from '../readings/chartMetrics.ts';
import type { PeriodReading } from './periodReading.ts';

export type PeriodSide = 'a' | 'b';

/** What each of the two periods holds. */
export type BothPeriods<Value> = Readonly<Record<PeriodSide, Value>>;

/** The averages as they are shown. */
export interface ScaleChangeRow extends ChartMetric, BothPeriods<number | null> {}

export const buildScaleChangeRows = (
  readingA: Pick<PeriodReading, 'scales'>,
  readingB: Pick<PeriodReading, 'scales'>,
  scales: readonly ChartMetric[],
  moodName: string,
): ScaleChangeRow[] => {
  const shown = ({ scales: averages }: Pick<PeriodReading, 'scales'>, key: string) => {
    const average = averages.get(key) ?? null;
    return average === null ? null : roundScaleValue(key, average);
  };
  return [{ key: 'mood', name: moodName, ...MOOD_RANGE }, ...scales].map(
    ({ key, name, min, max }) => ({
      key,
      name,
      min,
      max,
      a: shown(readingA, key),
      b: shown(readingB, key),
    }),
  );
};

/** Cuts off the traces that sums of decimals leave: equal changes must count as equal. */
const withoutTraces = (value: number) => Math.round(value * 1e9) / 1e9;

/** As a part of the whole scale. */
const changeOf = ({ a, b, min, max }: ScaleChangeRow): number | null =>
  a === null || b === null ? null : withoutTraces(Math.abs(b - a) / Math.max(max - min, 1));

/** The largest change first, and scales that lack one at the end. */
export const sortScalesByChange = (rows: readonly ScaleChangeRow[]): ScaleChangeRow[] =>
  rows.toSorted((one, other) => (changeOf(other) ?? -1) - (changeOf(one) ?? -1));

export const findScaleThatMovedFurthest = (
  rows: readonly ScaleChangeRow[],
): ScaleChangeRow | null => {
  const [furthest] = sortScalesByChange(rows);
  return furthest && changeOf(furthest) !== null ? furthest : null;
};

const TOP_TAG_COUNT = 5;

export interface TagPair extends BothPeriods<number> {
  readonly id: string;
}

/** The most frequent tags of either period, counted in both. */
export const mergeTopTags = (tagsA: readonly TagCount[], tagsB: readonly TagCount[]): TagPair[] => {
  const top = [tagsA, tagsB].flatMap((tags) => tags.slice(0, TOP_TAG_COUNT));
  const countIn = (tags: readonly TagCount[], id: string) =>
    tags.find((tag) => tag.id === id)?.count ?? 0;
  return [...new Set(top.map(({ id }) => id))].map((id) => ({
    id,
    a: countIn(tagsA, id),
    b: countIn(tagsB, id),
  }));
};

export interface PeriodOrder {
  readonly first: PeriodSide;
  readonly second: PeriodSide;
}

export const orderPeriods = (a: DayRange, b: DayRange): PeriodOrder =>
  a.start < b.start ? { first: 'a', second: 'b' } : { first: 'b', second: 'a' };

/** How much the later period has over the earlier one; null where one of them holds nothing. */
export const diffPeriods = (
  values: BothPeriods<number | null>,
  { first, second }: PeriodOrder,
  entryCounts: BothPeriods<number>,
): number | null => {
  const [from, to] = [values[first], values[second]];
  const isEmpty = entryCounts.a === 0 || entryCounts.b === 0;
  return from === null || to === null || isEmpty ? null : to - from;
};
