/** The voice recordings and video notes of the journal's entries. */
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { EntryMediaRef } from '../photos/mediaRows.ts';

export interface JournalRecording extends EntryMediaRef {
  readonly epochDay: EpochDay;
  readonly entryId: number;
}

export interface JournalVideo extends EntryMediaRef {
  readonly epochDay: EpochDay;
  /** Of its entry. */
  readonly timestamp: number;
}

export const makeVoiceArea = (db: JournalDatabase) => ({
  // A recording whose entry lies in the trash is left out here, though its own row is still there.
  // The newest day comes first, then the newest entry by id; within one entry the recordings keep
  // their order_index, and the row id settles ties.
  async inJournal(): Promise<JournalRecording[]> {
    const rows = await db.query<{
      uuid: string;
      file_path: string;
      epoch_day: number;
      entry_id: number;
    }>(`
      SELECT v.uuid, v.file_path, e.epoch_day, v.entry_id
      FROM voice_recording v JOIN entry e ON e.id = v.entry_id
      WHERE e.trashed_at IS NULL ORDER BY e.epoch_day DESC, e.id DESC, v.order_index, v.id`);
    return rows.map((row) => ({
      id: row.uuid,
      fileName: row.file_path,
      epochDay: row.epoch_day,
      entryId: row.entry_id,
    }));
  },

  // An aggregate without GROUP BY gives exactly one row, even when nothing matches, so the row can
  // be taken apart without a check. With no recording up to that day, max() is null, and so is the
  // answer.
  async lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null> {
    const [row] = await db.query<{ day: number | null }>(
      `SELECT max(e.epoch_day) AS day FROM voice_recording v JOIN entry e ON e.id = v.entry_id
       WHERE e.trashed_at IS NULL AND e.epoch_day <= ?`,
      [day],
    );
    return row.day;
  },
});

export const makeVideosArea = (db: JournalDatabase) => ({
  // Days run from the oldest to the newest here, the reverse of the recordings.
  async inJournal(): Promise<JournalVideo[]> {
    const rows = await db.query<{
      uuid: string;
      file_path: string;
      epoch_day: number;
      timestamp: number;
    }>(`
      SELECT v.uuid, v.file_path, e.epoch_day, e.timestamp
      FROM video_note v JOIN entry e ON e.id = v.entry_id
      WHERE e.trashed_at IS NULL ORDER BY e.epoch_day, v.order_index, v.id`);
    return rows.map((row) => ({
      id: row.uuid,
      fileName: row.file_path,
      epochDay: row.epoch_day,
      timestamp: row.timestamp,
    }));
  },
});
