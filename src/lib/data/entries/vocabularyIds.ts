/** Turns the tags and scales that an entry names into their rows. */
import { rowKeyOrUuid } from '../tables/sqlRows.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

/**
 * Asks for all rows in one query and gives their ids in the order of `ids`, repeats included: for
 * ['a', 'b', 'a'] the query gets ["a","b"], and the result has three numbers, the first and last
 * the same. One unknown id fails the whole call, so the result is never shorter than what was
 * asked.
 */
export const resolveTagIds = async (
  db: JournalDatabase,
  ids: readonly string[],
): Promise<number[]> => {
  if (ids.length === 0) return [];
  const distinct = JSON.stringify([...new Set(ids)]);
  const rows = await db.query<{ id: number; key: string | null; uuid: string | null }>(
    `SELECT id, key, uuid FROM tag WHERE key IN (SELECT value FROM json_each(?))
       OR uuid IN (SELECT value FROM json_each(?))`,
    [distinct, distinct],
  );
  const found = new Map(rows.map((row) => [rowKeyOrUuid(row, 'tag'), row.id]));
  return ids.map((id) => {
    const rowId = found.get(id);
    if (rowId === undefined) throw new Error(`unknown tag: ${id}`);
    return rowId;
  });
};

/**
 * Pairs each value with the row id of its dimension, in the order of the object's own keys. A key
 * without a row throws, or its value would be lost unnoticed.
 */
export const resolveDimensionIds = async <Value>(
  db: JournalDatabase,
  values: Readonly<Record<string, Value>>,
): Promise<[id: number, value: Value][]> => {
  const entries = Object.entries(values);
  if (entries.length === 0) return [];
  const rows = await db.query<{ id: number; key: string }>(
    'SELECT id, key FROM gender_dimension WHERE key IN (SELECT value FROM json_each(?))',
    [JSON.stringify(entries.map(([key]) => key))],
  );
  const found = new Map(rows.map(({ id, key }) => [key, id]));
  return entries.map(([key, value]) => {
    const id = found.get(key);
    if (id === undefined) throw new Error(`unknown dimension: ${key}`);
    return [id, value];
  });
};
