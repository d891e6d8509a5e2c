/** Photos taken in the same pose again and again, to see what changes. */
import { makeRecordPhotos } from '../photos/recordPhotos.ts';
import { inTransaction, lastDayOnOrBefore, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid, stampedBy } from '../tables/recordIdentity.ts';
import { assertChanged, rowKeyOrUuid, sqlFlag } from '../tables/sqlRows.ts';
import type { NormalizedPhoto } from '../photos/mediaRows.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlValue } from '../sqlite/driver.ts';

/**
 * The pose is the key of a built-in pose or the uuid of one the user added, the same value that
 * ProgressPose has as its id.
 */
export interface ProgressPhoto {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly pose: string;
  readonly fileName: string;
}

export interface ProgressPose {
  readonly id: string;
  readonly builtIn: boolean;
  /** Empty for the built-in ones, which screens name in the app's language. */
  readonly name: string;
  readonly hidden: boolean;
}

/**
 * One bound value serves both comparisons, since ?1 is numbered. Statements that use this must
 * therefore bind the id first and number their other parameters from ?2.
 */
const WITH_ID = '(key = ?1 OR uuid = ?1)';

export const makeProgressPhotosArea = (db: JournalDatabase, files: PhotoStore) => {
  const photos = makeRecordPhotos(db, files, 'progress_photo');

  // The column name goes into the SQL as text, because names can't be bound; the union type limits
  // it to these two. The value itself is bound.
  const changePose = async (id: string, column: 'name' | 'hidden', value: SqlValue) => {
    const result = await db.run(
      `UPDATE progress_pose SET ${column} = ?2, ${stampedBy('?3')} WHERE ${WITH_ID}`,
      [id, value, nowMs()],
    );
    assertChanged(result, `progress pose: ${id}`);
  };

  return {
    // The left join keeps photos whose stored pose matches no row. Both p.key and p.uuid are null
    // for them, so they are shown as 'front', while the stored value stays as it was.
    getPhotos: (): Promise<ProgressPhoto[]> =>
      db.query(
        `SELECT f.uuid AS id, f.epoch_day AS epochDay, f.file_path AS fileName,
           coalesce(p.key, p.uuid, 'front') AS pose
         FROM progress_photo f LEFT JOIN progress_pose p ON f.pose = coalesce(p.key, p.uuid)
         ORDER BY f.epoch_day, f.id`,
      ),

    // For a built-in pose, key IS NULL gives 0, for an added one 1, so built-in poses come first,
    // and within each group the row id decides.
    async getPoses(): Promise<ProgressPose[]> {
      const rows = await db.query<{
        key: string | null;
        uuid: string | null;
        name: string;
        hidden: number;
      }>('SELECT key, uuid, name, hidden FROM progress_pose ORDER BY key IS NULL, id');
      return rows.map((row) => ({
        id: rowKeyOrUuid(row, 'progress pose'),
        builtIn: row.key !== null,
        name: row.name,
        hidden: sqlFlag(row.hidden),
      }));
    },

    // The row gets a uuid but no key, and the missing key is what marks it as the user's own.
    async addPose(name: string): Promise<string> {
      const id = randomUuid();
      await db.run('INSERT INTO progress_pose (uuid, name, updated_at) VALUES (?, ?, ?)', [
        id,
        name,
        nowMs(),
      ]);
      return id;
    },

    renamePose: (id: string, name: string) => changePose(id, 'name', name),
    setPoseHidden: (id: string, hidden: boolean) => changePose(id, 'hidden', hidden ? 1 : 0),

    /** The photos in this pose go with it. */
    async deletePose(id: string): Promise<void> {
      // Checked before anything is removed, so a refused call leaves photos and files untouched.
      const [builtIn] = await db.query('SELECT 1 FROM progress_pose WHERE key = ?', [id]);
      if (builtIn) throw new Error(`a built-in progress pose cannot be deleted: ${id}`);
      await photos.removeWith('pose = ?', [id], () =>
        inTransaction(db, async (scope) => {
          // Photo rows hold the pose as plain text. Left behind, they would turn up under 'front',
          // so they go in the same transaction as the pose.
          await scope.run('DELETE FROM progress_photo WHERE pose = ?', [id]);
          await scope.run('DELETE FROM progress_pose WHERE uuid = ?', [id]);
        }),
      );
    },

    addPhoto: (epochDay: EpochDay, pose: string, photo: NormalizedPhoto): Promise<string> =>
      photos.add({ epoch_day: epochDay, pose }, photo),
    deletePhoto: photos.remove,
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'progress_photo', day),
  };
};
