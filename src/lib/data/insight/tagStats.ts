/** What the person's words have to do with how they felt. */
import { goodDaysSql, metricValuesSql, type Metric } from './entryValues.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface TagCount {
  readonly id: string;
  readonly count: number;
}

export interface TagInsight extends TagCount {
  readonly withAvg: number;
  readonly withoutAvg: number;
}

/** With it and without: of fewer, an average would say more about one day than about what came with it. */
export const FEWEST_ENTRIES = 3;

/**
 * Of each metric and each tag that shows, the averages with and without it. `values` gives `metric`,
 * `entry_id` and `value`.
 */
export const compareWithAndWithout = (values: string) => `
  WITH reading AS MATERIALIZED (${values}),
  whole AS (SELECT metric, count(*) AS count, sum(value) AS total FROM reading GROUP BY metric),
  tagged AS (
    SELECT metric, coalesce(t.key, t.uuid) AS id, count, total FROM (
      SELECT r.metric, l.tag_id, count(*) AS count, sum(r.value) AS total
      FROM reading r JOIN entry_tag l ON l.entry_id = r.entry_id GROUP BY r.metric, l.tag_id)
    JOIN tag t ON t.id = tag_id WHERE t.hidden = 0)
  SELECT metric, id, count, withAvg, withoutAvg FROM (
    SELECT g.metric, g.id, g.count, 1.0 * g.total / g.count AS withAvg,
      1.0 * (w.total - g.total) / (w.count - g.count) AS withoutAvg
    FROM tagged g JOIN whole w ON w.metric = g.metric
    WHERE min(g.count, w.count - g.count) >= ${FEWEST_ENTRIES})
  ORDER BY metric, abs(withAvg - withoutAvg) DESC, id`;

export const makeTagStats = (db: JournalDatabase) => ({
  tagShare: (
    from: EpochDay,
    to: EpochDay,
    { goodDays = false }: { goodDays?: boolean } = {},
  ): Promise<TagCount[]> => {
    const good = goodDaysSql(from, to);
    return db.query(
      `SELECT coalesce(t.key, t.uuid) AS id, count FROM (
         SELECT l.tag_id, count(*) AS count FROM entry e JOIN entry_tag l ON l.entry_id = e.id
         WHERE e.trashed_at IS NULL AND e.epoch_day BETWEEN ? AND ?
           ${goodDays ? `AND e.epoch_day IN (${good.sql})` : ''}
         GROUP BY l.tag_id)
       JOIN tag t ON t.id = tag_id WHERE t.hidden = 0 ORDER BY count DESC, id`,
      [from, to, ...(goodDays ? good.params : [])],
    );
  },

  /** Tags with and without which the average differs, the largest difference first. */
  tagInsights: async (metric: Metric, from: EpochDay, to: EpochDay): Promise<TagInsight[]> => {
    const values = metricValuesSql(metric);
    const rows = await db.query<TagInsight & { metric: string }>(
      compareWithAndWithout(
        `SELECT '' AS metric, entry_id, value FROM (${values.sql}) WHERE epoch_day BETWEEN ? AND ?`,
      ),
      [...values.params, from, to],
    );
    return rows.map(({ id, count, withAvg, withoutAvg }) => ({ id, count, withAvg, withoutAvg }));
  },
});
