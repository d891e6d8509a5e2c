/** How the person felt about a part of their body: over all parts, and one of them in detail. */
import { makeHairRemovalTable, type HairRemovalSession } from '../body/hairRemoval.ts';
import { regionHairRemovalAreas } from '../body/hairRemovalAreas.ts';
import { areaShows } from '../tables/hiddenAreas.ts';
import { presentationFilter, sqlFlag } from '../tables/sqlRows.ts';
import { isOnSide, sideIntensity, type RegionSide } from './entryValues.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface BodyRegionSummary {
  readonly region: string;
  /** The side with more ratings. */
  readonly side: RegionSide | null;
  /** How strong that side was on average, from 0 to 100. */
  readonly value: number | null;
  /** There are ratings on both sides. */
  readonly mixed: boolean;
  /**
   * Ratings on both sides together, while `sideCount` has those of the chosen side.
   */
  readonly count: number;
  readonly sideCount: number;
}

/**
 * One row of the map query. An average is null when its side has no ratings, since SQL's avg over
 * nothing is null.
 */
interface RegionSides {
  readonly region: string;
  readonly dysphoriaCount: number;
  readonly euphoriaCount: number;
  readonly dysphoria: number | null;
  readonly euphoria: number | null;
}

/**
 * The number of ratings picks the side, not their strength: three of dysphoria averaging 20
 * against one of euphoria at 90 give dysphoria with value 20, mixed, count 4 and sideCount 3.
 */
export const summarizeBodyRegion = (sides: RegionSides): BodyRegionSummary => {
  const { region, dysphoriaCount, euphoriaCount, dysphoria, euphoria } = sides;
  const count = dysphoriaCount + euphoriaCount;
  // Has to come before the comparison: 0 against 0 would count as a tie, and the tie would go to
  // dysphoria for a part that has no ratings.
  if (count === 0) {
    return { region, side: null, value: null, mixed: false, count, sideCount: 0 };
  }
  // With equal counts the higher average decides: two each at 40 and 55 lean to euphoria. If the
  // averages are equal too, dysphoria is taken.
  const leansDown =
    dysphoriaCount === euphoriaCount
      ? (dysphoria ?? 0) >= (euphoria ?? 0)
      : dysphoriaCount > euphoriaCount;
  const mixed = dysphoriaCount > 0 && euphoriaCount > 0;
  return leansDown
    ? { region, side: 'dysphoria', value: dysphoria, mixed, count, sideCount: dysphoriaCount }
    : { region, side: 'euphoria', value: euphoria, mixed, count, sideCount: euphoriaCount };
};

/**
 * Callers check `kind` first; the other fields exist just on a reading, so none of them has to be
 * tested for null.
 */
export type BodyRegionReading =
  | { readonly kind: 'none' }
  | {
      readonly kind: 'reading';
      readonly axis: RegionSide;
      readonly value: number;
      readonly mixed: boolean;
      readonly count: number;
    };

/**
 * The `count` here is the summary's `sideCount`, not its `count`: it says how many ratings the
 * value rests on. Rounding waits until this step, so 54.5 becomes 55 here while the summary keeps
 * the exact average.
 */
export const bodyRegionReading = (summary?: BodyRegionSummary | null): BodyRegionReading => {
  if (!summary || summary.side === null || summary.value === null) return { kind: 'none' };
  const { side: axis, value, mixed, sideCount: count } = summary;
  return { kind: 'reading', axis, value: Math.round(value), mixed, count };
};

/**
 * A side is null when the rating doesn't lie on it, which is different from an intensity of 0.
 */
export interface RegionRating {
  readonly entryId: number;
  readonly epochDay: EpochDay;
  readonly dysphoria: number | null;
  readonly euphoria: number | null;
  readonly note?: string;
}

/**
 * Photos from entries carry `entryId`; those from hair removal come without it, and `source` tells
 * them apart.
 */
export interface RegionPhoto {
  readonly id: string;
  readonly fileName: string;
  readonly epochDay: EpochDay;
  readonly starred: boolean;
  readonly source: 'entry' | 'hair_removal';
  readonly entryId?: number;
}

export interface BodyRegionBreakdown {
  readonly region: string;
  /** The newest first. */
  readonly trajectory: readonly RegionRating[];
  readonly averageDysphoria: number | null;
  readonly averageEuphoria: number | null;
  readonly latestDysphoria: number | null;
  readonly latestEuphoria: number | null;
  readonly photos: readonly RegionPhoto[];
  readonly hairRemovalSessions: readonly HairRemovalSession[];
  readonly isEmpty: boolean;
}

/**
 * There is no ELSE, so a value on the other side becomes null, which count and avg skip. That lets
 * one pass over the rows give both sides. The text names `r.value`, so each query that uses it
 * must call the ratings table `r`.
 */
const side = (which: RegionSide) =>
  `CASE WHEN ${isOnSide('r.value', which)} THEN ${sideIntensity('r.value', which)} END`;

/**
 * Relies on the ratings being newest first. Nulls are dropped while zeros stay: for null, 30, 50
 * the latest is 30 and the average 40. With nothing left both are null, which also avoids dividing
 * by 0.
 */
const ratingsOf = (ratings: readonly RegionRating[], which: RegionSide) => {
  const values = ratings.flatMap((rating) => rating[which] ?? []);
  return {
    latest: values[0] ?? null,
    average:
      values.length > 0 ? values.reduce((sum, value) => sum + value, 0) / values.length : null,
  };
};

