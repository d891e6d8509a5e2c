/**
 * Keeps the doses that schedules log by themselves in line with what the person has said of their regimens: at
 * every start, and with every change. `dosePlan` tells which doses are due, `dueDoses` what that changes in the log.
 */
import { startOfDayTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { inTransaction, type JournalDatabase } from '../../tables/areaTable.ts';
import { nameBasedUuid, nowMs, STAMP } from '../../tables/recordIdentity.ts';
import { hasDeletedDoses, takeUpDeleted } from './deletedDoses.ts';
import { autoLogTimestamp } from './doseAutoLog.ts';
import {
  DOSE_COLUMNS,
  toDoseEvent,
  UNTOUCHED,
  type AutoLogSlot,
  type DoseRow,
} from './doseEvent.ts';
import { expectDoses, hiddenSince, type ExpectedDose } from './dosePlan.ts';
import { MOST_DAYS_LATE } from './doseSchedule.ts';
import { withTimesOf } from './doseTimes.ts';
import { withOwnClocks } from './doseZones.ts';
import { comparePlans, compareWithLog, type Known, type StoredDose } from './dueDoses.ts';
import { daysNow, readLogClock, readLogState, writeLogClock } from './logClock.ts';
import { readEpisodes } from './regimenRows.ts';
import { correctWordDays, noteWords, readWords, type RegimenWord } from './regimenWords.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import { insertDose } from './writeDose.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/** A dose that is farther from a slot than so many days can't change what covers the slot. */
const AROUND_DAYS = 2 * MOST_DAYS_LATE + 3;

/** Logs the doses that are due; gives how many were written or taken back. */
export const logDueDoses = async (db: JournalDatabase, days = daysNow()): Promise<number> => {
  const known = await readLogState(db);
  if (known?.openDay === days.openDay && !(await hasDeletedDoses(db))) return 0;
  const logging = await db.query(
    'SELECT 1 FROM dose_schedule WHERE auto_log_from_epoch_day IS NOT NULL LIMIT 1',
  );
  if (logging.length === 0) return 0;
  return inTransaction(db, async (scope) => (await catchUp(scope, days)).changes);
};

/** What another device has said and logged. */
export interface OtherLog {
  readonly known: Known;
  /** The doses that only one of the two devices has, by id, and the day of the earliest of them. */
  readonly onlyOn: ReadonlyMap<string, 'here' | 'there'>;
  readonly firstDay: EpochDay;
}

/** Runs a change of regimens, schedules or pauses, and brings the log in line with the change. */
export const changeRegimens = <Result>(
  db: JournalDatabase,
  change: (scope: TransactionScope) => Promise<Result>,
  /** Only for a merge. */
  other?: OtherLog,
): Promise<Result> =>
  inTransaction(db, async (scope) => {
    const { known, today } = await catchUp(scope, daysNow());
    const result = await change(scope);
    await noteWords(scope, today);
    await bringInLine(scope, known, { ...known, words: await readWords(scope) }, other);
    return result;
  });

/**
 * Logs the doses that have become due since the last time. If the clock was ahead then, the doses of days that
 * haven't come yet are taken back first.
 */
const catchUp = async (scope: JournalDatabase, days: ReturnType<typeof daysNow>) => {
  const clock = await readLogClock(scope, days);
  const { today, openDay, openDayBefore, aheadSince } = clock;
  await noteWords(scope, today);
  let known: Known = { words: await readWords(scope), openDay: openDayBefore };
  let changes = 0;
  const goTo = async (next: Known) => {
    changes += await bringInLine(scope, known, next);
    known = next;
  };
  if (aheadSince !== undefined) {
    await correctWordDays(scope, today);
    await goTo({ words: await readWords(scope), openDay: aheadSince });
  }
  known = { ...known, deleted: await takeUpDeleted(scope) };
  await goTo({ words: known.words, openDay });
  await writeLogClock(scope, clock);
  return { known, today, changes };
};

/** Gives how many doses were written or taken back. */
const bringInLine = async (scope: JournalDatabase, before: Known, now: Known, other?: OtherLog) => {
  const { words, openDay } = now;
  const planned = comparePlans(before, now, other?.known);
  if (planned.gone.length + planned.come.length === 0 && !other) return 0;
  const from = Math.min(planned.firstDay, other?.firstDay ?? Infinity) - AROUND_DAYS;
  const episodes = await readAllEpisodes(scope, words);
  const order = new Map(episodes.map(({ id }, place) => [id, place]));
  const expected = expectDoses(words, from, openDay + MOST_DAYS_LATE + 1).sort(
    (a, b) => order.get(a.episodeId)! - order.get(b.episodeId)!,
  );
  const { removed, freed, missing } = compareWithLog(
    planned,
    openDay,
    await withTimesOf(scope, expected),
    await readDosesSince(scope, from),
    episodes,
    other?.onlyOn,
  );
  await removeUnnoticed(
    scope,
    removed.map(({ id }) => id),
  );
  await scope.run(
    `UPDATE dose_event SET auto_log_episode_uuid = NULL, auto_log_epoch_day = NULL,
       auto_log_index = NULL, ${STAMP} WHERE uuid IN (SELECT value FROM json_each(?))`,
    [nowMs(), JSON.stringify(freed.map(({ id }) => id))],
  );
  return removed.length + (await writeDoses(scope, missing));
};

/** With the hidden regimens, which had doses until they were hidden. */
const readAllEpisodes = async (scope: JournalDatabase, words: readonly RegimenWord[]) => {
  const hidden = (await readEpisodes(scope, true)).map((episode) => ({
    ...episode,
    endEpochDay: Math.min(episode.endEpochDay ?? Infinity, hiddenSince(words, episode.id)),
  }));
  return [...(await readEpisodes(scope)), ...hidden];
};

const readDosesSince = async (scope: JournalDatabase, day: EpochDay): Promise<StoredDose[]> => {
  const rows = await scope.query<
    DoseRow & { readonly updated_at: number; readonly is_untouched: number }
  >(
    `SELECT ${DOSE_COLUMNS}, updated_at, ${UNTOUCHED} AS is_untouched FROM dose_event
     WHERE timestamp >= ? OR auto_log_epoch_day >= ?`,
    [startOfDayTimestamp(day), day],
  );
  const rowOf = new Map(rows.map((row) => [row.uuid, row]));
  return (await withOwnClocks(scope, rows.map(toDoseEvent))).map((dose) => {
    const { updated_at: updatedAt, is_untouched: isUntouched } = rowOf.get(dose.id)!;
    return { ...dose, updatedAt, isUntouched: Boolean(isUntouched) };
  });
};

/** Devices that log the same dose write the same record. */
const idOf = ({ episodeId, epochDay, indexInDay }: AutoLogSlot) =>
  nameBasedUuid(['dose', episodeId, epochDay, indexInDay]);

/** A dose that the person has deleted for good isn't written again. */
const writeDoses = async (scope: JournalDatabase, due: readonly ExpectedDose[]) => {
  const doses = await Promise.all(
    due.map(async (dose) => {
      const { episodeId, epochDay, indexInDay, schedule, amount, drug, route } = dose;
      const autoLogSlot = { episodeId, epochDay, indexInDay };
      const timestamp = autoLogTimestamp({ ...autoLogSlot, amount }, schedule.dosesPerDay);
      const id = await idOf(dose);
      const source = 'schedule' as const;
      return { id, timestamp, route: route!, ...amount, drug, source, autoLogSlot };
    }),
  );
  const deleted = await scope.query<{ id: string }>(
    `SELECT row_key AS id FROM deletion
     WHERE tbl = 'dose_event' AND row_key IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(doses.map(({ id }) => id))],
  );
  const left = doses.filter(({ id }) => !deleted.some((one) => one.id === id));
  for (const dose of left) await insertDose(scope, dose, dose.id, dose.timestamp);
  return left.length;
};
