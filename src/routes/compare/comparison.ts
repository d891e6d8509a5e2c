/** Everything that the screen says about two periods. */
import type { Journal } from '#lib/data/journal.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';
import { moodLabel } from '#lib/messages/vocabularyNames.ts';
import {
  buildScaleChangeRows,
  diffPeriods,
  findScaleThatMovedFurthest,
  mergeTopTags,
  orderPeriods,
  sortScalesByChange,
  type BothPeriods,
  type PeriodSide,
} from '#lib/stats/periods/periodComparison.ts';
import { readPeriod, type PeriodReading } from '#lib/stats/periods/periodReading.ts';
import { MOOD_METRIC, type ChartMetric } from '#lib/stats/readings/chartMetrics.ts';
import { labelTags } from '#lib/stats/recapLabels.ts';
import { countMoodSteps } from '#lib/stats/scaleFigures.ts';

export interface ReadPeriods {
  /** The days that were read, which needn't be those chosen by now. */
  readonly ranges: BothPeriods<DayRange>;
  readonly readings: BothPeriods<PeriodReading>;
}

/**
 * The ranges are handed on with what was read from them, so that the figures and the days they
 * belong to stay a pair.
 */
export const readPeriods = async (
  journal: Journal,
  ranges: BothPeriods<DayRange>,
  scaleKeys: readonly string[],
): Promise<ReadPeriods> => {
  // `Promise.all` keeps the order of the array, whichever reading ends first, so `a` and `b` can't
  // be swapped.
  const [a, b] = await Promise.all(
    [ranges.a, ranges.b].map((range) => readPeriod(journal, range, scaleKeys)),
  );
  return { ranges, readings: { a, b } };
};

export const SIDES: readonly PeriodSide[] = ['a', 'b'];

const namedMoodSteps = ({ moodDays }: PeriodReading) =>
  countMoodSteps(moodDays).map((counted) => ({ ...counted, name: moodLabel(counted.step) }));

/**
 * Puts the raw readings into the form the screen draws. Sides keep their letters throughout, and
 * `order` alone decides which of them a change starts from. Mood steps are left out when neither
 * period has a mood day; if just one has, both sides are given. `tagMax` is at least 1, so bar
 * lengths can be divided by it even without tags.
 */
export const buildComparison = (
  { ranges, readings }: ReadPeriods,
  scales: readonly ChartMetric[],
) => {
  const { a, b } = readings;
  const order = orderPeriods(ranges.a, ranges.b);
  const entryCounts = { a: a.entryCount, b: b.entryCount };
  const rows = buildScaleChangeRows(a, b, scales, MOOD_METRIC.name);
  // `rank` below is a row's place in this list, from 0. It is found by identity, so the sorting
  // has to hand back the same row objects, not copies.
  const ranked = sortScalesByChange(rows);
  const tags = labelTags(mergeTopTags(a.tags, b.tags));

  const furthest = findScaleThatMovedFurthest(rows);
  // Without a scale to name, the headline falls back to the number of entries. With 12 entries in
  // A, 20 in B and B as `order.first`, it goes from 20 to 12.
  const { key, name, ...values } = furthest ?? { key: 'entries', name: undefined, ...entryCounts };
  return {
    headline: {
      metric: key,
      name,
      from: values[order.first]!,
      to: values[order.second]!,
    },
    scales: rows.map((row) => ({
      ...row,
      rank: ranked.indexOf(row),
      change: diffPeriods(row, order, entryCounts),
    })),
    tags: tags.toSorted((one, other) => one.label.localeCompare(other.label, LOCALE)),
    /** The longest bar of the tags. */
    tagMax: Math.max(1, ...[...a.tags, ...b.tags].map(({ count }) => count)),
    moodSteps:
      a.moodDays.length + b.moodDays.length > 0
        ? { a: namedMoodSteps(a), b: namedMoodSteps(b) }
        : undefined,
    entryCounts,
    emptySides: SIDES.filter((side) => entryCounts[side] === 0),
  };
};

export type Comparison = ReturnType<typeof buildComparison>;
