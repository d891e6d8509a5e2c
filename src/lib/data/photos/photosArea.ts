/** The photos of entries and milestones. */
import { ENTRY_DAYS_INDEX } from '../schema/entryDays.ts';
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { removeIfEmptied } from './emptiedEntries.ts';
import { removeUnclaimedPhotoFiles, withNewFiles } from './fileClaims.ts';
import {
  insertPhotoRow,
  resolvePhotoOwner,
  storePhotoFiles,
  toEntryPhoto,
  type EntryPhoto,
  type NormalizedPhoto,
} from './mediaRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlValue } from '../sqlite/driver.ts';
import type { PhotoStore } from './photoStore.ts';

export interface JournalPhoto extends EntryPhoto {
  readonly epochDay: EpochDay;
  /** Null for the photos of entries. */
  readonly milestoneName: string | null;
}

export const makePhotosArea = (db: JournalDatabase, files: PhotoStore) => {
  // `column` becomes part of the SQL, so it must be a fixed name and never input. The parameters
  // follow the placeholders: the value, the time for STAMP, then the id.
  const update = async (id: string, column: string, value: SqlValue) => {
    const result = await db.run(`UPDATE photo SET ${column} = ?, ${STAMP} WHERE uuid = ?`, [
      value,
      nowMs(),
      id,
    ]);
    assertChanged(result, `photo: ${id}`);
  };

  return {
    async attach(
      owner: { readonly entryId: number } | { readonly milestoneId: string },
      photo: NormalizedPhoto & { readonly epochDayOverride?: EpochDay | null },
    ) {
      // Comes before the files, so an owner that cannot be resolved leaves nothing stored.
      const resolved = await resolvePhotoOwner(db, owner);
      return withNewFiles(db, files, async (store) => {
        // The row takes its file name from what was stored, so the files have to be written first.
        const stored = await storePhotoFiles(store, photo);
        return insertPhotoRow(db, resolved, stored, photo.epochDayOverride ?? null);
      });
    },

    async remove(id: string) {
      const rows = await inTransaction(db, async (scope) => {
        // Read before the delete, as the row is the only place here that gives the file and the
        // entry.
        const found = await scope.query<{ file_path: string; entry_id: number | null }>(
          'SELECT file_path, entry_id FROM photo WHERE uuid = ?',
          [id],
        );
        await scope.run('DELETE FROM photo WHERE uuid = ?', [id]);
        // Runs after the photo's row is gone and in the same transaction, so both changes hold or
        // neither does. The id here is the entry's, and null for a photo without one.
        for (const { entry_id: id } of found) if (id !== null) await removeIfEmptied(scope, id);
        return found;
      });
      // Waits for the transaction to end: a rollback would bring the row back, but not a deleted
      // file.
      await removeUnclaimedPhotoFiles(db, files, rows);
    },

    async inJournal(): Promise<JournalPhoto[]> {
      // The day is the photo's own override if it has one, else that of its entry, else that of
      // its milestone: an override of 20100 wins over an entry on day 20090. Photos of trashed
      // entries are left out, while those without an entry pass, since the join gives them a null
      // trashed_at.
      const rows = await db.query<{
        uuid: string;
        file_path: string;
        starred: number;
        day: number;
        milestone_name: string | null;
      }>(`
        SELECT p.uuid, p.file_path, p.starred, m.name AS milestone_name,
          COALESCE(p.epoch_day_override, e.epoch_day, m.epoch_day) AS day
        FROM photo p LEFT JOIN entry e INDEXED BY ${ENTRY_DAYS_INDEX} ON e.id = p.entry_id
          LEFT JOIN milestone m ON m.id = p.milestone_id
        WHERE e.trashed_at IS NULL ORDER BY day, p.order_index, p.id`);
      return rows.map((row) => ({
        ...toEntryPhoto(row),
        epochDay: row.day,
        milestoneName: row.milestone_name,
      }));
    },

    setStarred: (id: string, starred: boolean) => update(id, 'starred', starred ? 1 : 0),
    // Null takes the override away, and the photo goes back to the day of its entry or milestone.
    setEpochDayOverride: (id: string, day: EpochDay | null) =>
      update(id, 'epoch_day_override', day),
  };
};
