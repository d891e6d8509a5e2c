/**
 * When each medication was counted. Doses that were taken earlier on that day are in the count already,
 * but the record tells only the day, and its time of change moves on with every other change of it. So
 * the moment is kept among the preferences, and goes into backups. For a count without one, the time of its last
 * change has to do.
 */
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

/** Among the preferences, before the id of the count. */
export const COUNT_MOMENT = 'stockCounted:';

interface Count {
  readonly quantity: number;
  readonly recordedEpochDay: EpochDay;
}

interface StoredMoment extends Count {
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
    [COUNT_MOMENT],
  );
  return (entry: Count & { readonly id: string }): number | null => {
    const row = rows.find(({ id }) => id === entry.id);
    const known = row?.value ? (JSON.parse(row.value) as StoredMoment) : undefined;
    if (known && isSameCount(known, entry)) return known.at;
    return row ? momentOnOwnDay(entry, row.changed_at) : null;
  };
};

/** The moment at which a count was entered, if that was on its day. */
export const momentOnOwnDay = ({ recordedEpochDay }: Count, at: number) =>
  epochDayOfTimestamp(at) === recordedEpochDay ? at : null;

export const noteCountMoment = (
  scope: JournalDatabase,
  id: string,
  { quantity, recordedEpochDay }: Count,
  at: number | null,
) =>
  writePrefRow(scope, COUNT_MOMENT + id, {
    quantity,
    recordedEpochDay,
    at,
  } satisfies StoredMoment);

export const forgetCountMoment = (scope: JournalDatabase, id: string) =>
  scope.run('DELETE FROM pref WHERE key = ?', [COUNT_MOMENT + id]);
