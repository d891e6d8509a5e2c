/** Where the statistics take their numbers from: pieces of SQL over the entries that aren't trashed. */
import { BODY_REGION_NEUTRAL, GOOD_REGION_MIN } from '../body/bodyRegions.ts';
import { isBadMoment } from '../entries/badMoments.ts';
import { GOOD_DAY_MOOD_AVERAGE, GOOD_DAY_TAG_KEYS } from '../entries/entryContent.ts';
import { presentationFilter, type SqlFragment } from '../tables/sqlRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';

/** "mood", or the key of a scale. */
export type Metric = string;

/**
 * `entry_id`, `epoch_day`, `value` and `ordinal` of each entry that has the value. The entries come
 * first, whatever the engine thinks: it would look through all years for the values of one month.
 */
export const metricValuesSql = (metric: Metric): SqlFragment =>
  metric === 'mood'
    ? {
        sql: `SELECT id AS entry_id, epoch_day, mood AS value, timestamp AS ordinal FROM entry
          WHERE trashed_at IS NULL AND mood IS NOT NULL`,
        params: [],
      }
    : {
        sql: `SELECT e.id AS entry_id, e.epoch_day, v.value, e.timestamp AS ordinal
          FROM entry e CROSS JOIN entry_dimension_value v ON v.entry_id = e.id
            JOIN gender_dimension d ON d.id = v.dimension_id
          WHERE e.trashed_at IS NULL AND d.key = ?`,
        params: [metric],
      };

export type RegionSide = 'dysphoria' | 'euphoria';

/** How far a rating lies from the middle, on its side: from 0 to 100. */
export const sideIntensity = (column: string, side: RegionSide) =>
  side === 'dysphoria'
    ? `(${BODY_REGION_NEUTRAL} - ${column}) * 2`
    : `(${column} - ${BODY_REGION_NEUTRAL}) * 2`;

export const isOnSide = (column: string, side: RegionSide) =>
  `${column} ${side === 'dysphoria' ? '<' : '>'} ${BODY_REGION_NEUTRAL}`;

export const regionSideValuesQuery = (
  region: string,
  side: RegionSide,
  presentation?: string | null,
): SqlFragment => {
  const filter = presentationFilter(presentation);
  return {
    sql: `SELECT e.id AS entry_id, e.epoch_day, ${sideIntensity('r.value', side)} AS value,
        e.timestamp AS ordinal
      FROM entry e CROSS JOIN entry_body_region r ON r.entry_id = e.id
      WHERE e.trashed_at IS NULL AND r.region = ? AND ${isOnSide('r.value', side)}${filter.sql}`,
    params: [region, ...filter.params],
  };
};

const IN_SPAN = 'e.trashed_at IS NULL AND e.epoch_day BETWEEN ? AND ?';

/**
 * Days with a good mood, with a word for a good moment, or on which the body felt right somewhere; but
 * none that had a bad moment, too.
 */
export const goodDaysSql = (from: EpochDay, to: EpochDay): SqlFragment => {
  const bad = isBadMoment();
  return {
    sql: `
    SELECT e.epoch_day FROM entry e WHERE ${IN_SPAN} AND e.mood IS NOT NULL
      GROUP BY e.epoch_day HAVING avg(e.mood) >= ${GOOD_DAY_MOOD_AVERAGE}
    UNION
    SELECT e.epoch_day FROM entry e JOIN entry_tag l ON l.entry_id = e.id
      JOIN tag t ON t.id = l.tag_id
      WHERE ${IN_SPAN} AND coalesce(t.key, t.uuid) IN (SELECT value FROM json_each(?))
    UNION
    SELECT e.epoch_day FROM entry e JOIN entry_body_region r ON r.entry_id = e.id
      WHERE ${IN_SPAN} AND r.value >= ${GOOD_REGION_MIN}
    EXCEPT
    SELECT e.epoch_day FROM entry e WHERE ${IN_SPAN} AND ${bad.sql}`,
    params: [
      from,
      to,
      from,
      to,
      JSON.stringify(GOOD_DAY_TAG_KEYS),
      from,
      to,
      from,
      to,
      ...bad.params,
    ],
  };
};
