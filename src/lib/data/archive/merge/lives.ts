/**
 * Decides which records two devices keep, from what both hold and what both have deleted. Both come to the
 * same result, whichever merges first.
 */
import { notesKey } from '../../health/surgeryNotes.ts';
import { nameOf, type Deletion, type DeletionTimes } from '../sections/deletions.ts';

export interface KnownRow extends Pick<Deletion, 'table' | 'id'> {
  readonly name: string;
  readonly changedAt: number;
  readonly isBuiltIn?: boolean;
  /** The name of the record that it is a part of. */
  readonly record?: string;
}

/** Of a row that both devices have, the later change counts. */
export const joinRows = (here: readonly KnownRow[], there: readonly KnownRow[]): KnownRow[] => {
  const rows = new Map(here.map((row) => [row.name, row]));
  for (const row of there) {
    const known = rows.get(row.name);
    if (!known) rows.set(row.name, row);
    else if (row.changedAt > known.changedAt) {
      rows.set(row.name, { ...row, isBuiltIn: known.isBuiltIn });
    }
  }
  return [...rows.values()];
};

/** The app deletes a record and its parts with one action; on a slow phone that takes its time. */
const ONE_ACTION_MS = 5000;

/**
 * A row goes if it wasn't changed after its deletion, and takes its parts along. A change of a part counts as
 * one of its record. A part that was only deleted along with its record stays, or comes back, with it.
 */
export const decideLives = (
  /** Records before their parts. */
  rows: readonly KnownRow[],
  devices: readonly DeletionTimes[],
) => {
  /** When the row was deleted, unless it only went along with its record. */
  const deletedByItself = ({ name, record = '' }: KnownRow) =>
    latest(
      devices.map((deletedAt) => {
        const own = deletedAt.get(name);
        const ofRecord = deletedAt.get(record);
        const wentAlong =
          own !== undefined && ofRecord !== undefined && own >= ofRecord - ONE_ACTION_MS;
        return wentAlong ? undefined : own;
      }),
    );
  /** The notes on a surgery have a time of their own, and count as a change of it. */
  const withNotes = (row: KnownRow) => {
    const notes = nameOf({ table: row.table, id: notesKey(row.id) });
    return { ...row, changedAt: latest([row.changedAt, ...devices.map((one) => one.get(notes))]) };
  };
  const changedAt = lastChanges(rows.map(withNotes), deletedByItself);

  const gone = new Map<string, Deletion>();
  /** Rows that weren't changed after their deletion, but stay: a part was changed, or their record stays. */
  const keptByOthers: Deletion[] = [];
  for (const row of rows) {
    const { name, table, id, record = '', isBuiltIn } = row;
    if (isBuiltIn) continue;
    const deletedAt = latest(devices.map((deletions) => deletions.get(name)));
    const lastChange = changedAt.get(name)!;
    const withRecord = gone.get(record)?.deletedAt;
    const wasDeleted = lastChange <= (changedAt.has(record) ? deletedByItself(row) : deletedAt);
    if (wasDeleted) gone.set(name, { table, id, deletedAt });
    else if (withRecord !== undefined) {
      gone.set(name, { table, id, deletedAt: Math.max(deletedAt, withRecord) });
    } else if (deletedAt >= row.changedAt) {
      keptByOthers.push({ table, id, deletedAt });
    }
  }
  return { gone, keptByOthers };
};

const latest = (instants: readonly (number | undefined)[]) =>
  Math.max(...instants.map((instant) => instant ?? -Infinity));

const lastChanges = (rows: readonly KnownRow[], deletedByItself: (row: KnownRow) => number) => {
  const changes = new Map(rows.map(({ name, changedAt }) => [name, changedAt]));
  for (const row of rows.toReversed()) {
    const ofRecord = changes.get(row.record ?? '');
    const own = changes.get(row.name)!;
    if (ofRecord === undefined || own <= deletedByItself(row)) continue;
    changes.set(row.record!, Math.max(ofRecord, own));
  }
  return changes;
};
