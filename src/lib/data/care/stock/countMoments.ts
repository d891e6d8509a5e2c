/**
 * When each medication was counted. Doses that were taken earlier on that day are in the count already,
 * but the record tells only the day, and its time of change moves on with every other change of it. So
 * this device remembers the moment; for a count that another one made, the change has to do.
 */
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

const PREFIX = 'stockCounted:';

interface Count {
  readonly quantity: number;
  readonly recordedEpochDay: EpochDay;
}

interface CountMoment extends Count {
  /** Null where the person entered a count of another day. */
  readonly at: number | null;
}

export const isSameCount = (one: Count, other: Count) =>
  one.quantity === other.quantity && one.recordedEpochDay === other.recordedEpochDay;

/** Gives null for a count that was entered on another day than its own. */
export const readCountMoments = async (db: JournalDatabase) => {
  const rows = await db.query<{ id: string; changed_at: number; value: string | null }>(
    `SELECT s.uuid AS id, s.updated_at AS changed_at, p.value
     FROM medication_stock s LEFT JOIN pref p ON p.key = ? || s.uuid`,
    [PREFIX],
  );
  return (entry: Count & { readonly id: string }): number | null => {
    const row = rows.find(({ id }) => id === entry.id);
    const known = row?.value ? (JSON.parse(row.value) as CountMoment) : undefined;
    if (known && isSameCount(known, entry)) return known.at;
    return row ? ofOwnDay(entry, row.changed_at) : null;
  };
};

const ofOwnDay = ({ recordedEpochDay }: Count, at: number) =>
  epochDayOfTimestamp(at) === recordedEpochDay ? at : null;

export const noteCountMoment = (
  scope: JournalDatabase,
  id: string,
  { quantity, recordedEpochDay }: Count,
  at = ofOwnDay({ quantity, recordedEpochDay }, nowMs()),
) => writePrefRow(scope, PREFIX + id, { quantity, recordedEpochDay, at } satisfies CountMoment);

export const forgetCountMoment = (scope: JournalDatabase, id: string) =>
  scope.run('DELETE FROM pref WHERE key = ?', [PREFIX + id]);
