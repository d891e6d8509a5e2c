/** Two scales set against each other, entry by entry. */
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

/**
 * `a` sorts before `b`, so a pair appears once and never mirrored. An entry with three scales adds
 * one to each of its three pairs.
 */
export interface ScalePair {
  readonly a: string;
  readonly b: string;
  readonly count: number;
}

export interface PairedReading {
  readonly id: string;
  readonly day: EpochDay;
  readonly x: number;
  readonly y: number;
  readonly presentationId: string | null;
}

/**
 * One row for each reading, under the key of its scale. Both queries join this to the entries
 * twice, once for each scale of the pair.
 */
const VALUES = `SELECT v.entry_id, d.key, v.value
  FROM entry_dimension_value v JOIN gender_dimension d ON d.id = v.dimension_id`;

export const makeScaleStats = (db: JournalDatabase) => ({
  /** The scales that were ever set in the same entry. */
  constellationPairs: (from: EpochDay, to: EpochDay): Promise<ScalePair[]> =>
    db.query(
      `WITH value AS (${VALUES})
       SELECT one.key AS a, other.key AS b, count(*) AS count
       FROM entry e JOIN value one ON one.entry_id = e.id
         JOIN value other ON other.entry_id = e.id AND one.key < other.key
       WHERE e.trashed_at IS NULL AND e.epoch_day BETWEEN ? AND ?
       GROUP BY one.key, other.key ORDER BY one.key, other.key`,
      [from, to],
    ),

  // Both joins are inner, so an entry lacking either scale gives no point. The caller's order
  // decides the axes, and swapping the keys swaps `x` and `y`. The parameters are bound by
  // position: the two keys come before the days because the joins precede the WHERE clause.
  constellationReadings: (
    x: string,
    y: string,
    from: EpochDay,
    to: EpochDay,
  ): Promise<PairedReading[]> =>
    db.query(
      `WITH value AS (${VALUES})
       SELECT e.uuid AS id, e.epoch_day AS day, x.value AS x, y.value AS y,
         e.presentation_uuid AS presentationId
       FROM entry e JOIN value x ON x.entry_id = e.id AND x.key = ?
         JOIN value y ON y.entry_id = e.id AND y.key = ?
       WHERE e.trashed_at IS NULL AND e.epoch_day BETWEEN ? AND ?
       ORDER BY e.epoch_day, e.timestamp, e.id`,
      [x, y, from, to],
    ),
});
