/**
 * When each medication was counted. Doses that were taken earlier on that day are in the count already,
 * but the record tells only the day, and its time of change moves on with every other change of it. So
 * the moment is kept among the preferences, and goes into backups. For a count without one, the time of its last
 * change has to do.
 */
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { makeDoseScheduleMethods } from '../doses/doseSchedules.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

/** Among the preferences, before the id of the count. */
export const COUNT_MOMENT = 'stockCounted:';

interface Count {
  readonly quantity: number;
  readonly recordedEpochDay: EpochDay;
}

export interface CountMoment {
  readonly at: number;
  /** The ids of doses that were logged before the count, in the same minute: a dose's time has no seconds. */
  readonly dosesBefore: readonly string[];
  /** When the doses of each regimen were due: its reminders may be moved after the count. */
  readonly dueTimes: Readonly<Record<string, readonly string[]>>;
}

interface StoredMoment extends Count, Partial<Omit<CountMoment, 'at'>> {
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
  return (entry: Count & { readonly id: string }): CountMoment | null => {
    const row = rows.find(({ id }) => id === entry.id);
    const known = row?.value ? (JSON.parse(row.value) as StoredMoment) : undefined;
    const isKnown = known !== undefined && isSameCount(known, entry);
    const at = isKnown ? known.at : row ? ofOwnDay(entry, row.changed_at) : null;
    const { dosesBefore = [], dueTimes = {} } = isKnown ? known : {};
    return at === null ? null : { at, dosesBefore, dueTimes };
  };
};

const ofOwnDay = ({ recordedEpochDay }: Count, at: number) =>
  epochDayOfTimestamp(at) === recordedEpochDay ? at : null;

export const startOfMinute = (timestamp: number) => timestamp - (timestamp % 60_000);

/** For a count that is being entered. */
export const readNewMoment = async (
  scope: JournalDatabase,
  count: Count,
  countedAt = nowMs(),
): Promise<CountMoment | null> => {
  const at = ofOwnDay(count, countedAt);
  if (at === null) return null;
  const doses = await scope.query<{ uuid: string }>(
    'SELECT uuid FROM dose_event WHERE timestamp BETWEEN ? AND ?',
    [startOfMinute(at), at],
  );
  const schedules = await makeDoseScheduleMethods(scope).getSchedules();
  const dueTimes = schedules.flatMap(({ episodeId, times }) => (times ? [[episodeId, times]] : []));
  return {
    at,
    dosesBefore: doses.map(({ uuid }) => uuid),
    dueTimes: Object.fromEntries(dueTimes),
  };
};

export const noteCountMoment = (
  scope: JournalDatabase,
  id: string,
  { quantity, recordedEpochDay }: Count,
  moment: CountMoment | null,
) => {
  const stored: StoredMoment = { quantity, recordedEpochDay, at: null, ...moment };
  return writePrefRow(scope, COUNT_MOMENT + id, stored);
};

export const forgetCountMoment = (scope: JournalDatabase, id: string) =>
  scope.run('DELETE FROM pref WHERE key = ?', [COUNT_MOMENT + id]);
