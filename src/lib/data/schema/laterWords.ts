/**
 * Triggers that date what was said last after what it changes, also while the clock is behind: a merge
 * goes by these times.
 *
 * No step of the schema: other releases of its version open the journal either way.
 */
import type { DatabaseDriver } from '../sqlite/driver.ts';

/** How many `madeAgainTriggers` there are. */
export const FOR_NAMED_ROWS = 6;

const writeTriggers = async (driver: DatabaseDriver) => {
  const { datedAfterTheRow, madeAgainTriggers } = await import('./sqlPieces.ts');
  await driver.transaction(async (scope) => {
    const outdated = await scope.query<{ name: string; sql: string }>(
      `SELECT name, sql FROM sqlite_master WHERE type = 'trigger' AND name GLOB 'deletion_*'
         AND instr(sql, 'OLD.updated_at') = 0`,
    );
    const deletions = outdated.map(
      ({ name, sql }) => `DROP TRIGGER ${name}; ${datedAfterTheRow(sql)};`,
    );
    await scope.exec([...deletions, ...madeAgainTriggers].join('\n'));
  });
};

/** At every start, once the schema is the newest. A full device must not keep the journal shut. */
export const keepLaterWords = async (driver: DatabaseDriver) => {
  const found = await driver.query(
    "SELECT 1 FROM sqlite_master WHERE type = 'trigger' AND name GLOB 'made_again_*'",
  );
  if (found.length >= FOR_NAMED_ROWS) return;
  await writeTriggers(driver).catch((error) => {
    console.warn('deletions go by the clock alone until the next start', error);
  });
};
