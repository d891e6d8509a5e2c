/** Answers questions about many entries at once, each with one statement. */
import { makeBodyRegionStats } from './bodyRegionStats.ts';
import { goodDaysSql, metricValuesSql, regionSideValuesQuery } from './entryValues.ts';
import { makeRecap } from './recap.ts';
import { makeScaleStats } from './scaleStats.ts';
import { makeTagStats } from './tagStats.ts';
import { makeWearStats } from './wearStats.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';
import type { Metric, RegionSide } from './entryValues.ts';

export type { Metric } from './entryValues.ts';

/**
 * A day without values gets no item rather than a zero, so a list can have gaps between its days.
 */
export interface DayValue {
  readonly day: EpochDay;
  /** The day's average. */
  readonly value: number;
  /**
   * How many values went into the average: 2, 3 and 7 give a `value` of 4 and a count of 3.
   */
  readonly count: number;
}

export interface DaySpread {
  readonly day: EpochDay;
  readonly low: number;
  readonly high: number;
  /** By the entries' own times. */
  readonly first: number;
  /**
   * From the entry with the highest `ordinal`, where `entry_id` settles ties; on a day with one
   * value it equals `first`.
   */
  readonly last: number;
  readonly count: number;
}

export const makeStatsArea = (db: JournalDatabase) => {
  // `values` has to give `epoch_day` and `value`. It stands in the statement ahead of the bounds,
  // so its parameters come first. Both bounds belong to the span.
  const averageByDay = (values: SqlFragment, from: EpochDay, to: EpochDay): Promise<DayValue[]> =>
    db.query(
      `SELECT epoch_day AS day, avg(value) AS value, count(*) AS count FROM (${values.sql})
       WHERE epoch_day BETWEEN ? AND ? GROUP BY epoch_day ORDER BY epoch_day`,
      [...values.params, from, to],
    );

  return {
    ...makeScaleStats(db),
    ...makeBodyRegionStats(db),
    ...makeWearStats(db),
    ...makeTagStats(db),
    ...makeRecap(db),

    dayAverages: (metric: Metric, from: EpochDay, to: EpochDay) =>
      averageByDay(metricValuesSql(metric), from, to),

    bodyRegionTrend: (
      region: string,
      side: RegionSide,
      from: EpochDay,
      to: EpochDay,
      presentation?: string | null,
    ) => averageByDay(regionSideValuesQuery(region, side, presentation), from, to),

    // The explicit frame lets each row see its whole day: the default one ends at the current row
    // and its ties, which would make `last` differ from row to row. As it is, `first` and `last`
    // are the same on all rows of a day and can stand beside `min` and `max` unaggregated. Values
    // 3, 7, 5 in order give low 3, high 7, first 3, last 5.
    async daySpread(metric: Metric, from: EpochDay, to: EpochDay): Promise<DaySpread[]> {
      const values = metricValuesSql(metric);
      return db.query(
        `SELECT epoch_day AS day, min(value) AS low, max(value) AS high, first, last,
           count(*) AS count
         FROM (
           SELECT epoch_day, value, first_value(value) OVER day AS first,
             last_value(value) OVER day AS last
           FROM (${values.sql}) WHERE epoch_day BETWEEN ? AND ?
           WINDOW day AS (PARTITION BY epoch_day ORDER BY ordinal, entry_id
             ROWS BETWEEN UNBOUNDED PRECEDING AND UNBOUNDED FOLLOWING)
         ) GROUP BY epoch_day ORDER BY epoch_day`,
        [...values.params, from, to],
      );
    },

    // A day with several matching entries comes once, and entries in the trash don't count.
    async presentationDays(
      presentationId: string,
      from: EpochDay,
      to: EpochDay,
    ): Promise<EpochDay[]> {
      const rows = await db.query<{ epoch_day: number }>(
        `SELECT DISTINCT epoch_day FROM entry WHERE trashed_at IS NULL AND presentation_uuid = ?
           AND epoch_day BETWEEN ? AND ? ORDER BY epoch_day`,
        [presentationId, from, to],
      );
      return rows.map(({ epoch_day }) => epoch_day);
    },

    async entryCountsByDay(
      from: EpochDay,
      to: EpochDay,
    ): Promise<{ day: EpochDay; count: number }[]> {
      return db.query(
        `SELECT epoch_day AS day, count(*) AS count FROM entry
         WHERE trashed_at IS NULL AND epoch_day BETWEEN ? AND ?
         GROUP BY epoch_day ORDER BY epoch_day`,
        [from, to],
      );
    },

    // The day is both ends of the span, so a single row is enough for a yes. `LIMIT 1` is appended
    // to the statement, which therefore can't end in a limit of its own.
    async isGoodDay(day: EpochDay): Promise<boolean> {
      const good = goodDaysSql(day, day);
      return (await db.query(`${good.sql} LIMIT 1`, good.params)).length > 0;
    },
  };
};
