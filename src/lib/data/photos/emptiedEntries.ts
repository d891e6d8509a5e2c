/**
 * Photos that are added to a day without entries get an entry of their own, without a mood. When the last
 * of these photos goes, so does the entry.
 */
import { UNSAVED_ENTRY_PREFIX } from '../tables/prefRows.ts';
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { canAnythingComeBack } from './fileClaims.ts';
import type { SqlStatements, TransactionScope } from '../sqlite/driver.ts';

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

/** Words that were typed for this entry, but not saved yet, would be lost with it. */
const NOTHING_UNSAVED = `NOT EXISTS (SELECT 1 FROM pref
  WHERE key GLOB '${UNSAVED_ENTRY_PREFIX}*' AND value ->> 'sealed' IS NOT NULL
    AND value ->> 'entryId' = entry.id)`;

const findEmptied = (db: Pick<SqlStatements, 'query'>) =>
  db.query<{ id: number }>(`SELECT id FROM entry WHERE ${IS_EMPTY}`);

const IS_EMPTY = `mood IS NULL AND ifnull(note, '') = '' AND presentation_uuid IS NULL
  AND ${ENTRY_PARTS.map(
    (table) => `NOT EXISTS (SELECT 1 FROM ${table} WHERE entry_id = entry.id)`,
  ).join(' AND ')} AND ${NOTHING_UNSAVED}`;

/**
 * Leaves no note of a deletion: nobody has deleted the entry itself, and it must stay where another device
 * has written something in it.
 */
const remove = (db: JournalDatabase, entryId: number) =>
  inTransaction(db, async (scope) => {
    const [emptied] = await scope.query<{ uuid: string }>(
      `SELECT uuid FROM entry WHERE id = ? AND ${IS_EMPTY}`,
      [entryId],
    );
    if (!emptied) return;
    await scope.run('DELETE FROM entry WHERE id = ?', [entryId]);
    await scope.run("DELETE FROM deletion WHERE tbl = 'entry' AND row_key = ?", [emptied.uuid]);
  });

/** While a deletion can be undone, the entry stays for its photos; `removeEmptiedMeanwhile` follows. */
export const removeIfEmptied = async (db: JournalDatabase, entryId: number) => {
  if (!canAnythingComeBack()) await remove(db, entryId);
};

/**
 * Called before a merge, since that removes photos that another device has deleted; the function that it
 * gives is called after the merge. An empty entry that only came with the merge goes at once: the same entry
 * may have been deleted here, and undoing that would find its place taken.
 */
export const watchForEmptied = async (scope: TransactionScope) => {
  const [{ last }] = await scope.query<{ last: number }>(
    'SELECT ifnull(max(id), 0) AS last FROM entry',
  );
  return async () => {
    const emptied = await findEmptied(scope);
    for (const { id } of emptied) await (id > last ? remove : removeIfEmptied)(scope, id);
  };
};

/** Called when a deletion can't be undone any more. Answers whether any entries went. */
export const removeEmptiedMeanwhile = async (db: JournalDatabase) => {
  if (canAnythingComeBack()) return false;
  const emptied = await findEmptied(db);
  for (const { id } of emptied) await remove(db, id);
  return emptied.length > 0;
};
