/** One moment of a day, as every read gives it: with all that hangs off it. */
import { photosByEntry, recordingsByEntry, theseIds, videosByEntry } from '../photos/mediaRows.ts';
import { rowKeyOrUuid, sqlFlag } from '../tables/sqlRows.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { EntryMediaRef, EntryPhoto, IdQuery } from '../photos/mediaRows.ts';

export interface JournalEntry {
  /** The row's id: an entry is known by it inside the app. */
  readonly id: number;
  readonly epochDay: EpochDay;
  /**
   * In milliseconds; `hasOwnTime` counts 60,000 of them to a minute.
   */
  readonly timestamp: number;
  /** 1 to 5; null only for an entry that holds photos added to a day. */
  readonly mood: number | null;
  readonly note: string;
  /** Scale keys to values. */
  readonly dims: Readonly<Record<string, number>>;
  readonly tags: readonly string[];
  readonly photos: readonly EntryPhoto[];
  readonly recordings: readonly EntryMediaRef[];
  readonly videos: readonly EntryMediaRef[];
  /** Region ids to values; a neutral one is never stored. */
  readonly bodyRegions: Readonly<Record<string, number>>;
  readonly starred: boolean;
  readonly presentationId: string | null;
}

/**
 * The raw row, with the fields that `ENTRY_COLUMNS` selects; a column added to one has to be added
 * to the other. The note may be null here, but `toJournalEntry` turns that into an empty text.
 */
export interface EntryRow {
  readonly id: number;
  readonly epoch_day: number;
  readonly timestamp: number;
  readonly mood: number | null;
  readonly note: string | null;
  readonly starred: number;
  readonly presentation_uuid: string | null;
}

export const ENTRY_COLUMNS =
  'e.id, e.epoch_day, e.timestamp, e.mood, e.note, e.starred, e.presentation_uuid';
/**
 * The id comes last to settle ties: two entries with the same day and timestamp keep a fixed
 * order, so a LIMIT cuts at the same place each time.
 */
export const NEWEST_FIRST = 'ORDER BY e.epoch_day DESC, e.timestamp DESC, e.id DESC';

/**
 * Bounds how many ids one query is given. 900 entries go as 400, 400 and 100, which makes 18
 * reads.
 */
const BATCH_SIZE = 400;

/** Six reads, however much hangs off the entries. */
export const readEntryParts = async (db: JournalDatabase, ids: IdQuery) => {
  // Begins with the bare column name, so that a query with a join can put its alias and a dot in
  // front. `ids.sql` may be a whole SELECT, as for the days, or come from a list of ids.
  const among = `entry_id IN (${ids.sql})`;
  const [dims, tags, photos, recordings, videos, regions] = await Promise.all([
    db.query<{ entry_id: number; key: string; value: number }>(
      `SELECT v.entry_id, d.key, v.value FROM entry_dimension_value v
       JOIN gender_dimension d ON d.id = v.dimension_id WHERE v.${among}`,
      ids.params,
    ),
    db.query<{ entry_id: number; key: string | null; uuid: string | null }>(
      `SELECT l.entry_id, t.key, t.uuid FROM entry_tag l JOIN tag t ON t.id = l.tag_id
       WHERE l.${among} ORDER BY t.id`,
      ids.params,
    ),
    photosByEntry(db, ids),
    recordingsByEntry(db, ids),
    videosByEntry(db, ids),
    db.query<{ entry_id: number; region: string; value: number }>(
      `SELECT entry_id, region, value FROM entry_body_region WHERE ${among}`,
      ids.params,
    ),
  ]);
  // An entry with nothing of a kind has no key in these maps, so a reader must expect undefined.
  return {
    dims: Map.groupBy(dims, ({ entry_id }) => entry_id),
    tags: Map.groupBy(tags, ({ entry_id }) => entry_id),
    regions: Map.groupBy(regions, ({ entry_id }) => entry_id),
    photos,
    recordings,
    videos,
  };
};

type EntryParts = Awaited<ReturnType<typeof readEntryParts>>;

/**
 * Pure lookup without further reads: the parts must have been read for a set of ids that includes
 * this row. What is absent becomes an empty list or object, so an entry's collections are never
 * undefined.
 */
export const toJournalEntry = (row: EntryRow, parts: EntryParts): JournalEntry => ({
  id: row.id,
  epochDay: row.epoch_day,
  timestamp: row.timestamp,
  mood: row.mood,
  note: row.note ?? '',
  dims: Object.fromEntries((parts.dims.get(row.id) ?? []).map(({ key, value }) => [key, value])),
  tags: (parts.tags.get(row.id) ?? []).map((tag) => rowKeyOrUuid(tag, 'tag')),
  photos: parts.photos.get(row.id) ?? [],
  recordings: parts.recordings.get(row.id) ?? [],
  videos: parts.videos.get(row.id) ?? [],
  bodyRegions: Object.fromEntries(
    (parts.regions.get(row.id) ?? []).map(({ region, value }) => [region, value]),
  ),
  starred: sqlFlag(row.starred),
  presentationId: row.presentation_uuid,
});

export const assembleEntries = async (
  db: JournalDatabase,
  rows: readonly EntryRow[],
): Promise<JournalEntry[]> => {
  // The batches run one after another and are appended in turn, so entry n belongs to row n;
  // `trashedEntries` depends on it. Without rows there is no query at all.
  const entries: JournalEntry[] = [];
  for (let start = 0; start < rows.length; start += BATCH_SIZE) {
    const batch = rows.slice(start, start + BATCH_SIZE);
    const parts = await readEntryParts(db, theseIds(batch.map(({ id }) => id)));
    entries.push(...batch.map((row) => toJournalEntry(row, parts)));
  }
  return entries;
};
