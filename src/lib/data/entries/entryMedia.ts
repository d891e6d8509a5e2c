/** The photos, recordings and video notes that a save takes off an entry or adds to it. */
import {
  insertPhotoRow,
  insertRecordingRow,
  insertVideoRow,
  storePhotoFiles,
  storeRecordingFile,
  storeVideoFile,
  type EntryMediaRef,
  type NormalizedPhoto,
} from '../photos/mediaRows.ts';
import {
  removeUnclaimedPhotoFiles,
  removeUnclaimedRecordingFiles,
  removeUnclaimedVideoFiles,
} from '../photos/fileClaims.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { TransactionScope } from '../sqlite/driver.ts';

/**
 * What is attached comes as content, what is removed is named by uuid. A list left out means the
 * same as an empty one.
 */
export interface EntryMediaChanges {
  readonly attachPhotos?: readonly (NormalizedPhoto & {
    /**
     * Left out and null are alike: the photo's row is then written with null for its day.
     */
    readonly epochDayOverride?: EpochDay | null;
  })[];
  readonly removePhotoIds?: readonly string[];
  readonly attachRecordings?: readonly Uint8Array[];
  readonly removeRecordingIds?: readonly string[];
  readonly attachVideos?: readonly Uint8Array[];
  readonly removeVideoIds?: readonly string[];
}

interface FileRow {
  readonly file_path: string;
}

/** The media of some entries, collected before their rows go. */
export interface EntryFiles {
  readonly photos: readonly FileRow[];
  readonly recordings: readonly FileRow[];
  readonly videos: readonly FileRow[];
}

/**
 * The order matters: `removalsOf` and the result of `collectEntryFiles` are matched to these by
 * position. The table names go straight into the SQL, so they have to stay constants.
 */
const kinds = [
  { table: 'photo', word: 'photo', files: 'photos' },
  { table: 'voice_recording', word: 'recording', files: 'recordings' },
  { table: 'video_note', word: 'video note', files: 'videos' },
] as const;

/**
 * Same order as `kinds`.
 */
const removalsOf = (changes: EntryMediaChanges) => [
  changes.removePhotoIds ?? [],
  changes.removeRecordingIds ?? [],
  changes.removeVideoIds ?? [],
];

/** `entryId` is null for a new entry, which owns nothing yet. */
export const checkRemovals = async (
  db: JournalDatabase,
  changes: EntryMediaChanges,
  entryId: number | null,
): Promise<EntryFiles> => {
  // Only reads and checks. The paths have to be picked up now, since they stand in the rows that
  // the save is going to delete.
  const removed: Record<keyof EntryFiles, FileRow[]> = { photos: [], recordings: [], videos: [] };
  for (const [index, { table, word, files }] of kinds.entries()) {
    // A set, so that an id named twice gives its file once.
    const ids = new Set(removalsOf(changes)[index]);
    if (ids.size === 0) continue;
    const rows = await db.query<FileRow & { uuid: string; entry_id: number | null }>(
      `SELECT uuid, entry_id, file_path FROM ${table}
       WHERE uuid IN (SELECT value FROM json_each(?))`,
      [JSON.stringify([...ids])],
    );
    // Goes through the ids asked for, not the rows found; otherwise an unknown id would pass
    // unnoticed.
    for (const id of ids) {
      const row = rows.find(({ uuid }) => uuid === id);
      if (!row) throw new Error(`unknown ${word}: ${id}`);
      if (entryId === null) throw new Error(`${word} ${id} does not belong to a new entry`);
      // Also stops a row whose `entry_id` is null, which no entry owns.
      if (row.entry_id !== entryId) {
        throw new Error(`${word} ${id} does not belong to entry: ${entryId}`);
      }
      removed[files].push(row);
    }
  }
  return removed;
};

/** Writes the new files; what it gives back writes and deletes the rows. */
export const storeEntryMedia = async (files: PhotoStore, changes: EntryMediaChanges) => {
  // The first of two steps: the slow writing of files happens here, outside the function that
  // needs a transaction. Files go one at a time and keep the order they were given in.
  const photos: { ref: EntryMediaRef; day: EpochDay | null }[] = [];
  for (const photo of changes.attachPhotos ?? []) {
    photos.push({ ref: await storePhotoFiles(files, photo), day: photo.epochDayOverride ?? null });
  }
  const recordings: EntryMediaRef[] = [];
  for (const bytes of changes.attachRecordings ?? []) {
    recordings.push(await storeRecordingFile(files, bytes));
  }
  const videos: EntryMediaRef[] = [];
  for (const bytes of changes.attachVideos ?? []) videos.push(await storeVideoFile(files, bytes));

  return async (scope: TransactionScope, entryId: number) => {
    for (const [index, { table }] of kinds.entries()) {
      const removed = removalsOf(changes)[index];
      if (removed.length === 0) continue;
      // Asks for the entry again, so an id that belongs elsewhere deletes nothing even if
      // `checkRemovals` was not called before.
      await scope.run(
        `DELETE FROM ${table} WHERE entry_id = ? AND uuid IN (SELECT value FROM json_each(?))`,
        [entryId, JSON.stringify(removed)],
      );
    }
    for (const { ref, day } of photos) {
      await insertPhotoRow(scope, { entryId, milestoneId: null }, ref, day);
    }
    for (const ref of recordings) await insertRecordingRow(scope, entryId, ref);
    for (const ref of videos) await insertVideoRow(scope, entryId, ref);
  };
};

export const collectEntryFiles = async (
  db: JournalDatabase,
  entryIds: readonly number[],
): Promise<EntryFiles> => {
  // One JSON text carries the ids, however many there are; an empty list finds no files.
  const list = JSON.stringify(entryIds);
  // The three results come back in the order of `kinds`, whichever query ends first.
  const [photos, recordings, videos] = await Promise.all(
    kinds.map(({ table }) =>
      db.query<FileRow>(
        `SELECT file_path FROM ${table} WHERE entry_id IN (SELECT value FROM json_each(?))`,
        [list],
      ),
    ),
  );
  return { photos, recordings, videos };
};

export const removeEntryFiles = async (
  db: JournalDatabase,
  files: PhotoStore,
  { photos, recordings, videos }: EntryFiles,
) => {
  // Meant for after the rows are gone, with paths collected before. The kinds go in turn, so an
  // error in one leaves the later ones untouched.
  await removeUnclaimedPhotoFiles(db, files, photos);
  await removeUnclaimedRecordingFiles(db, files, recordings);
  await removeUnclaimedVideoFiles(db, files, videos);
};
