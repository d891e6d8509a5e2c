/** A week, a month or a year in a few figures and pictures. */
import { normalizeInRange } from '../rules/scaleLevels.ts';
import { ENTRY_DAYS_INDEX } from '../schema/entryDays.ts';
import { areaShows } from '../tables/hiddenAreas.ts';
import { sqlFlag } from '../tables/sqlRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { TagCount } from './tagStats.ts';

export interface RecapPhoto {
  readonly id: string;
  readonly fileName: string;
  readonly starred: boolean;
  readonly epochDay: EpochDay;
}

/**
 * The values stand on the scale itself, and `change` is signed: from 40 to 25 gives -15.
 */
export interface ScaleChange {
  readonly key: string;
  readonly from: number;
  readonly to: number;
  readonly change: number;
}

export interface Recap {
  readonly entryCount: number;
  /**
   * Null when no entry lies in the span, because an SQL average over no rows is NULL.
   */
  readonly averageMood: number | null;
  readonly topTags: readonly TagCount[];
  readonly milestones: readonly {
    readonly id: string;
    readonly name: string;
    readonly epochDay: EpochDay;
  }[];
  /**
   * Null unless a visible scale was set in at least two entries of the span.
   */
  readonly biggestDimensionChange: ScaleChange | null;
  readonly photoHighlights: readonly RecapPhoto[];
}

const RECAP_TAG_COUNT = 3;
const RECAP_PHOTO_COUNT = 4;
/**
 * Needs the entry table under the alias `e`, and takes two parameters, the first and the last day,
 * both included.
 */
const LIVE_IN_SPAN = 'e.trashed_at IS NULL AND e.epoch_day BETWEEN ? AND ?';
const MILESTONES_SHOW = areaShows('milestones');

/**
 * `first` and `last` are readings in order of time. `min` and `max` are the borders of the scale,
 * not the lowest and highest reading.
 */
interface ScaleEnds {
  readonly key: string;
  readonly first: number;
  readonly last: number;
  readonly min: number;
  readonly max: number;
}

/** Measured against each scale's own range. */
const findBiggestChange = (scales: readonly ScaleEnds[]): ScaleChange | null => {
  // A move from 2 to 5 on a scale of 0 to 10 covers three tenths of it and so outranks one from 20
  // to 40 on a scale of 0 to 100, though the second has the larger plain difference.
  const distance = ({ first, last, ...range }: ScaleEnds) =>
    Math.abs(normalizeInRange(last, range) - normalizeInRange(first, range));
  // Equal distances are settled by the key, so the same data give the same answer whatever order
  // the rows come in.
  const [biggest] = scales.toSorted(
    (a, b) => distance(b) - distance(a) || a.key.localeCompare(b.key),
  );
  if (!biggest) return null;
  const { key, first, last } = biggest;
  return { key, from: first, to: last, change: last - first };
};

export const makeRecap = (db: JournalDatabase) => {
  // The window must reach to the end of the partition: by default it stops at the current row, and
  // `last_value` would then give each row its own value. Readings 2, 5, 4 thus yield three equal
  // rows with first 2 and last 4, which DISTINCT folds into one. A scale with a single reading has
  // no change and is dropped by the count.
  const readScaleEnds = (from: EpochDay, to: EpochDay): Promise<ScaleEnds[]> =>
    db.query(
      `SELECT DISTINCT key, first, last, min, max FROM (
         SELECT d.key, d.min_value AS min, d.max_value AS max, first_value(v.value) OVER scale AS first,
           last_value(v.value) OVER scale AS last, count(*) OVER scale AS count
         FROM entry e JOIN entry_dimension_value v ON v.entry_id = e.id
           JOIN gender_dimension d ON d.id = v.dimension_id
         WHERE ${LIVE_IN_SPAN} AND d.hidden = 0
         WINDOW scale AS (PARTITION BY d.id ORDER BY e.epoch_day, e.timestamp, e.id
           ROWS BETWEEN UNBOUNDED PRECEDING AND UNBOUNDED FOLLOWING))
       WHERE count > 1`,
      [from, to],
    );

  /** The first photo of each quarter, so that the pictures span the whole time. */
  const readHighlights = async (from: EpochDay, to: EpochDay): Promise<RecapPhoto[]> => {
    // The quarters hold equal numbers of photos, not equal lengths of time: ten photos split into
    // 3, 3, 2 and 2, so the 1st, 4th, 7th and 9th are taken. With fewer than four, each is its own
    // quarter and all are returned. A photo's own day goes before that of its entry or milestone,
    // and one without any day fails the range test.
    const rows = await db.query<Omit<RecapPhoto, 'starred'> & { starred: number }>(
      `WITH taken AS (
         SELECT p.id AS row_id, p.uuid AS id, p.file_path AS fileName, p.starred, p.order_index,
           coalesce(p.epoch_day_override, e.epoch_day, m.epoch_day) AS epochDay
         FROM photo p LEFT JOIN entry e INDEXED BY ${ENTRY_DAYS_INDEX} ON e.id = p.entry_id
           LEFT JOIN milestone m ON m.id = p.milestone_id
         WHERE e.trashed_at IS NULL AND (p.milestone_id IS NULL OR ${MILESTONES_SHOW})),
       quartered AS (
         SELECT *, ntile(${RECAP_PHOTO_COUNT}) OVER (ORDER BY epochDay, order_index, row_id) AS quarter
         FROM taken WHERE epochDay BETWEEN ? AND ?),
       placed AS (
         SELECT *, row_number() OVER (
           PARTITION BY quarter ORDER BY epochDay, order_index, row_id) AS place
         FROM quartered)
       SELECT id, fileName, starred, epochDay FROM placed WHERE place = 1 ORDER BY quarter`,
      [from, to],
    );
    return rows.map((row) => ({ ...row, starred: sqlFlag(row.starred) }));
  };

  return {
    async recap(from: EpochDay, to: EpochDay): Promise<Recap> {
      // A count without grouping gives one row even for an empty span, so `counted` is always
      // there. Tags with equal counts are ordered by id, which keeps the choice of the top three
      // stable.
      const [[counted], topTags, milestones, scales, photoHighlights] = await Promise.all([
        db.query<{ entryCount: number; averageMood: number | null }>(
          `SELECT count(*) AS entryCount, avg(e.mood) AS averageMood FROM entry e
           WHERE ${LIVE_IN_SPAN}`,
          [from, to],
        ),
        db.query<{ id: string; count: number }>(
          `SELECT coalesce(t.key, t.uuid) AS id, count FROM (
             SELECT l.tag_id, count(*) AS count FROM entry e JOIN entry_tag l ON l.entry_id = e.id
             WHERE ${LIVE_IN_SPAN} GROUP BY l.tag_id)
           JOIN tag t ON t.id = tag_id ORDER BY count DESC, id LIMIT ${RECAP_TAG_COUNT}`,
          [from, to],
        ),
        db.query<{ id: string; name: string; epochDay: number }>(
          `SELECT uuid AS id, name, epoch_day AS epochDay FROM milestone
           WHERE epoch_day BETWEEN ? AND ? AND ${MILESTONES_SHOW}
           ORDER BY epoch_day, uuid`,
          [from, to],
        ),
        readScaleEnds(from, to),
        readHighlights(from, to),
      ]);
      return {
        ...counted,
        topTags,
        milestones,
        biggestDimensionChange: findBiggestChange(scales),
        photoHighlights,
      };
    },
  };
};
