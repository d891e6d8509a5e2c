/** The notes on a surgery have the lines of both devices, except those that were taken out on one of them. */
import { notesKey, takenOutKey } from '../../health/surgeryNotes.ts';
import { joinLines, linesOf } from '../../rules/textLines.ts';
import { nameOf, type DeletionTimes } from '../sections/deletions.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

export interface Surgery {
  readonly id: string;
  readonly notes: string;
  readonly updatedAt?: number;
}

/**
 * Without the lines that were taken out elsewhere. If a device knows of that, and has such a line all the same,
 * the person has written it again.
 */
const linesLeft = ({ id, notes }: Surgery, known: DeletionTimes, knownElsewhere: DeletionTimes) =>
  linesOf(notes).filter((line) => {
    const name = nameOf({ table: 'procedure', id: takenOutKey(id, line) });
    return (known.get(name) ?? 0) >= (knownElsewhere.get(name) ?? 0);
  });

/** Earlier releases dated only the surgery as a whole. */
const notedAt = ({ id, updatedAt = 0 }: Surgery, known: DeletionTimes) =>
  known.get(nameOf({ table: 'procedure', id: notesKey(id) })) ?? updatedAt;

/** Runs before the sections write their records. The function that it gives runs after that. */
export const joinNotes = async (
  db: TransactionScope,
  surgeriesThere: readonly Surgery[],
  [deletedHere, deletedThere]: readonly [DeletionTimes, DeletionTimes],
) => {
  const surgeriesHere = await db.query<Surgery>(
    'SELECT uuid AS id, notes, updated_at AS "updatedAt" FROM procedure',
  );
  const joined = surgeriesHere.flatMap((here) => {
    const there = surgeriesThere.find(({ id }) => id === here.id);
    if (!there) return [];
    const own = linesLeft(here, deletedHere, deletedThere);
    const others = linesLeft(there, deletedThere, deletedHere);
    // At the same instant both devices must begin with the same text.
    const ahead =
      notedAt(here, deletedHere) - notedAt(there, deletedThere) ||
      (here.notes > there.notes ? 1 : -1);
    return [[here.id, ahead > 0 ? joinLines(own, others) : joinLines(others, own)]];
  });
  return () =>
    db.run(
      `UPDATE procedure SET notes = value ->> 1, updated_at = updated_at + 1
       FROM json_each(?) WHERE uuid = value ->> 0 AND notes <> value ->> 1`,
      [JSON.stringify(joined)],
    );
};
