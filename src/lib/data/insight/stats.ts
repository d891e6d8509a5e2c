/** Answers questions about many entries at once, each with one statement. */
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';

export interface DayValue {
  readonly day: EpochDay;
  /** The day's average. */
  readonly value: number;
  readonly count: number;
}

export interface DaySpread {
  readonly day: EpochDay;
  readonly low: number;
  readonly high: number;
  /** By the entries' own times. */
  readonly first: number;
  readonly last: number;
  readonly count: number;
}

/** "mood", or the key of a scale. */
export type Metric = string;

/** One row for each live entry of the span that has the value. */
const metricValues = (metric: Metric, from: EpochDay, to: EpochDay): SqlFragment =>
  metric === 'mood'
    ? {
        sql: `SELECT id AS entry_id, epoch_day, mood AS value, timestamp AS ordinal FROM entry
          WHERE trashed_at IS NULL AND mood IS NOT NULL AND epoch_day BETWEEN ? AND ?`,
        params: [from, to],
      }
    : {
        sql: `SELECT e.id AS entry_id, e.epoch_day, v.value, e.timestamp AS ordinal
          FROM entry e JOIN entry_dimension_value v ON v.entry_id = e.id
            JOIN gender_dimension d ON d.id = v.dimension_id
          WHERE e.trashed_at IS NULL AND d.key = ? AND e.epoch_day BETWEEN ? AND ?`,
        params: [metric, from, to],
      };

export const makeStatsArea = (db: JournalDatabase) => ({
  async dayAverages(metric: Metric, from: EpochDay, to: EpochDay): Promise<DayValue[]> {
    const values = metricValues(metric, from, to);
    return db.query(
      `SELECT epoch_day AS day, avg(value) AS value, count(*) AS count FROM (${values.sql})
       GROUP BY epoch_day ORDER BY epoch_day`,
      values.params,
    );
  },

  async daySpread(metric: Metric, from: EpochDay, to: EpochDay): Promise<DaySpread[]> {
    const values = metricValues(metric, from, to);
    return db.query(
      `SELECT epoch_day AS day, min(value) AS low, max(value) AS high, first, last,
         count(*) AS count
       FROM (
         SELECT epoch_day, value, first_value(value) OVER day AS first,
           last_value(value) OVER day AS last
         FROM (${values.sql})
         WINDOW day AS (PARTITION BY epoch_day ORDER BY ordinal, entry_id
           ROWS BETWEEN UNBOUNDED PRECEDING AND UNBOUNDED FOLLOWING)
       ) GROUP BY epoch_day ORDER BY epoch_day`,
      values.params,
    );
  },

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
});
