/** Notes written later beside an entry, when looking back. */
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { lastDayOnOrBefore, type JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';

/**
 * Keeps margin notes in their own table and hands them out grouped by the entry they belong to.
 * Both lookups go through one query and differ only in the subquery that picks the entries. Adding
 * and editing check that a row was touched, while removing doesn't.
 */
export interface MarginNote {
  readonly id: string;
  /** The day it was written. */
  readonly epochDay: EpochDay;
  readonly text: string;
}

export const makeMarginNotesArea = (db: JournalDatabase) => {
  /** Grouped by the entry beside which they stand. */
  const read = async (entries: string, parameter: string | number) => {
    // `entries` becomes part of the SQL text, so it has to be a fixed subquery with exactly one
    // placeholder; the caller's value goes in as `parameter`.
    const rows = await db.query<{
      uuid: string;
      entry_id: number;
      epoch_day: number;
      text: string;
    }>(
      `SELECT uuid, entry_id, epoch_day, text FROM margin_note
       WHERE entry_id IN (${entries}) ORDER BY epoch_day, id`,
      [parameter],
    );
    const notes = new Map<number, MarginNote[]>();
    for (const { uuid, entry_id, epoch_day, text } of rows) {
      const note = { id: uuid, epochDay: epoch_day, text };
      // Rows come sorted by day and then id, so appending keeps each list in that order. An entry
      // without notes has no key in the map.
      notes.set(entry_id, [...(notes.get(entry_id) ?? []), note]);
    }
    return notes;
  };

  return {
    async forEntries(entryIds: readonly number[]): Promise<Map<number, MarginNote[]>> {
      if (entryIds.length === 0) return new Map();
      return read('SELECT value FROM json_each(?)', JSON.stringify(entryIds));
    },

    /** Needs no ids of entries, so it can be read at the same time as they are. */
    forDay: (epochDay: EpochDay) => read('SELECT id FROM entry WHERE epoch_day = ?', epochDay),

    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'margin_note', day),

    async add({ entryId, epochDay, text }: { entryId: number; epochDay: EpochDay; text: string }) {
      const id = randomUuid();
      // Selecting from `entry` makes a missing or trashed entry insert zero rows, and that is what
      // assertChanged gets to see.
      const result = await db.run(
        `INSERT INTO margin_note (uuid, entry_id, epoch_day, text, updated_at)
         SELECT ?, id, ?, ?, ? FROM entry WHERE id = ? AND trashed_at IS NULL`,
        [id, epochDay, text, nowMs(), entryId],
      );
      assertChanged(result, `entry: ${entryId}`);
      return id;
    },

    async edit(id: string, text: string) {
      const result = await db.run(`UPDATE margin_note SET text = ?, ${STAMP} WHERE uuid = ?`, [
        text,
        nowMs(),
        id,
      ]);
      assertChanged(result, `margin note: ${id}`);
    },

    async remove(id: string) {
      // An id that matches nothing deletes nothing and passes quietly, so removing twice is fine.
      await db.run('DELETE FROM margin_note WHERE uuid = ?', [id]);
    },
  };
};
