/** Brings a journal to the newest schema, with a copy of the old one as a safety net. */
import {
  Fts5UnavailableError,
  InterruptedRestoreError,
  JournalBelowBaselineError,
  JournalBetweenStepsError,
  JournalMissingError,
  SchemaTooNewError,
} from '../rules/journalErrors.ts';
import { keepDaysIndexed, readSchemaVersion } from './entryDays.ts';
import { takeBackUnchosen } from './unchosenAreas.ts';
import { LATEST_SCHEMA_VERSION } from './version.ts';
import type {
  DatabaseDriver,
  DatabaseFileOps,
  SqlRow,
  TransactionScope,
} from '../sqlite/driver.ts';

export interface MigrationStep {
  /** The schema version after the step. */
  readonly version: number;
  readonly sql: string;
  /** Runs after the SQL, in the same transaction. */
  readonly apply?: (scope: TransactionScope) => Promise<void>;
  /** Creates the whole schema from an empty database. */
  readonly baseline?: boolean;
}

export interface MigrationSource {
  readonly latestVersion: number;
  load(): Promise<readonly MigrationStep[]>;
}

/** Whether an empty database can't be a new journal. */
type JournalWasHere = () => Promise<boolean>;

type Migrations = readonly MigrationStep[] | MigrationSource;

const isList = (migrations: Migrations): migrations is readonly MigrationStep[] =>
  Array.isArray(migrations);

const messages = (error: unknown) => {
  const cause = error instanceof Error ? error.cause : undefined;
  return [error, cause].map((one) => (one instanceof Error ? one.message : String(one ?? '')));
};

export const probeFts5 = async (driver: DatabaseDriver) => {
  try {
    await driver.exec('CREATE VIRTUAL TABLE IF NOT EXISTS temp.__fts5_probe USING fts5(x)');
    await driver.exec('DROP TABLE IF EXISTS temp.__fts5_probe');
  } catch (error) {
    const missing = messages(error).some((text) => /no such module:\s*fts5/i.test(text));
    throw missing ? new Fts5UnavailableError(error) : error;
  }
};

export const isBusyError = (error: unknown): boolean => {
  // The last three mean a file in use: in the words of Chromium 150, Firefox 140, and Safari (December 2026).
  // `InvalidStateError` means a file that the browser has closed (seen in Chromium 150 and Firefox 140).
  const busy =
    /database is locked|\bcode 5\b|sqlite_busy|database table is locked|SQLiteDatabaseLockedException|SQLiteBusyException|\bbusy\b|InvalidStateError|Access Handles cannot be created|No modification allowed|AccessHandle is active/i;
  return error !== undefined && messages(error).some((text) => busy.test(text));
};

/** Table by table: a read of the person's needn't wait until the whole journal has been checked. */
const readViolations = async (driver: DatabaseDriver) => {
  const tables = await driver.query<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table'",
  );
  const violations: SqlRow[] = [];
  for (const { name } of tables) {
    violations.push(...(await driver.query('SELECT * FROM pragma_foreign_key_check(?)', [name])));
  }
  return violations;
};

/** Answers whether `tidyAfterCleanBoot` is still to come. */
export const runMigrations = async (
  driver: DatabaseDriver,
  fileOps: DatabaseFileOps,
  migrations: Migrations,
  journalWasHere: JournalWasHere = async () => false,
) => {
  const { latestVersion, load } = isList(migrations)
    ? {
        latestVersion: Math.max(0, ...migrations.map(({ version }) => version)),
        load: async () => migrations,
      }
    : migrations;

  await probeFts5(driver);
  const found = await readSchemaVersion(driver);
  if (found === 0) await assertNew(fileOps, journalWasHere);
  if (found > latestVersion) throw new SchemaTooNewError(found, latestVersion);

  const steps =
    found === latestVersion ? [] : (await load()).toSorted((a, b) => a.version - b.version);
  assertReachable(found, steps);
  const pending = steps.filter(({ version }) => version > found);

  if (pending.length > 0) {
    await applySteps(driver, fileOps, pending);
    return false;
  }
  // After an update a journal that can't be read must fail here: the copy can take its place.
  const copyIsLeft = await fileOps.preMigrationCopyIsUsable();
  if (copyIsLeft) await tidyAfterCleanBoot(driver, fileOps);
  return !copyIsLeft;
};

const assertNew = async (fileOps: DatabaseFileOps, journalWasHere: JournalWasHere) => {
  if (await fileOps.preMigrationCopyIsUsable()) throw new InterruptedRestoreError();
  if (await journalWasHere()) throw new JournalMissingError();
};

const assertReachable = (found: number, steps: readonly MigrationStep[]) => {
  const [first] = steps;
  if (found === 0 || !first?.baseline) return;
  if (found < first.version) throw new JournalBelowBaselineError(found, first.version);
  const stored = steps.some(({ version }) => version === found);
  if (!stored) throw new JournalBetweenStepsError(found, first.version);
};

/** Reads the whole journal: at most starts it waits until the first screen stands. */
export const tidyAfterCleanBoot = async (driver: DatabaseDriver, fileOps: DatabaseFileOps) => {
  const violations = await readViolations(driver);
  if (violations.length > 0) {
    console.warn(`Foreign key violations on clean boot: ${JSON.stringify(violations)}`);
    return;
  }
  await fileOps.cleanupPreMigrationCopy();
};

const applySteps = async (
  driver: DatabaseDriver,
  fileOps: DatabaseFileOps,
  pending: readonly MigrationStep[],
) => {
  // A copy left by an unfinished migration holds the state from before it: it stays.
  if (!(await fileOps.preMigrationCopyIsUsable())) await fileOps.copyDatabaseFile();

  // Inside a transaction this would do nothing, and a rebuilt table would take its children along.
  await driver.exec('PRAGMA foreign_keys = OFF');
  try {
    for (const { version, sql, apply } of pending) {
      await driver.transaction(async (scope) => {
        await scope.exec(sql);
        await apply?.(scope);
        await scope.setUserVersion(version);
      });
    }
  } finally {
    await driver.exec('PRAGMA foreign_keys = ON');
  }
  const violations = await readViolations(driver);
  if (violations.length > 0) {
    throw new Error(`Foreign key violations after migration: ${JSON.stringify(violations)}`);
  }
};

/** The steps are fetched only when the journal is not up to date. */
export const migrateToLatest = async (
  driver: DatabaseDriver,
  fileOps: DatabaseFileOps,
  journalWasHere?: JournalWasHere,
) => {
  const needsTidying = await runMigrations(
    driver,
    fileOps,
    {
      latestVersion: LATEST_SCHEMA_VERSION,
      load: async () => (await import('./index.ts')).migrations,
    },
    journalWasHere,
  );
  await keepDaysIndexed(driver);
  await takeBackUnchosen(driver);
  return needsTidying;
};
