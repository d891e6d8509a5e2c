/** How long something was worn in each week. */
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  startOfWeek,
  type EpochDay,
} from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface WeeklyWear {
  /** A Monday. */
  readonly weekStart: EpochDay;
  readonly hours: number;
}

const HOUR_MS = 3_600_000;

const weekOf = (timestamp: number): EpochDay => startOfWeek(epochDayOfTimestamp(timestamp));

/** Cut at local midnights: the week of a clock change is an hour longer or shorter. */
const addToWeeks = (weeks: Map<EpochDay, number>, start: number, end: number) => {
  let from = start;
  while (from < end) {
    const monday = weekOf(from);
    const to = Math.min(end, startOfDayTimestamp(monday + 7));
    weeks.set(monday, (weeks.get(monday) ?? 0) + to - from);
    from = to;
  }
};

export const makeWearStats = (db: JournalDatabase) => ({
  /** A session that is still running counts up to `now`. */
  async weeklyWearHours(from: EpochDay, to: EpochDay, now: number): Promise<WeeklyWear[]> {
    const [spanStart, spanEnd] = [startOfDayTimestamp(from), startOfDayTimestamp(to + 1)];
    const sessions = await db.query<{ start: number; duration: number | null }>(
      `SELECT start_timestamp AS start, duration_ms AS duration FROM wear_session
       WHERE start_timestamp < ?
         AND (duration_ms IS NULL OR start_timestamp + duration_ms > ?)`,
      [spanEnd, spanStart],
    );
    const weeks = new Map<EpochDay, number>();
    for (const { start, duration } of sessions) {
      const end = duration === null ? now : start + duration;
      addToWeeks(weeks, Math.max(start, spanStart), Math.min(end, spanEnd));
    }
    return [...weeks]
      .sort(([a], [b]) => a - b)
      .map(([weekStart, ms]) => ({ weekStart, hours: ms / HOUR_MS }));
  },
});
