/**
 * What the person has said of each regimen, and on which day. The journal itself keeps only the last
 * word on each thing. But two devices may learn of a change weeks later, and must then agree on what
 * held on each day. So each word stands in a row of its own beside the preferences, and leaves with the
 * regimen in a backup.
 */
import { nowMs } from '../../tables/recordIdentity.ts';
import { currentTimeZone, type EpochDay } from '../../rules/epochDay.ts';
import { doseClock, type DoseClock } from './settleDoses.ts';
import type { SqlStatements } from '../../sqlite/driver.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';

export interface RegimenWord {
  readonly kind: 'episode' | 'schedule' | 'pause';
  /** Of what was said; a regimen has one schedule, which goes by the regimen's id. */
  readonly id: string;
  readonly episodeId: string;
  readonly at: number;
  /** The day that hadn't ended where it was said. */
  readonly day: EpochDay;
  /** By whose clocks. */
  readonly zone?: string;
  /** The record as a backup holds it; null when it was deleted. */
  readonly said: object | null;
}

/** A schedule as a backup holds it, and as it was said. */
export interface ScheduleRow {
  readonly dosesPerDay: number;
  readonly recurrenceKind: string;
  readonly weekdays?: readonly number[] | null;
  readonly everyNDays: number | null;
}

export const recurrenceOf = ({
  recurrenceKind,
  weekdays,
  everyNDays,
}: Omit<ScheduleRow, 'dosesPerDay'>): ScheduleRecurrence =>
  recurrenceKind === 'weekdays'
    ? { kind: 'weekdays', weekdays: weekdays ?? [] }
    : { kind: 'everyNDays', everyNDays: everyNDays! };

const PREFIX = 'autoLogWord:';
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** In SQL, for a query of the regimens. */
export const SELECT_WORDS = `(
  SELECT json_group_array(json(value)) FROM pref
  WHERE key GLOB '${PREFIX}*' AND value ->> 'episodeId' = regimen_episode.uuid)`;

const LAST_WORDS = `
  SELECT 'episode' AS kind, uuid AS id, uuid AS "episodeId", updated_at AS at, json_object(
      'id', uuid, 'drug', drug, 'ester', ester, 'dose', dose, 'doseUnit', dose_unit, 'route', route,
      'interval', interval, 'startEpochDay', start_epoch_day, 'endEpochDay', end_epoch_day,
      'hidden', json(iif(hidden, 'true', 'false'))) AS said
    FROM regimen_episode
  UNION ALL
  SELECT 'schedule', e.uuid, e.uuid, s.updated_at, json_object(
      'id', s.uuid, 'episodeId', e.uuid, 'recurrenceKind', recurrence_kind,
      'everyNDays', every_n_days, 'dosesPerDay', doses_per_day,
      'autoLogFromEpochDay', auto_log_from_epoch_day,
      'weekdays', json((SELECT json_group_array(weekday) FROM dose_schedule_weekday
        WHERE schedule_id = s.id)),
      'doseAmounts', json((SELECT json_group_array(json(amount)) FROM (
        SELECT json_object('dose', dose, 'doseUnit', dose_unit) AS amount
        FROM dose_schedule_dose_amount WHERE schedule_id = s.id ORDER BY position))))
    FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id
  UNION ALL
  SELECT 'pause', p.uuid, e.uuid, p.updated_at, json_object(
      'id', p.uuid, 'episodeId', e.uuid, 'startEpochDay', p.start_epoch_day,
      'endEpochDay', p.end_epoch_day, 'reason', reason)
    FROM dose_pause p JOIN regimen_episode e ON e.id = p.episode_id
  UNION ALL
  SELECT DISTINCT 'pause', row_key, value ->> 'episodeId', deleted_at, 'null'
    FROM deletion JOIN pref ON key GLOB '${PREFIX}*' AND value ->> 'id' = row_key
    WHERE tbl = 'dose_pause'`;

/**
 * Called before and after each change. Of what an older release has written, the day is told by
 * Greenwich.
 */
