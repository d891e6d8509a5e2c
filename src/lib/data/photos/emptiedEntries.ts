/** Photos added to a day without entries got one without a mood, which goes with the last of them. */
import { UNSAVED_ENTRY_PREFIX } from '../tables/prefRows.ts';
import { canAnythingComeBack } from './fileClaims.ts';
import type { SqlStatements } from '../sqlite/driver.ts';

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

const remove = async (db: Pick<SqlStatements, 'run'>, entryId: number) => {
  const unused = ENTRY_PARTS.map(
    (table) => `NOT EXISTS (SELECT 1 FROM ${table} WHERE entry_id = entry.id)`,
  );
  const { changes } = await db.run(
    `DELETE FROM entry WHERE id = ? AND mood IS NULL AND ifnull(note, '') = ''
       AND presentation_uuid IS NULL AND ${unused.join(' AND ')} AND ${NOTHING_UNSAVED}`,
    [entryId],
  );
  return changes > 0;
};

export const removeIfEmptied = async (db: Pick<SqlStatements, 'run'>, entryId: number) => {
  if (canAnythingComeBack()) waiting.add(entryId);
  else await remove(db, entryId);
};

/** Once nothing can come back any more. Answers whether any went. */
export const removeEmptiedMeanwhile = async (db: Pick<SqlStatements, 'run'>) => {
  if (canAnythingComeBack()) return false;
  let any = false;
  for (const id of [...waiting]) {
    any = (await remove(db, id)) || any;
    waiting.delete(id);
  }
  return any;
};
