import { describe, expect, test, vi } from 'vitest';
import { openMemoryDriver } from '../sqlite/memoryDriver.ts';
import { isBusyError, runMigrations, type MigrationStep } from './migrations.ts';
import { openJournalDatabase } from '../journal/openPipeline.ts';
import type { DatabaseFileOps } from '../sqlite/driver.ts';

/**
 * The gap between 88 and 119 matters: version 100 lies above the baseline and yet is the result of
 * no step. For a plain list the runner takes the highest version, here 120, as the latest.
 */
const steps: readonly MigrationStep[] = [
  { version: 88, baseline: true, sql: 'CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT)' },
  { version: 119, sql: 'ALTER TABLE note ADD COLUMN day INTEGER' },
  { version: 120, sql: 'ALTER TABLE note ADD COLUMN mood INTEGER' },
];

/**
 * Fresh spies for each call keep the counts of one test out of the next. `usable` steers the
 * runner three ways: it refuses an empty database, skips making a new copy, or checks an
 * up-to-date journal at once.
 */
const fileOps = (usable = false) => ({
  preMigrationCopyIsUsable: vi.fn(async () => usable),
  copyDatabaseFile: vi.fn(async () => {}),
  restorePreMigrationCopy: vi.fn(async () => {}),
  cleanupPreMigrationCopy: vi.fn(async () => {}),
});

/**
 * Sets just the number and creates no tables, which is enough where the runner decides by version
 * before it runs any SQL.
 */
const openAt = async (version: number) => {
  const driver = await openMemoryDriver();
  await driver.setUserVersion(version);
  return driver;
};

// Against steps 88, 119 and 120: 50 is below the baseline, 100 matches no step, and 121 is above
// the latest. Version 0 would pass as a new journal, but a usable copy beside it means that a
// restore was cut short.
test.each([
  [50, false, 'JournalBelowBaselineError'],
  [100, false, 'JournalBetweenStepsError'],
  [121, false, 'SchemaTooNewError'],
  [0, true, 'InterruptedRestoreError'],
])('version %i (usable copy: %s) is refused with %s', async (version, usable, name) => {
  const ops = fileOps(usable);
  await expect(runMigrations(await openAt(version), ops, steps)).rejects.toMatchObject({ name });
  // The refusal has to come before `applySteps`, whose first act is to make a copy.
  expect(ops.copyDatabaseFile).not.toHaveBeenCalled();
});

test('a failing step leaves the version before it, the copy, and foreign keys on', async () => {
  const driver = await openMemoryDriver();
  const ops = fileOps();
  // The last step creates a table before it fails, so a missing `x` afterwards proves that the
  // whole step was rolled back. Steps 88 and 119 have been committed in transactions of their own,
  // hence version 119.
  const broken = [
    ...steps.slice(0, 2),
    { version: 120, sql: 'CREATE TABLE x (y); SELECT * FROM z' },
  ];
  await expect(runMigrations(driver, ops, broken)).rejects.toThrow('no such table');
  expect(await driver.getUserVersion()).toBe(119);
  expect(await driver.query("SELECT name FROM sqlite_master WHERE name = 'x'")).toEqual([]);
  // The runner switches the keys off for the steps and on again in a `finally`, so a failure must
  // not leave them off.
  expect(await driver.query('PRAGMA foreign_keys')).toEqual([{ foreign_keys: 1 }]);
  expect(ops.copyDatabaseFile).toHaveBeenCalledOnce();
  expect(ops.cleanupPreMigrationCopy).not.toHaveBeenCalled();

  // Now only step 120 is pending. A run that applies steps returns before any tidying, so the copy
  // outlives the successful update too and goes at a later start.
  await runMigrations(driver, ops, steps);
  expect(await driver.getUserVersion()).toBe(120);
  expect(ops.cleanupPreMigrationCopy).not.toHaveBeenCalled();
});

describe('a journal that is up to date', () => {
  // The tables are made by hand at version 120, so that no step is pending. Foreign keys are off
  // meanwhile, which lets `rows` put in a tag whose note doesn't exist.
  const open = async (usableCopy: boolean, rows = '') => {
    const driver = await openAt(120);
    await driver.exec(`
      PRAGMA foreign_keys = OFF;
      CREATE TABLE note (id INTEGER PRIMARY KEY);
      CREATE TABLE tag (note_id INTEGER REFERENCES note (id));
      ${rows}`);
    const ops = fileOps(usableCopy);
    // Holds the housekeeping back, so that a test can look at the state between the end of the
    // opening and the start of that work.
    let start = () => {};
    const result = await openJournalDatabase({
      createDriver: () => driver,
      fileOps: ops,
      prepareDatabase: (on, files) => runMigrations(on, files, steps),
      scheduleHousekeeping: (run) => (start = run),
    });
    const removed = () => ops.cleanupPreMigrationCopy.mock.calls.length;
    // The captured callback has to run first, since it sets going the work that is awaited here.
    const finish = async () => {
      start();
      if (result.phase === 'ready') await result.housekeeping;
    };
    return { driver, removed, finish };
  };

  // Without a usable copy `runMigrations` returns true and leaves the check to housekeeping. The
  // cleanup is called even so, because remains of a copy may still lie there.
  test('is checked after its first screen; what an update left goes then', async () => {
    const { removed, finish } = await open(false);
    expect(removed()).toBe(0);
    await finish();
    expect(removed()).toBe(1);
  });

  // Here the check runs inside `runMigrations`, which then returns false. The count staying at 1
  // shows that housekeeping doesn't repeat it.
  test('is checked at once while a copy could still take its place', async () => {
    const { removed, finish } = await open(true);
    expect(removed()).toBe(1);
    await finish();
    expect(removed()).toBe(1);
  });

  // Both ways end in `tidyAfterCleanBoot`, which warns and returns before the cleanup. The single
  // warning also shows that the check ran once.
  test.each([true, false])('warns of lost rows and keeps the copy (usable: %s)', async (usable) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { removed, finish } = await open(usable, 'INSERT INTO tag VALUES (7)');
    await finish();
    expect(removed()).toBe(0);
    expect(warn.mock.calls).toEqual([
      [expect.stringMatching(/^Foreign key violations on clean boot: .*"parent":"note"/)],
    ]);
    warn.mockRestore();
  });
});

