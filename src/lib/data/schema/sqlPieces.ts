/** Pieces of SQL that the schema's scripts share. */

/** The epoch day of the local calendar date of an instant in milliseconds. */
export const localDaySql = (ms: string) =>
  `strftime('%s', date(${ms} / 1000, 'unixepoch', 'localtime')) / 86400`;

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
  readonly columns: readonly string[];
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
  select,
  where,
  after = '',
}: Rebuild) => `
  CREATE TABLE ${table}_new (${definition});
  INSERT INTO ${table}_new (${columns.join(', ')})
    SELECT ${select ?? columns.join(', ')} FROM ${table} ${where ? `WHERE ${where}` : ''};
  DELETE FROM sqlite_sequence WHERE name = '${table}_new';
  INSERT INTO sqlite_sequence (name, seq)
    SELECT '${table}_new', seq FROM sqlite_sequence WHERE name = '${table}';
  DROP TABLE ${table};
  ALTER TABLE ${table}_new RENAME TO ${table};
  ${after}`;

/** Remembers that a row was deleted, so that a merge doesn't bring it back from another device. */
export const deletionTrigger = (table: string, rowKey = 'OLD.uuid') => `
  CREATE TRIGGER deletion_${table} AFTER DELETE ON ${table} BEGIN
    INSERT INTO deletion (tbl, row_key, deleted_at)
      VALUES ('${table}', ${rowKey}, CAST((julianday('now') - 2440587.5) * 86400000 AS INTEGER))
      ON CONFLICT (tbl, row_key) DO UPDATE SET deleted_at = max(deleted_at, excluded.deleted_at);
  END;`;

/** Built-in rows are known by their key, the person's own by their UUID. */
export const KEY_OR_UUID = 'COALESCE(OLD.key, OLD.uuid)';

export const addCostColumns = (table: string) => `
  ALTER TABLE ${table} ADD COLUMN cost_amount REAL;
  ALTER TABLE ${table} ADD COLUMN cost_currency TEXT;
  ALTER TABLE ${table} ADD COLUMN cost_refunded INTEGER NOT NULL DEFAULT 0;`;
