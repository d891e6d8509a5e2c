/**
 * What the person has said of each regimen, and on which day. The journal itself keeps only the last
 * word on each thing. But two devices may learn of a change weeks later, and must then agree on what
 * held on each day. So each word is kept in a row of its own among the preferences, and goes into backups with
 * its regimen.
 */
import { nowMs } from '../../tables/recordIdentity.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { SqlStatements } from '../../sqlite/driver.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';

export interface RegimenWord {
  readonly kind: 'episode' | 'schedule' | 'pause';
  /** The id of the regimen or pause. A regimen has only one schedule, which goes by the regimen's id. */
  readonly id: string;
  readonly episodeId: string;
  readonly at: number;
  /**
   * The day on which it was said, by the clocks of that place. It holds from that day on: somebody who raises a
   * dose after midnight doesn't mean the evening before.
   */
  readonly day: EpochDay;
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

/** In SQL, for a query of the regimens as `e`: whether the person told the end on the last day itself. */
export const ENDED_THAT_DAY = `e.end_epoch_day = (
  SELECT min(value ->> 'day') FROM pref
  WHERE key > '${PREFIX}episode:' || e.uuid || ':' AND key < '${PREFIX}episode:' || e.uuid || ';'
    AND value -> 'said' ->> 'endEpochDay' = e.end_epoch_day)`;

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
 * Notes what has been said since the last time. Called before and after each change. What was said longer ago,
 * before there were such notes, gets its day by the clocks of Greenwich.
 */
export const noteWords = (scope: Pick<SqlStatements, 'run'>, today: EpochDay) =>
  scope.run(
    `INSERT INTO pref (key, value)
     SELECT '${PREFIX}' || kind || ':' || id || ':' || at, json_object('kind', kind, 'id', id,
       'episodeId', "episodeId", 'at', at, 'day', iif(at > ?, ?, at / ${DAY_MS}), 'said', json(said))
     FROM (${LAST_WORDS}) WHERE true ON CONFLICT (key) DO NOTHING`,
    [nowMs() - MINUTE_MS, today],
  );

/** In the order in which they were said. */
export const readWords = async (
  scope: Pick<SqlStatements, 'query'>,
): Promise<readonly RegimenWord[]> => {
  const [{ words }] = await scope.query<{ words: string }>(
    `SELECT json_group_array(json(value)) AS words FROM pref WHERE key GLOB '${PREFIX}*'`,
  );
  return JSON.parse(words) as readonly RegimenWord[];
};

/** What was said while the clock was ahead holds from today on. */
export const correctWordDays = async (scope: Pick<SqlStatements, 'run'>, today: EpochDay) => {
  await scope.run(
    `UPDATE pref SET value = json_replace(value, '$.day', ?1, '$.said.autoLogFromEpochDay',
       min(value -> 'said' ->> 'autoLogFromEpochDay', ?1))
     WHERE key GLOB '${PREFIX}*' AND value ->> 'day' > ?1`,
    [today],
  );
  await scope.run(
    'UPDATE dose_schedule SET auto_log_from_epoch_day = ?1 WHERE auto_log_from_epoch_day > ?1 + 1',
    [today],
  );
};

/** Adds what was said on another device. */
export const adoptWords = (scope: Pick<SqlStatements, 'run'>, words: readonly RegimenWord[]) =>
  scope.run(
    `INSERT INTO pref (key, value)
     SELECT '${PREFIX}' || (value ->> 'kind') || ':' || (value ->> 'id') || ':' || (value ->> 'at'), value
     FROM json_each(?)
     WHERE true ON CONFLICT (key) DO NOTHING`,
    [JSON.stringify(words)],
  );

/** The parts of a word that can also change the days before it. */
interface Dated {
  readonly startEpochDay?: EpochDay | null;
  readonly endEpochDay?: EpochDay | null;
  readonly drug?: string;
  readonly route?: string;
  readonly autoLogFromEpochDay?: EpochDay | null;
}
/** A change of these can change on all days which regimen followed which. */
const OF_ALL_DAYS = ['drug', 'route', 'autoLogFromEpochDay'] as const;
const DATES = ['startEpochDay', 'endEpochDay'] as const;

/**
 * The first day that can differ between two lists of words. What was said holds from its day on. But another
 * first or last day of a regimen also changes the days between the old and the new one.
 */
export const firstDayOfNews = (
  words: readonly RegimenWord[],
  others: readonly RegimenWord[],
): EpochDay => {
  if (words === others) return Infinity;
  const nameOf = ({ kind, id, at, day }: RegimenWord) => [kind, id, at, day].join(' ');
  const [heard, heardByOthers] = [words, others].map((all) => new Set(all.map(nameOf)));
  const all = new Map([...words, ...others].map((word) => [nameOf(word), word]));
  const news = [...all].filter(([name]) => !heard.has(name) || !heardByOthers.has(name));
  const inOrder = [...all.values()].sort((a, b) => a.at - b.at);
  // A schedule goes by its regimen's id.
  const firstDayOf = (id: string) =>
    inOrder
      .filter((word) => word.id === id)
      .map(({ said }) => (said as Dated | null)?.startEpochDay ?? Infinity)
      .reduce((first, day) => Math.min(first, day), Infinity);
  const days = news.flatMap(([, word]) => {
    const ofSame = inOrder.filter(({ kind, id }) => kind === word.kind && id === word.id);
    const before = ofSame[ofSame.indexOf(word) - 1]?.said as Dated | null | undefined;
    const said = word.said as Dated | null;
    const differs = (field: keyof Dated) => before![field] !== said![field];
    if (!before || !said || OF_ALL_DAYS.some(differs)) return [word.day, firstDayOf(word.id)];
    return [word.day, ...DATES.filter(differs).flatMap((date) => [before[date], said[date]])];
  });
  return Math.min(...days.map((day) => day ?? Infinity));
};
