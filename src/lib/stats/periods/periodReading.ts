/** What a period of the journal holds, to be set beside another one. */
import type { TagCount } from '#lib/data/insight/tagStats.ts';
import type { DayValue } from '#lib/data/insight/stats.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

export interface PeriodReading {
  readonly entryCount: number;
  /** The averages of "mood" and of each scale; null without a value. */
  readonly scales: ReadonlyMap<string, number | null>;
  /** The most frequent first. */
  readonly tags: readonly TagCount[];
  /** The average mood of each day that has one. */
  readonly moodDays: readonly DayValue[];
}

const meanOf = (days: readonly DayValue[]): number | null =>
  days.length > 0 ? days.reduce((sum, { value }) => sum + value, 0) / days.length : null;

/**
 * Of the mood each entry weighs the same, of a scale each day: a day on which somebody checked a
 * scale ten times doesn't drown the others.
 */
export const readPeriod = async (
  { stats }: Pick<Journal, 'stats'>,
  { start, end }: DayRange,
  scaleKeys: readonly string[],
  { scalesOnly = false }: { scalesOnly?: boolean } = {},
): Promise<PeriodReading> => {
  const [{ entryCount, averageMood }, scaleDays, tags, moodDays] = await Promise.all([
    stats.recap(start, end),
    Promise.all(scaleKeys.map((key) => stats.dayAverages(key, start, end))),
    scalesOnly ? [] : stats.tagShare(start, end),
    scalesOnly ? [] : stats.dayAverages('mood', start, end),
  ]);
  const averages = scaleKeys.map((key, index) => [key, meanOf(scaleDays[index])] as const);
  return { entryCount, scales: new Map([['mood', averageMood], ...averages]), tags, moodDays };
};
