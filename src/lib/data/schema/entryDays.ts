/**
 * What looks at the days or moods of ten years finds them in an index, and needn't read every note.
 * What looks for the newest entries of some kind goes along it, and stops when it has enough.
 *
 * No step of the schema: a journal holds the same with and without it, and other releases of its
 * version open it either way.
 */
import type { DatabaseDriver, TransactionScope } from '../sqlite/driver.ts';

/** For reads that name it: the engine would rather read each entry for its day. */
export const ENTRY_DAYS_INDEX = 'idx_entry_day_by_id';

/** Earlier releases did this in a step, with an index of another name. Their 126 holds what 125 does. */
const FORMER_STEP = 126;
const FORMER_INDEX = 'idx_entry_id_day';
const VERSION_BEFORE = 125;

const indexDays = async (
  driver: DatabaseDriver,
  finish?: (scope: TransactionScope) => Promise<void>,
) => {
  const { createMediaFileView } = await import('./mediaFileView.ts');
  await driver.transaction(async (scope) => {
    await scope.exec(`
      DROP INDEX IF EXISTS ${FORMER_INDEX};
      DROP INDEX IF EXISTS ${ENTRY_DAYS_INDEX};
      DROP INDEX IF EXISTS idx_entry_epoch_day;
      CREATE INDEX idx_entry_epoch_day ON entry (epoch_day, timestamp, trashed_at, mood);
      CREATE INDEX ${ENTRY_DAYS_INDEX} ON entry (id, epoch_day, trashed_at);
      DROP VIEW media_file;
      ${createMediaFileView({ progress: true, daysFrom: ENTRY_DAYS_INDEX })}`);
    await finish?.(scope);
  });
};

const hasIndex = async (driver: DatabaseDriver, name: string) => {
  const found = await driver.query(
    "SELECT 1 FROM sqlite_master WHERE type = 'index' AND name = ?",
    [name],
  );
  return found.length > 0;
};

/** At every start, once the schema is the newest. */
export const keepDaysIndexed = async (driver: DatabaseDriver) => {
  if (!(await hasIndex(driver, ENTRY_DAYS_INDEX))) await indexDays(driver);
};

/** A later step of that number lacks the former index, and stays what it is. */
export const readSchemaVersion = async (driver: DatabaseDriver): Promise<number> => {
  const version = await driver.getUserVersion();
  if (version !== FORMER_STEP || !(await hasIndex(driver, FORMER_INDEX))) return version;
  await indexDays(driver, (scope) => scope.setUserVersion(VERSION_BEFORE));
  return VERSION_BEFORE;
};
