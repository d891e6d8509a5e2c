/** Finds words in all records but the entries, in one statement. */
import { isKindHidden } from '../rules/areaVisibility.ts';
import { epochDayOfTimestamp, startOfDayTimestamp, type EpochDay } from '../rules/epochDay.ts';
import { likePattern, recordSearchWords, sqlFoldExpression } from '../rules/foldText.ts';
import {
  TEXT_SEARCH_SOURCES,
  type TextSearchRequest,
  type TextSearchSource,
} from './textSearchSources.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';

export interface SearchHit {
  /** The key of the source. */
  readonly area: string;
  /**
   * Unique only together with `area`; the search groups by both.
   */
  readonly id: string;
  /**
   * Null when the source has no date. A timestamp is turned into its day by `toHit`.
   */
  readonly epochDay: EpochDay | null;
  /** The text in which something was found. */
  readonly value: string;
  readonly context: string | null;
}

export interface SearchResult {
  readonly hits: readonly SearchHit[];
  /** Of all records that match, beyond the limit too. */
  readonly total: number;
}

export const EMPTY_SEARCH_RESULT: SearchResult = { hits: [], total: 0 };

/**
 * Brings timestamps to the scale of epoch days, so that both kinds of date sort in one list:
 * 172,800,000 ms becomes 2.
 */
const DAY_MS = 86_400_000;

/**
 * The end day is included, by asking for less than the start of the day after. Days 10 to 12 give
 * `>= 10` and `< 13`, or the timestamps at which days 10 and 13 start. A null bound leaves its
 * side open.
 */
const spanConditions = (
  { date }: TextSearchSource,
  { startEpochDay: start, endEpochDay: end }: TextSearchRequest,
): SqlFragment[] => {
  if (!date) return [];
  const { kind, column } = date;
  const byTime = kind === 'timestamp';
  return [
    ...(start === null
      ? []
      : [{ sql: `${column} >= ?`, params: [byTime ? startOfDayTimestamp(start) : start] }]),
    ...(end === null
      ? []
      : [{ sql: `${column} < ?`, params: [byTime ? startOfDayTimestamp(end + 1) : end + 1] }]),
  ];
};

/**
 * Gives one SELECT for each text column, all with the same result columns, as `UNION ALL` needs.
 * `position` keeps the order of the columns, which later decides between equally good texts.
 */
const selectSource = (source: TextSearchSource, request: TextSearchRequest): SqlFragment[] => {
  const { key, from, uuid = 'uuid', date, columns, context = 'NULL', where } = source;
  const own = where?.(request);
  const conditions = [...(own ? [own] : []), ...spanConditions(source, request)];
  // The parentheses keep an `OR` inside one condition from reaching into the next. `true` keeps
  // the WHERE valid when there is no condition.
  const filter = conditions.map(({ sql }) => `(${sql})`).join(' AND ') || 'true';
  const params = conditions.flatMap((condition) => condition.params);
  const [day, time] = [
    date?.kind === 'epochDay' ? date.column : 'NULL',
    date?.kind === 'timestamp' ? date.column : 'NULL',
  ];
  return columns.map((column, position) => ({
    sql: `SELECT '${key}' AS area, ${uuid} AS id, ${day} AS epoch_day, ${time} AS timestamp,
        ${position} AS position, ${column} AS text, ${context} AS context,
        coalesce(${day}, ${time} / ${DAY_MS}) AS sort_key
      FROM ${from} WHERE ${filter}`,
    params,
  }));
};

interface HitRow {
  readonly area: string;
  readonly id: string;
  readonly epoch_day: number | null;
  readonly timestamp: number | null;
  readonly text: string;
  readonly context: string | null;
  /**
   * The same on each row, as it is counted before the limit cuts the list.
   */
  readonly total: number;
}

const toHit = ({ area, id, epoch_day, timestamp, text, context }: HitRow): SearchHit => ({
  area,
  id,
  epochDay: epoch_day ?? (timestamp === null ? null : epochDayOfTimestamp(timestamp)),
  value: text,
  context,
});

export const makeTextSearchArea = (
  db: JournalDatabase,
  areaStates: Pick<ReturnType<typeof makeAreaStatesArea>, 'getAreaStates'>,
) => ({
  // The words of a query may be spread over the columns of one record. With "anna" in the name and
  // "lake" in the description, each text has one word, `whole` joins them, and the record matches
  // both. Its row with the most words gets `place` 1 and is the one shown; on a tie, the earlier
  // column wins.
  async search(request: TextSearchRequest): Promise<SearchResult> {
    // Without duplicates, a repeated word can't raise the number of words that a text is ranked
    // by.
    const words = [...new Set(recordSearchWords(request.query))];
    if (words.length === 0) return EMPTY_SEARCH_RESULT;
    // One JSON array holds all patterns, so the statement needs no placeholder for each word. It
    // is bound twice: to count words in a text, then to look for a word that the whole record
    // lacks.
    const patterns = JSON.stringify(words.map(likePattern));
    const states = await areaStates.getAreaStates();
    const selects = TEXT_SEARCH_SOURCES.flatMap((source) =>
      isKindHidden(source.key, states) ? [] : selectSource(source, request),
    );
    // Parameters follow the order of the placeholders: those of the selects, the patterns twice,
    // the limit. Records without a date sort last.
    const rows = await db.query<HitRow>(
      `WITH texts AS MATERIALIZED (
         SELECT *, ${sqlFoldExpression('text', words)} AS folded
         FROM (${selects.map(({ sql }) => sql).join(' UNION ALL ')}) WHERE text <> ''),
       matches AS MATERIALIZED (
         SELECT *, (SELECT count(*) FROM json_each(?) WHERE folded LIKE value ESCAPE '\\') AS words
         FROM texts),
       found AS (
         SELECT *, row_number() OVER (PARTITION BY area, id ORDER BY words DESC, position) AS place,
           group_concat(folded, ' ') OVER (PARTITION BY area, id) AS whole
         FROM matches WHERE words > 0)
       SELECT *, count(*) OVER () AS total FROM found WHERE place = 1
         AND NOT EXISTS (SELECT 1 FROM json_each(?) WHERE whole NOT LIKE value ESCAPE '\\')
       ORDER BY sort_key IS NULL, sort_key DESC, area, id LIMIT ?`,
      [...selects.flatMap(({ params }) => params), patterns, patterns, request.limit],
    );
    return { hits: rows.map(toHit), total: rows[0]?.total ?? 0 };
  },
});
