/** Photos that a kind of record keeps in a table of its own, such as those of a surgery. */
import { nowMs } from '../tables/recordIdentity.ts';
import { removeUnclaimedPhotoFiles, withNewFiles } from './fileClaims.ts';
import { storePhotoFiles, type NormalizedPhoto } from './mediaRows.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { SqlParameters, SqlValue } from '../sqlite/driver.ts';
import type { PhotoStore } from './photoStore.ts';

export const makeRecordPhotos = (db: JournalDatabase, files: PhotoStore, table: string) => {
  /** Runs a delete, and then removes the files of the photos that went with it. */
  const removeWith = async (
    where: string,
    parameters: SqlParameters,
    remove: () => Promise<unknown>,
  ) => {
    const photos = await db.query<{ file_path: string }>(
      `SELECT file_path FROM ${table} WHERE ${where}`,
      parameters,
    );
    await remove();
    await removeUnclaimedPhotoFiles(db, files, photos);
  };

  return {
    removeWith,

    /** `columns` are those beside the photo's own. Files first: a row never names a missing one. */
    add: (columns: Readonly<Record<string, SqlValue>>, photo: NormalizedPhoto) =>
      withNewFiles(db, files, async (store) => {
        const { id, fileName } = await storePhotoFiles(store, photo);
        const names = Object.keys(columns);
        await db.run(
          `INSERT INTO ${table} (uuid, file_path, updated_at, ${names.join(', ')})
           VALUES (?, ?, ?, ${names.map(() => '?').join(', ')})`,
          [id, fileName, nowMs(), ...Object.values(columns)],
        );
        return id;
      }),

    remove: (id: string) =>
      removeWith('uuid = ?', [id], () => db.run(`DELETE FROM ${table} WHERE uuid = ?`, [id])),
  };
};
