/** Photos added to a day without entries got one without a mood, which goes with the last of them. */
import { UNSAVED_ENTRY_PREFIX } from '../tables/prefRows.ts';
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { canAnythingComeBack } from './fileClaims.ts';
import type { TransactionScope } from '../sqlite/driver.ts';

/** What an entry may hold beside its own words. */
export const ENTRY_PARTS = [
  'photo',
  'voice_recording',
  'video_note',
  'margin_note',
  'entry_dimension_value',
  'entry_tag',
  'entry_body_region',
];

/** What can still come back may need its entry, which then waits for that to be decided. */
const waiting = new Set<number>();

/** Unsaved words that belong to this entry would go with it. */
const NOTHING_UNSAVED = `NOT EXISTS (SELECT 1 FROM pref
  WHERE key GLOB '${UNSAVED_ENTRY_PREFIX}*' AND value ->> 'sealed' IS NOT NULL
    AND value ->> 'entryId' = entry.id)`;

const IS_EMPTY = `mood IS NULL AND ifnull(note, '') = '' AND presentation_uuid IS NULL
  AND ${ENTRY_PARTS.map(
    (table) => `NOT EXISTS (SELECT 1 FROM ${table} WHERE entry_id = entry.id)`,
  ).join(' AND ')} AND ${NOTHING_UNSAVED}`;

/** Nobody has deleted the entry itself: what another device has put into it meanwhile must keep it. */
const remove = (db: JournalDatabase, entryId: number) =>
  inTransaction(db, async (scope) => {
    const [emptied] = await scope.query<{ uuid: string }>(
      `SELECT uuid FROM entry WHERE id = ? AND ${IS_EMPTY}`,
      [entryId],
    );
    if (!emptied) return false;
    await scope.run('DELETE FROM entry WHERE id = ?', [entryId]);
    await scope.run("DELETE FROM deletion WHERE tbl = 'entry' AND row_key = ?", [emptied.uuid]);
    return true;
  });

export const removeIfEmptied = async (db: JournalDatabase, entryId: number) => {
  if (canAnythingComeBack()) waiting.add(entryId);
  else await remove(db, entryId);
};

/**
 * Runs before a merge, which takes away the photos that another device has deleted, and what it gives
 * after that. An emptied entry that the merge has only just brought goes at once: it would be in the way
 * of the same one that can still come back here.
 */
export const watchForEmptied = async (scope: TransactionScope) => {
  const [{ last }] = await scope.query<{ last: number }>(
    'SELECT ifnull(max(id), 0) AS last FROM entry',
  );
  return async () => {
    const emptied = await scope.query<{ id: number }>(`SELECT id FROM entry WHERE ${IS_EMPTY}`);
    for (const { id } of emptied) await (id > last ? remove : removeIfEmptied)(scope, id);
  };
};

/** Once nothing can come back any more. Answers whether any went. */
export const removeEmptiedMeanwhile = async (db: JournalDatabase) => {
  if (canAnythingComeBack()) return false;
  let any = false;
  for (const id of [...waiting]) {
    any = (await remove(db, id)) || any;
    waiting.delete(id);
  }
  return any;
};
