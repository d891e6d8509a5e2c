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

const CLOCK = "CAST((julianday('now') - 2440587.5) * 86400000 AS INTEGER)";
/** The row may have been written while the clock was ahead. */
const AFTER_THE_ROW = `max(${CLOCK}, OLD.updated_at + 1)`;

/** Remembers that a row was deleted, so that a merge doesn't bring it back from another device. */
export const deletionTrigger = (table: string, rowKey = 'OLD.uuid') => `
  CREATE TRIGGER deletion_${table} AFTER DELETE ON ${table} BEGIN
    INSERT INTO deletion (tbl, row_key, deleted_at)
      VALUES ('${table}', ${rowKey}, ${AFTER_THE_ROW})
      ON CONFLICT (tbl, row_key) DO UPDATE SET deleted_at = max(deleted_at, excluded.deleted_at);
  END;`;

/** Earlier releases went by the clock alone. */
export const datedAfterTheRow = (trigger: string) => trigger.replace(CLOCK, AFTER_THE_ROW);

/** Rows that get the name of one that was deleted; all others get a new one. */
const NAMED_ROWS: Readonly<Record<string, string>> = {
  area_state: 'NEW.area',
  dose_event: 'NEW.uuid',
  era_mute: 'NEW.era_uuid',
  medication_stock: 'NEW.drug_key',
  personal_effect: 'NEW.effect',
  roadmap_check: 'NEW.pack_key || char(10) || NEW.goal_key',
};

/** A dose that nobody but the schedule has logged is dated when it was due. */
const isDatedNow = (table: string) =>
  table === 'dose_event' ? 'NEW.updated_at <> NEW.timestamp' : 'true';

/** What is made again is later than its deletion. */
export const madeAgainTriggers = Object.entries(NAMED_ROWS).map(([table, rowKey]) => {
  const deletion = `FROM deletion WHERE tbl = '${table}' AND row_key = ${rowKey}`;
  return `
  DROP TRIGGER IF EXISTS made_again_${table};
  CREATE TRIGGER made_again_${table} AFTER INSERT ON ${table}
  WHEN ${isDatedNow(table)} AND NEW.updated_at <= (SELECT deleted_at ${deletion}) BEGIN
    UPDATE ${table} SET updated_at = (SELECT deleted_at + 1 ${deletion}) WHERE rowid = NEW.rowid;
  END;`;
});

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
