/** The rows of photos, recordings and video notes, and the files written before them. */
import { randomUuid, nowMs, STAMP } from '../tables/recordIdentity.ts';
import { sqlFlag } from '../tables/sqlRows.ts';
import { photoFileName, thumbnailFileName, videoFileName, voiceFileName } from './fileNames.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlParameters } from '../sqlite/driver.ts';
import type { PhotoStore } from './photoStore.ts';

/** A picture as it is kept: without metadata, with its thumbnail. */
export interface NormalizedPhoto {
  readonly full: Uint8Array;
  readonly thumb: Uint8Array;
  /** The day that the camera noted. Not stored with the photo, which has the day of its record. */
  readonly takenOn?: EpochDay;
}

export interface EntryMediaRef {
  readonly id: string;
  readonly fileName: string;
}

export interface EntryPhoto extends EntryMediaRef {
  readonly starred: boolean;
}

export interface PhotoOwner {
  readonly entryId: number | null;
  readonly milestoneId: number | null;
}

// Files, written before their rows

export const storePhotoFiles = async (
  files: PhotoStore,
  { full, thumb }: NormalizedPhoto,
): Promise<EntryMediaRef> => {
  const id = randomUuid();
  const fileName = photoFileName(id);
  await files.write(fileName, full);
  await files.write(thumbnailFileName(fileName), thumb);
  return { id, fileName };
};

const storeFile =
  (nameOf: (uuid: string, bytes: Uint8Array) => string) =>
  async (files: PhotoStore, bytes: Uint8Array): Promise<EntryMediaRef> => {
    const id = randomUuid();
    const fileName = nameOf(id, bytes);
    await files.write(fileName, bytes);
    return { id, fileName };
  };

export const storeRecordingFile = storeFile(voiceFileName);
export const storeVideoFile = storeFile(videoFileName);

// Rows

export const insertPhotoRow = async (
  db: JournalDatabase,
  { entryId, milestoneId }: PhotoOwner,
  { id, fileName }: EntryMediaRef,
  epochDayOverride: EpochDay | null = null,
) => {
  const [column, owner] = entryId === null ? ['milestone_id', milestoneId] : ['entry_id', entryId];
  await db.run(
    `INSERT INTO photo
       (uuid, entry_id, milestone_id, file_path, order_index, epoch_day_override, updated_at)
     SELECT ?, ?, ?, ?, COALESCE(max(order_index) + 1, 0), ?, ? FROM photo WHERE ${column} = ?`,
    [id, entryId, milestoneId, fileName, epochDayOverride, nowMs(), owner],
  );
  return id;
};

/** When a record's day is corrected, photos that had that same day move along. */
export const letPhotosFollow = (
  db: JournalDatabase,
  owner: 'entry' | 'milestone',
  id: number,
  day: EpochDay,
) =>
  db.run(
    `UPDATE photo SET epoch_day_override = NULL, ${STAMP} WHERE ${owner}_id = ?
       AND epoch_day_override = (SELECT epoch_day FROM ${owner} WHERE id = ? AND epoch_day <> ?)`,
    [nowMs(), id, id, day],
  );

const insertMediaRow =
  (table: 'voice_recording' | 'video_note') =>
  async (db: JournalDatabase, entryId: number, { id, fileName }: EntryMediaRef) => {
    await db.run(
      `INSERT INTO ${table} (uuid, entry_id, file_path, order_index, updated_at)
       SELECT ?, ?, ?, COALESCE(max(order_index) + 1, 0), ? FROM ${table} WHERE entry_id = ?`,
      [id, entryId, fileName, nowMs(), entryId],
    );
    return id;
  };

export const insertRecordingRow = insertMediaRow('voice_recording');
export const insertVideoRow = insertMediaRow('video_note');

// Reading

/** The ids of entries, given or looked for: what hangs off them is read without waiting for them. */
export interface IdQuery {
  readonly sql: string;
  readonly params: SqlParameters;
}

export const theseIds = (ids: readonly number[]): IdQuery => ({
  sql: 'SELECT value FROM json_each(?)',
  params: [JSON.stringify(ids)],
});

interface PhotoRow {
  readonly uuid: string;
  readonly file_path: string;
  readonly starred: number;
}

export const toEntryPhoto = ({ uuid, file_path, starred }: PhotoRow): EntryPhoto => ({
  id: uuid,
  fileName: file_path,
  starred: sqlFlag(starred),
});

const groupByOwner = <Row extends { readonly owner: number }, Item>(
  rows: readonly Row[],
  toItem: (row: Row) => Item,
) =>
  new Map([...Map.groupBy(rows, ({ owner }) => owner)].map(([id, list]) => [id, list.map(toItem)]));

export const photosByEntry = async (
  db: JournalDatabase,
  entryIds: IdQuery,
): Promise<Map<number, EntryPhoto[]>> => {
  const rows = await db.query<PhotoRow & { owner: number }>(
    `SELECT entry_id AS owner, uuid, file_path, starred FROM photo
     WHERE entry_id IN (${entryIds.sql}) ORDER BY order_index, id`,
    entryIds.params,
  );
  return groupByOwner(rows, toEntryPhoto);
};

/** Without ids: of every milestone that has a photo. */
export const firstPhotoByMilestone = async (
  db: JournalDatabase,
  milestoneIds?: readonly number[],
): Promise<Map<number, EntryPhoto>> => {
  if (milestoneIds?.length === 0) return new Map();
  const rows = await db.query<PhotoRow & { owner: number }>(
    `SELECT milestone_id AS owner, uuid, file_path, starred FROM photo
     WHERE ${milestoneIds ? 'milestone_id IN (SELECT value FROM json_each(?))' : 'milestone_id IS NOT NULL'}
     ORDER BY updated_at, uuid DESC`,
    milestoneIds ? [JSON.stringify(milestoneIds)] : [],
  );
  // A merge by an older release may have left two photos: the newer one counts.
  return new Map(rows.map((row) => [row.owner, toEntryPhoto(row)]));
};

const mediaByEntry =
  (table: 'voice_recording' | 'video_note') =>
  async (db: JournalDatabase, entryIds: IdQuery): Promise<Map<number, EntryMediaRef[]>> => {
    const rows = await db.query<{ owner: number; uuid: string; file_path: string }>(
      `SELECT entry_id AS owner, uuid, file_path FROM ${table}
       WHERE entry_id IN (${entryIds.sql}) ORDER BY order_index, id`,
      entryIds.params,
    );
    return groupByOwner(rows, ({ uuid, file_path }) => ({ id: uuid, fileName: file_path }));
  };

export const recordingsByEntry = mediaByEntry('voice_recording');
export const videosByEntry = mediaByEntry('video_note');

export const resolvePhotoOwner = async (
  db: JournalDatabase,
  owner: { readonly entryId: number } | { readonly milestoneId: string },
): Promise<PhotoOwner> => {
  if ('entryId' in owner) {
    const [entry] = await db.query('SELECT id FROM entry WHERE id = ?', [owner.entryId]);
    if (!entry) throw new Error(`unknown entry: ${owner.entryId}`);
    return { entryId: owner.entryId, milestoneId: null };
  }
  const [milestone] = await db.query<{ id: number }>('SELECT id FROM milestone WHERE uuid = ?', [
    owner.milestoneId,
  ]);
  if (!milestone) throw new Error(`unknown milestone: ${owner.milestoneId}`);
  return { entryId: null, milestoneId: milestone.id };
};
