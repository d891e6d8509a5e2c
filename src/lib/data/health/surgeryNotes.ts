/**
 * How somebody heals is told day by day, on whichever device is at hand, and all of it in one text. The journal
 * remembers which lines were taken out of that text, and when it was last changed: a merge keeps all other lines,
 * the last ones at the end.
 */
import { fnv1a32 } from '../rules/fnv1a.ts';
import { linesOf, without } from '../rules/textLines.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import type { TransactionScope } from '../sqlite/driver.ts';

/**
 * Names a line among the deleted records, which every release keeps and passes on. Its words can't be read
 * there any more.
 */
export const takenOutKey = (surgeryId: string, line: string) =>
  `line ${surgeryId} ${fnv1a32(line)}`;

/** Under this name, the moment of the last change stands there, too. */
export const notesKey = (surgeryId: string) => `notes ${surgeryId}`;

export const writeNotes = async (
  scope: TransactionScope,
  id: string,
  change: (before: string) => string,
) => {
  const [{ notes: before } = { notes: '' }] = await scope.query<{ notes: string }>(
    'SELECT notes FROM procedure WHERE uuid = ?',
    [id],
  );
  const notes = change(before);
  // Another device may have changed the surgery's date or cost meanwhile, and that must win the next merge.
  const result = await scope.run(
    'UPDATE procedure SET notes = ?, updated_at = updated_at + 1 WHERE uuid = ?',
    [notes, id],
  );
  assertChanged(result, `procedure: ${id}`);
  const takenOut = without(linesOf(before), linesOf(notes)).map((line) => takenOutKey(id, line));
  for (const key of [notesKey(id), ...takenOut]) {
    await scope.run(
      `INSERT INTO deletion (tbl, row_key, deleted_at) VALUES ('procedure', ?, ?)
       ON CONFLICT DO UPDATE SET deleted_at = max(excluded.deleted_at, deleted_at + 1)`,
      [key, nowMs()],
    );
  }
};
