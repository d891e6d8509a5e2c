/**
 * Up to which day the automatic doses have been written: all that this device remembers of them. The clock
 * may have been ahead then, or be behind now, since people move the date for a game, and a phone with an
 * empty battery starts in another year.
 */
import {
  clockOfZone,
  currentTimeZone,
  epochDayOfTimestamp,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { eveningOf } from './doseSchedule.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

const KEY = 'autoLogClock';
/** Earlier releases write more here, and stop at a row that lacks it. They begin anew where there is none. */
const EARLIER_KEY = 'autoLog';
/** For so many days, the times are remembered at which the app looked at the clock. */
const MOST_LOOKS = 30;

interface LogState {
  readonly zone: string;
  /** The first day that wasn't over. */
  readonly openDay: EpochDay;
  readonly lookedAt?: readonly number[];
}

export interface LogClock extends LogState {
  readonly today: EpochDay;
  /** The first day that wasn't over when the app last looked. */
  readonly openDayBefore: EpochDay;
  /** If the clock was ahead since: the first day that wasn't over when it was last right. */
  readonly aheadSince?: EpochDay;
}

/** Where an earlier release has left its row, it was the last to log. */
export const readLogState = async (db: JournalDatabase) =>
  (await readPrefRow<LogState>(db, EARLIER_KEY)) ?? readPrefRow<LogState>(db, KEY);

/** A day lasts until four in the morning. */
const daysAt = (at: number) => {
  const now = clockOfZone(currentTimeZone())(at);
  return { today: now.day, openDay: eveningOf(now) };
};

export const daysNow = () => daysAt(nowMs());

export const readLogClock = async (
  db: JournalDatabase,
  { today, openDay } = daysNow(),
): Promise<LogClock> => {
  const now = nowMs();
  const zone = currentTimeZone();
  const known = await readLogState(db);
  if (!known) {
    const openDayBefore = Math.min(openDay, await readLastDecided(db));
    return { zone, today, openDay, openDayBefore, lookedAt: [now] };
  }
  const { openDay: openDayBefore, lookedAt = [] } = known;
  const earlier = lookedAt.filter((at) => epochDayOfTimestamp(at) !== epochDayOfTimestamp(now));
  // One look tells enough of a day. A row that changed with each save would keep deletions from being undone.
  const isKnown = openDay === openDayBefore && earlier.length < lookedAt.length;
  const looks = isKnown ? lookedAt : [...earlier, now].slice(-MOST_LOOKS);
  if (openDay >= openDayBefore) {
    // The looks from while the clock was behind tell nothing.
    const inOrder = looks.filter((at, place) => looks.slice(0, place).every((one) => one <= at));
    return { zone, today, openDay, openDayBefore, lookedAt: inOrder };
  }
  // After a flight west, a day begins once more.
  const isFlight = known.zone !== zone && openDay === openDayBefore - 1;
  if (isFlight || isBehind(lookedAt, now)) {
    return { ...known, today: Math.max(today, openDayBefore), lookedAt: looks, openDayBefore };
  }
  const inTime = lookedAt.filter((at) => at <= now);
  const { openDay: aheadSince } = daysAt(inTime.at(-1) ?? now);
  return { zone, today, openDay, openDayBefore, aheadSince, lookedAt: [...inTime, now] };
};

/** Somebody who used the app on so many days would have noticed a clock that was ahead. */
const LIVED_DAYS = 4;

/**
 * A clock that went back was ahead before, or it is behind now. It is behind if the person used the app on more
 * days before it went back than since.
 */
const isBehind = (lookedAt: readonly number[], now: number) => {
  const wentBack = lookedAt.findLastIndex((at) => at > now) + 1;
  const later = lookedAt.filter((at) => at > now).length;
  const before = wentBack - later;
  const since = lookedAt.length - wentBack + 1;
  return later >= since && (later >= LIVED_DAYS || later > before);
};

/**
 * In a restored journal, the doses are decided up to the day of its last one. Neither its date nor its time of
 * change is sure by itself: the date may be a slip, and a dose that had been deleted here counts as changed
 * later. So the earlier of the two counts.
 */
const readLastDecided = async (db: JournalDatabase): Promise<EpochDay> => {
  const [{ taken, logged }] = await db.query<{ taken: number | null; logged: EpochDay | null }>(
    `SELECT max(iif(auto_log_epoch_day IS NULL, min(timestamp, updated_at), NULL)) AS taken,
       max(auto_log_epoch_day) + 1 AS logged FROM dose_event`,
  );
  return Math.max(logged ?? 0, taken === null ? 0 : daysAt(taken).openDay);
};

export const writeLogClock = async (
  scope: JournalDatabase,
  { zone, openDay, lookedAt }: LogClock,
) => {
  await scope.run('DELETE FROM pref WHERE key = ?', [EARLIER_KEY]);
  await writePrefRow(scope, KEY, { zone, openDay, lookedAt } satisfies LogState);
};
