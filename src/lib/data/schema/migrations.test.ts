import { expect, test, vi } from 'vitest';
import { openMemoryDriver } from '../sqlite/memoryDriver.ts';
import { isBusyError, runMigrations, type MigrationStep } from './migrations.ts';
import { openJournalDatabase } from '../journal/openPipeline.ts';
import type { DatabaseFileOps } from '../sqlite/driver.ts';

const steps: readonly MigrationStep[] = [
  { version: 88, baseline: true, sql: 'CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT)' },
  { version: 119, sql: 'ALTER TABLE note ADD COLUMN day INTEGER' },
  { version: 120, sql: 'ALTER TABLE note ADD COLUMN mood INTEGER' },
];

const fileOps = (usable = false) => ({
  preMigrationCopyIsUsable: vi.fn(async () => usable),
  copyDatabaseFile: vi.fn(async () => {}),
  restorePreMigrationCopy: vi.fn(async () => {}),
  cleanupPreMigrationCopy: vi.fn(async () => {}),
});

const openAt = async (version: number) => {
  const driver = await openMemoryDriver();
  await driver.setUserVersion(version);
  return driver;
};

test.each([
  [50, false, 'JournalBelowBaselineError'],
  [100, false, 'JournalBetweenStepsError'],
  [121, false, 'SchemaTooNewError'],
  [0, true, 'InterruptedRestoreError'],
])('version %i (usable copy: %s) is refused with %s', async (version, usable, name) => {
  const ops = fileOps(usable);
  await expect(runMigrations(await openAt(version), ops, steps)).rejects.toMatchObject({ name });
  expect(ops.copyDatabaseFile).not.toHaveBeenCalled();
});

test('a failing step leaves the version before it, the copy, and foreign keys on', async () => {
  const driver = await openMemoryDriver();
  const ops = fileOps();
  const broken = [
    ...steps.slice(0, 2),
    { version: 120, sql: 'CREATE TABLE x (y); SELECT * FROM z' },
  ];
  await expect(runMigrations(driver, ops, broken)).rejects.toThrow('no such table');
  expect(await driver.getUserVersion()).toBe(119);
  expect(await driver.query("SELECT name FROM sqlite_master WHERE name = 'x'")).toEqual([]);
  expect(await driver.query('PRAGMA foreign_keys')).toEqual([{ foreign_keys: 1 }]);
  expect(ops.copyDatabaseFile).toHaveBeenCalledOnce();
  expect(ops.cleanupPreMigrationCopy).not.toHaveBeenCalled();

  await runMigrations(driver, ops, steps);
  await runMigrations(driver, ops, steps);
  expect(await driver.getUserVersion()).toBe(120);
  expect(ops.cleanupPreMigrationCopy).toHaveBeenCalledOnce();
});

test('an up-to-date journal never loads the steps', async () => {
  const load = vi.fn();
  await runMigrations(await openAt(125), fileOps(), { latestVersion: 125, load });
  expect(load).not.toHaveBeenCalled();
});

test('a busy database is tried again, with growing waits; anything else is not', async () => {
  const open = async (...failures: string[]) => {
    const waits: number[] = [];
    const result = await openJournalDatabase({
      createDriver: () => ({ close: async () => {} }) as never,
      fileOps: fileOps() as DatabaseFileOps,
      sleep: async (ms) => void waits.push(ms),
      prepareDatabase: async () => {
        const failure = failures.shift();
        if (failure) throw new Error(failure);
      },
    });
    return { phase: result.phase, waits };
  };
  const busy = 'database is locked';
  expect(await open(busy, busy, busy)).toEqual({ phase: 'ready', waits: [50, 100, 200] });
  expect(await open(busy, busy, busy, busy, busy)).toEqual({
    phase: 'error',
    waits: [50, 100, 200, 400],
  });
  expect(await open('file is not a database')).toEqual({ phase: 'error', waits: [] });
  expect(isBusyError(new Error('x', { cause: new Error('SQLITE_BUSY') }))).toBe(true);
});

test('storage that cannot be asked for counts as refused', async () => {
  const result = await openJournalDatabase({
    createDriver: () => ({}) as never,
    fileOps: fileOps(),
    prepareDatabase: async () => {},
    requestPersistentStorage: () => Promise.reject(new Error('no')),
  });
  expect(result.phase === 'ready' && (await result.persistRequest)).toBe(true);
});

test('housekeeping goes on after a step has failed', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const autoLogDueDoses = vi.fn(async () => {});
  const result = await openJournalDatabase({
    createDriver: () => ({}) as never,
    fileOps: fileOps(),
    prepareDatabase: async () => {},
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