export const makeBodyRegionStats = (db: JournalDatabase) => {
  // A photo belongs to an entry, not to a part of the body, so it turns up under each part that
  // its entry rated. The region's placeholder stands in the join, before those of the filter, and
  // the parameters keep that order.
  const readEntryPhotos = async (region: string, presentation?: string | null) => {
    const filter = presentationFilter(presentation);
    const rows = await db.query<{
      id: string;
      fileName: string;
      epochDay: number;
      starred: number;
      entryId: number;
    }>(
      `SELECT p.uuid AS id, p.file_path AS fileName, e.epoch_day AS epochDay, p.starred,
         e.id AS entryId
       FROM photo p JOIN entry e ON e.id = p.entry_id
         JOIN entry_body_region r ON r.entry_id = e.id AND r.region = ?
       WHERE e.trashed_at IS NULL${filter.sql}
       ORDER BY e.epoch_day DESC, p.order_index, p.id`,
      [region, ...filter.params],
    );
    return rows.map((row) => ({
      ...row,
      starred: sqlFlag(row.starred),
      source: 'entry' as const,
    }));
  };

  /** However the person presented: hair doesn't ask. */
  const readHairRemoval = async (region: string) => {
    // Parts without hair removal areas are answered here without touching the database.
    const hairAreas = regionHairRemovalAreas(region);
    if (hairAreas.length === 0) return { photos: [], sessions: [] };
    // Starts with the bare column name because the photo query writes `s.` directly before it;
    // anything put in front of `area` would break that query. The areas travel as one JSON array,
    // so there is a single placeholder however many there are.
    const inAreas = `area IN (SELECT value FROM json_each(?)) AND ${areaShows('hairRemovalSessions')}`;
    const listed = [JSON.stringify(hairAreas)];
    const [photos, sessions] = await Promise.all([
      db.query<{ id: string; fileName: string; epochDay: number }>(
        `SELECT p.uuid AS id, p.file_path AS fileName, s.epoch_day AS epochDay
         FROM hair_removal_photo p JOIN hair_removal_session s ON s.id = p.session_id
         WHERE s.${inAreas} ORDER BY s.epoch_day DESC, p.id`,
        listed,
      ),
      makeHairRemovalTable(db).read(`WHERE ${inAreas} ORDER BY epoch_day DESC, id DESC`, listed),
    ]);
    // The photo query reads no star, so these photos count as unstarred and fit into one list with
    // those of entries.
    return {
      photos: photos.map((photo) => ({
        ...photo,
        starred: false,
        source: 'hair_removal' as const,
      })),
      sessions,
    };
  };

  return {
    // Both days are included and trashed entries are left out. A part without a row in the span is
    // missing from the result; it doesn't come back as an empty summary.
    async bodyRegionMap(
      from: EpochDay,
      to: EpochDay,
      presentation?: string | null,
    ): Promise<BodyRegionSummary[]> {
      const filter = presentationFilter(presentation);
      const rows = await db.query<{
        region: string;
        dysphoriaCount: number;
        euphoriaCount: number;
        dysphoria: number | null;
        euphoria: number | null;
      }>(
        `SELECT r.region, count(${side('dysphoria')}) AS dysphoriaCount,
           count(${side('euphoria')}) AS euphoriaCount, avg(${side('dysphoria')}) AS dysphoria,
           avg(${side('euphoria')}) AS euphoria
         FROM entry e JOIN entry_body_region r ON r.entry_id = e.id
         WHERE e.trashed_at IS NULL AND e.epoch_day BETWEEN ? AND ?${filter.sql}
         GROUP BY r.region ORDER BY r.region`,
        [from, to, ...filter.params],
      );
      return rows.map(summarizeBodyRegion);
    },

    // Covers all days, unlike the map. The presentation narrows the ratings and the photos of
    // entries.
    async bodyRegionBreakdown(
      region: string,
      presentation?: string | null,
    ): Promise<BodyRegionBreakdown> {
      const filter = presentationFilter(presentation);
      const [ratings, entryPhotos, hairRemoval] = await Promise.all([
        db.query<{
          entryId: number;
          epochDay: number;
          dysphoria: number | null;
          euphoria: number | null;
          note: string | null;
        }>(
          `SELECT e.id AS entryId, e.epoch_day AS epochDay, ${side('dysphoria')} AS dysphoria,
             ${side('euphoria')} AS euphoria, e.note
           FROM entry e JOIN entry_body_region r ON r.entry_id = e.id AND r.region = ?
           WHERE e.trashed_at IS NULL${filter.sql}
           ORDER BY e.epoch_day DESC, e.timestamp DESC, e.id DESC`,
          [region, ...filter.params],
        ),
        readEntryPhotos(region, presentation),
        readHairRemoval(region),
      ]);
      // A null or empty note is left out altogether, so the optional field is either absent or has
      // text.
      const trajectory = ratings.map(({ note, ...rating }) =>
        note ? { ...rating, note } : rating,
      );
      // The sort is stable: on the same day, photos of entries stay before those of hair removal,
      // and each group keeps the order of its query.
      const photos = [...entryPhotos, ...hairRemoval.photos].sort(
        (a, b) => b.epochDay - a.epochDay,
      );
      const [dysphoria, euphoria] = [
        ratingsOf(trajectory, 'dysphoria'),
        ratingsOf(trajectory, 'euphoria'),
      ];
      // `isEmpty` counts records, not values: a single photo or session makes it false even when
      // all averages are null.
      return {
        region,
        trajectory,
        averageDysphoria: dysphoria.average,
        averageEuphoria: euphoria.average,
        latestDysphoria: dysphoria.latest,
        latestEuphoria: euphoria.latest,
        photos,
        hairRemovalSessions: hairRemoval.sessions,
        isEmpty: trajectory.length + photos.length + hairRemoval.sessions.length === 0,
      };
    },
  };
};
