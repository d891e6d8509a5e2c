/** Rows of the preferences' table, also those that are none: what only this device has to remember. */
import type { SqlStatements } from '../sqlite/driver.ts';

/** Before the id of each copy of an unsaved entry. */
export const UNSAVED_ENTRY_PREFIX = 'unsavedEntry:';

export const readPrefRow = async <Value>(
  db: Pick<SqlStatements, 'query'>,
  key: string,
): Promise<Value | undefined> => {
  const [row] = await db.query<{ value: string }>('SELECT value FROM pref WHERE key = ?', [key]);
  return row && (JSON.parse(row.value) as Value);
};

export const writePrefRow = async (db: Pick<SqlStatements, 'run'>, key: string, value: unknown) => {
  await db.run(
    `INSERT INTO pref (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value`,
    [key, JSON.stringify(value)],
  );
};
