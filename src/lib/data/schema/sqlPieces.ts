/** Pieces of SQL that the schema's scripts share. */

export const idAndUuid = `
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE`;

/** The epoch day of the local calendar date of an instant in milliseconds. */
export const localDaySql = (ms: string) =>
  `strftime('%s', date(${ms} / 1000, 'unixepoch', 'localtime')) / 86400`;

/**
 * "Weekly" became "every seven days". A reminder keeps no day of its creation, so the rhythm counts
 * from the day of its last change.
 */
export const weeklyReminderTrigger = `
  CREATE TRIGGER reminder_anchor_legacy_weekly AFTER INSERT ON reminder
  WHEN NEW.recurrence = 'WEEKLY' BEGIN
    UPDATE reminder SET
      recurrence = 'EVERY_N_DAYS', interval = 7, anchor_epoch_day = ${localDaySql('NEW.updated_at')}
    WHERE id = NEW.id;
  END;`;

/** Written with IS, so that an empty recurrence can't pass as "unknown". */
export const reminderRuleCheck = (daily: string) => `CHECK (
    (recurrence IS NULL AND epoch_day IS NOT NULL AND interval IS NULL AND anchor_epoch_day IS NULL)
    OR (recurrence IS 'EVERY_N_DAYS' AND interval IS NOT NULL AND anchor_epoch_day IS NOT NULL
      AND epoch_day IS NULL)
    OR ((${daily}) AND interval IS NULL AND anchor_epoch_day IS NULL AND epoch_day IS NULL)
  )`;

interface Rebuild {
  readonly table: string;
  /** The new table's columns and checks. */
  readonly definition: string;
  readonly columns: string;
  /** What to select from the old table, where it isn't the columns themselves. */
  readonly select?: string;
  readonly where?: string;
  /** Indexes and triggers, which go with the old table. */
  readonly after?: string;
}

/** For changes that ALTER TABLE can't make. Row ids stay, and none is ever given out twice. */
export const rebuildTable = ({
  table,
  definition,
  columns,
  select = columns,
  where,
  after = '',
}: Rebuild) => `
  CREATE TABLE ${table}_new (${definition});
  INSERT INTO ${table}_new (${columns})
    SELECT ${select} FROM ${table} ${where ? `WHERE ${where}` : ''};
  DELETE FROM sqlite_sequence WHERE name = '${table}_new';
  INSERT INTO sqlite_sequence (name, seq)
    SELECT '${table}_new', seq FROM sqlite_sequence WHERE name = '${table}';
  DROP TABLE ${table};
  ALTER TABLE ${table}_new RENAME TO ${table};
  ${after}`;

/** The row may have been written while the clock was ahead. */
const AFTER_THE_ROW =
  "max(CAST((julianday('now') - 2440587.5) * 86400000 AS INTEGER), OLD.updated_at + 1)";

/** Remembers that a row was deleted, so that a merge doesn't bring it back from another device. */
export const deletionTrigger = (table: string, rowKey = 'OLD.uuid') => `
  CREATE TRIGGER deletion_${table} AFTER DELETE ON ${table} BEGIN
    INSERT INTO deletion (tbl, row_key, deleted_at)
      VALUES ('${table}', ${rowKey}, ${AFTER_THE_ROW})
      ON CONFLICT (tbl, row_key) DO UPDATE SET deleted_at = max(deleted_at, excluded.deleted_at);
  END;`;

/** Built-in rows are known by their key, the person's own by their UUID. */
export const KEY_OR_UUID = 'COALESCE(OLD.key, OLD.uuid)';

const inList = (values: readonly string[]) =>
  `IN (${values.map((value) => `'${value}'`).join(', ')})`;

export const deletePreferences = (...keys: readonly string[]) =>
  `DELETE FROM pref WHERE key ${inList(keys)};`;

export const deleteAreaStates = (...areas: readonly string[]) =>
  `DELETE FROM area_state WHERE area ${inList(areas)};`;

export const addCostColumns = (table: string) => `
  ALTER TABLE ${table} ADD COLUMN cost_amount REAL;
  ALTER TABLE ${table} ADD COLUMN cost_currency TEXT;
  ALTER TABLE ${table} ADD COLUMN cost_refunded INTEGER NOT NULL DEFAULT 0;`;