// `load` would return undefined here, so calling it would also make the sorting of the steps
// throw.
test('an up-to-date journal never loads the steps', async () => {
  const load = vi.fn();
  await runMigrations(await openAt(125), fileOps(), { latestVersion: 125, load });
  expect(load).not.toHaveBeenCalled();
});

test('a busy database is tried again, with growing waits; anything else is not', async () => {
  // Each attempt uses up one failure and succeeds when none is left. `sleep` notes the wait
  // instead of waiting.
  const open = async (...failures: string[]) => {
    const waits: number[] = [];
    const result = await openJournalDatabase({
      createDriver: () => ({ close: async () => {} }) as never,
      fileOps: fileOps() as DatabaseFileOps,
      sleep: async (ms) => void waits.push(ms),
      prepareDatabase: async () => {
        const failure = failures.shift();
        if (failure) throw new Error(failure);
        return false;
      },
    });
    return { phase: result.phase, waits };
  };
  const busy = 'database is locked';
  // Three failures cost waits of 50, 100 and 200 ms, and the fourth attempt succeeds. With five
  // failures the attempt after the 400 ms wait is the last, so there is no fifth wait.
  expect(await open(busy, busy, busy)).toEqual({ phase: 'ready', waits: [50, 100, 200] });
  expect(await open(busy, busy, busy, busy, busy)).toEqual({
    phase: 'error',
    waits: [50, 100, 200, 400],
  });
  expect(await open('file is not a database')).toEqual({ phase: 'error', waits: [] });
  // The outer message says nothing of a lock: the match comes from `cause`, which is searched one
  // level deep.
  expect(isBusyError(new Error('x', { cause: new Error('SQLITE_BUSY') }))).toBe(true);
  expect(isBusyError(new Error('NoModificationAllowedError: No modification allowed'))).toBe(true);
});

test('storage that cannot be asked for counts as refused', async () => {
  const result = await openJournalDatabase({
    createDriver: () => ({}) as never,
    fileOps: fileOps(),
    prepareDatabase: async () => false,
    requestPersistentStorage: () => Promise.reject(new Error('no')),
  });
  // `persistRequest` turns the rejection into true instead of passing it on. The `&&` yields false
  // for an opening that isn't ready, so that fails here too.
  expect(result.phase === 'ready' && (await result.persistRequest)).toBe(true);
});

test('a device without any room opens the journal with what was set aside for that', async () => {
  // The first request for room succeeds and the second doesn't. In the second opening another
  // attempt would have worked, so its error shows that nothing is tried again unless room was
  // freed.
  const room = [true, false];
  const giveUpSpareRoom = vi.fn(async () => room.shift() ?? false);
  const open = (failures: number) =>
    openJournalDatabase({
      createDriver: () => ({ close: async () => {} }) as never,
      fileOps: fileOps(),
      giveUpSpareRoom,
      async prepareDatabase() {
        // With `failures` at 1, the first call counts down to 0 and throws, and the next reaches
        // -1 and passes.
        failures -= 1;
        if (failures >= 0) throw new Error('QuotaExceededError: no room');
        return false;
      },
    });
  expect((await open(1)).phase).toBe('ready');
  expect((await open(1)).phase).toBe('error');
  expect(giveUpSpareRoom).toHaveBeenCalledTimes(2);
});

test('housekeeping goes on after a step has failed', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const autoLogDueDoses = vi.fn(async () => {});
  const result = await openJournalDatabase({
    createDriver: () => ({}) as never,
    fileOps: fileOps(),
    prepareDatabase: async () => false,
    // The step that fails is one that comes before `autoLogDueDoses`; its error must end as a
    // single warning and not stop the rest.
    purgeExpiredTrash: async () => {
      throw new Error('no');
    },
    autoLogDueDoses,
  });
  if (result.phase === 'ready') await result.housekeeping;
  expect(autoLogDueDoses).toHaveBeenCalledOnce();
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});
