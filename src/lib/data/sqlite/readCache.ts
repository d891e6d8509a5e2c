/** Remembers the results of reads until the next write; reads made at the same time run once. */
import { isReadOnlySql } from './readOnlySql.ts';
import type { SqlParameters, SqlRow, SqlValue } from './driver.ts';

const LIMIT = 128;

/**
 * JSON writes NaN and the infinities as null, so they would share a key with a real null; such
 * reads, and those with bytes, bypass the cache.
 */
const isPlain = (value: SqlValue) =>
  value === null || typeof value === 'string' || Number.isFinite(value);

const copyRow = (row: SqlRow): SqlRow => {
  const copy = { ...row };
  for (const column in copy) {
    const value = copy[column];
    // The spread copies only the reference to the bytes, so a caller who changed them would change
    // the cached row.
    if (value instanceof Uint8Array) copy[column] = value.slice();
  }
  return copy;
};

export const makeReadCache = () => {
  const results = new Map<string, Promise<SqlRow[]>>();

  const store = (key: string, result: Promise<SqlRow[]>) => {
    // A map keeps the order of insertion, so the entry stored first goes; a hit doesn't renew it.
    if (results.size >= LIMIT) results.delete(results.keys().next().value!);
    results.set(key, result);
    result.catch(() => {
      // After a clear, a newer read may stand under the same key, and an older failure must not
      // remove it.
      if (results.get(key) === result) results.delete(key);
    });
  };

  return {
    clear: () => results.clear(),

    /** Gives every caller rows of its own. */
    async read(sql: string, parameters: SqlParameters, load: () => Promise<SqlRow[]>) {
      const cacheable = isReadOnlySql(sql) && parameters.every(isPlain);
      if (!cacheable) return load();

      const key = JSON.stringify([sql, parameters]);
      const result = results.get(key) ?? load();
      // Stored before it is awaited, so that a second read meanwhile finds the promise.
      if (results.get(key) !== result) store(key, result);
      return (await result).map(copyRow);
    },
  };
};
