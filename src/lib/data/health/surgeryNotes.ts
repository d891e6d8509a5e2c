/**
 * How somebody heals is told day by day, on whichever device is at hand, and all of it in one text. The journal
 * remembers which lines were taken out of that text: a merge keeps all others.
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

/**
 * Dates the surgery only a millisecond later: another device may have changed its date or cost meanwhile, and
 * that must win the next merge. The notes are joined anyway.
 */
export const NOTE_STAMP = 'updated_at = updated_at + 1';

export const writeNotes = async (scope: TransactionScope, id: string, notes: string) => {
  const [before] = await scope.query<{ notes: string }>(
    'SELECT notes FROM procedure WHERE uuid = ?',
    [id],
  );
  const result = await scope.run(`UPDATE procedure SET notes = ?, ${NOTE_STAMP} WHERE uuid = ?`, [
    notes,
    id,
  ]);
  assertChanged(result, `procedure: ${id}`);
  for (const line of without(linesOf(before.notes), linesOf(notes))) {
    await scope.run(
      `INSERT INTO deletion (tbl, row_key, deleted_at) VALUES ('procedure', ?, ?)
       ON CONFLICT DO UPDATE SET deleted_at = max(excluded.deleted_at, deleted_at + 1)`,
      [takenOutKey(id, line), nowMs()],
    );
  }
};