export const noteWords = (scope: Pick<SqlStatements, 'run'>, openDay: EpochDay) =>
  scope.run(
    `INSERT INTO pref (key, value)
     SELECT '${PREFIX}' || kind || ':' || id || ':' || at, json_object('kind', kind, 'id', id,
       'episodeId', "episodeId", 'at', at, 'day', iif(at > ?, ?, at / ${DAY_MS}), 'zone', ?,
       'said', json(said))
     FROM (${LAST_WORDS}) WHERE true ON CONFLICT (key) DO NOTHING`,
    [nowMs() - MINUTE_MS, openDay, currentTimeZone()],
  );

export const noteWordsNow = (scope: Pick<SqlStatements, 'run'>) =>
  noteWords(scope, doseClock(nowMs(), currentTimeZone()).openDay);

export const readScheduleWords = async (
  scope: Pick<SqlStatements, 'query'>,
): Promise<readonly RegimenWord[]> => {
  const rows = await scope.query<{ value: string }>(
    `SELECT value FROM pref WHERE key GLOB '${PREFIX}schedule:*' ORDER BY value ->> 'at'`,
  );
  return rows.map(({ value }) => JSON.parse(value) as RegimenWord);
};

/** What was said by a clock that was ahead holds from today on. */
export const correctWordDays = (scope: Pick<SqlStatements, 'run'>, { openDay, today }: DoseClock) =>
  scope.run(
    `UPDATE pref SET value = json_set(value, '$.day', ?)
     WHERE key GLOB '${PREFIX}*' AND value ->> 'day' > ?`,
    // After a flight west, yesterday's word may be tomorrow's.
    [openDay, today + 1],
  );

/** Those of another device. */
export const adoptWords = (scope: Pick<SqlStatements, 'run'>, words: readonly RegimenWord[]) =>
  scope.run(
    `INSERT INTO pref (key, value)
     SELECT '${PREFIX}' || (value ->> 'kind') || ':' || (value ->> 'id') || ':' || (value ->> 'at'), value
     FROM json_each(?)
     WHERE true ON CONFLICT (key) DO NOTHING`,
    [JSON.stringify(words)],
  );

/**
 * Of a schedule that the app has changed by itself, a millisecond after the person: that was no word. But
 * changed while its regimen had ended, it was told a later day than it logs from.
 */
export const keepScheduleWord = (
  scope: Pick<SqlStatements, 'run'>,
  episodeId: string,
  { at, logFrom }: { readonly at: number; readonly logFrom: EpochDay },
) =>
  scope.run(
    `INSERT INTO pref (key, value)
     SELECT ?, json_set(value, '$.at', ?, '$.said.autoLogFromEpochDay',
       min(value -> 'said' ->> 'autoLogFromEpochDay', ?)) FROM pref WHERE key = ?
     ON CONFLICT (key) DO NOTHING`,
    [
      `${PREFIX}schedule:${episodeId}:${at}`,
      at,
      logFrom,
      `${PREFIX}schedule:${episodeId}:${at - 1}`,
    ],
  );

/** The schedule logs its doses from this day on, and was never told of a later one. */
export const correctFirstDay = async (scope: SqlStatements, episodeId: string, day: EpochDay) => {
  await noteWordsNow(scope);
  await scope.run(
    `UPDATE pref SET value = json_set(value, '$.said.autoLogFromEpochDay', ?)
     WHERE key GLOB ? AND value -> 'said' ->> 'autoLogFromEpochDay' > ?`,
    [day, `${PREFIX}schedule:${episodeId}:*`, day],
  );
  const [{ at }] = await scope.query<{ at: number }>(
    `UPDATE dose_schedule SET auto_log_from_epoch_day = ?, updated_at = updated_at + 1
     WHERE episode_id = (SELECT id FROM regimen_episode WHERE uuid = ?) RETURNING updated_at AS at`,
    [day, episodeId],
  );
  await keepScheduleWord(scope, episodeId, { at, logFrom: day });
};
