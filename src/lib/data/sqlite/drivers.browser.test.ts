import { afterEach, describe, expect, test, vi } from 'vitest';
import { startPhoneShell } from '../../../phone-shell/index.ts';
import { createNativeDriver, deleteNativeJournal, surveyNativeJournal } from './native-driver.ts';
import { createWebDriver } from './web-driver.ts';
import {
  closeAllDatabaseWorkers,
  prewarmDatabaseWorker,
  takePrewarmedWorker,
} from './workerConnection.ts';
import type { DriverBundle } from './driver.ts';

const key = new Uint8Array(32).fill(7);
const otherKey = new Uint8Array(32).fill(8);
let files = 0;
const newFile = () => `test-${Date.now()}-${(files += 1)}.sqlite3`;

const insidePhone = () => {
  vi.stubGlobal('phoneShell', { plugins: startPhoneShell() });
};

afterEach(async () => {
  await closeAllDatabaseWorkers(false);
  vi.unstubAllGlobals();
});

const platforms: [string, () => void, (name: string, key: Uint8Array) => DriverBundle][] = [
  ['the worker', () => {}, createWebDriver],
  ['the phone shell', insidePhone, createNativeDriver],
];

describe.each(platforms)('a journal through %s', (_, prepare, create) => {
  test('reopens with its key and with no other', async () => {
    prepare();
    const name = newFile();
    const { driver } = create(name, key);
    await driver.exec('CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT, bytes BLOB)');
    await driver.setUserVersion(5);
    const bytes = new Uint8Array([1, 2, 3]);
    const result = await driver.run('INSERT INTO note (text, bytes) VALUES (?, ?)', [
      'żółw',
      bytes,
    ]);
    expect(result).toEqual({ changes: 1, lastInsertRowid: 1 });
    expect(await driver.query('PRAGMA foreign_keys')).toEqual([{ foreign_keys: 1 }]);
    await driver.close();

    const wrong = create(name, otherKey).driver;
    await expect(wrong.query('SELECT 1')).rejects.toThrow(/not a database|NOTADB|encrypted/i);
    await wrong.close().catch(() => undefined);

    const again = create(name, key).driver;
    expect(await again.getUserVersion()).toBe(5);
    expect(await again.query('SELECT text, bytes FROM note')).toEqual([{ text: 'żółw', bytes }]);
    await again.close();
  });

  test('keeps a copy that puts the old journal back, also after it was closed', async () => {
    prepare();
    const name = newFile();
    const { driver, fileOps } = create(name, key);
    expect(await fileOps.preMigrationCopyIsUsable()).toBe(false);
    await driver.exec('CREATE TABLE note (text); INSERT INTO note VALUES (1)');
    await fileOps.copyDatabaseFile();
    await driver.exec('DROP TABLE note');
    await driver.close();

    expect(await fileOps.preMigrationCopyIsUsable()).toBe(true);
    await fileOps.restorePreMigrationCopy();
    const again = create(name, key);
    expect(await again.driver.query('SELECT text FROM note')).toEqual([{ text: 1 }]);
    await again.fileOps.cleanupPreMigrationCopy();
    expect(await again.fileOps.preMigrationCopyIsUsable()).toBe(false);
    await expect(again.fileOps.restorePreMigrationCopy()).rejects.toThrow('no pre-migration copy');
    expect(await again.driver.query('SELECT text FROM note')).toEqual([{ text: 1 }]);
    await again.driver.close();
  });
});

test('no failure tells the key, in its text or on the console', async () => {
  const hexKey = '07'.repeat(32);
  const written: string[] = [];
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation((...parts) => void written.push(parts.join(' ')));
  }
  const { driver, fileOps } = createWebDriver(newFile(), key);
  await driver.exec('CREATE TABLE note (text); BEGIN');
  // A copy can't be made inside a transaction.
  const failure = await fileOps.copyDatabaseFile().catch((error: Error) => error);
  expect(failure).toBeInstanceOf(Error);
  expect(`${(failure as Error).message} ${written.join(' ')}`).not.toContain(hexKey);
  vi.restoreAllMocks();
});

test('a pre-warmed worker opens its own journal only', async () => {
  const name = newFile();
  const attached = prewarmDatabaseWorker(name);
  expect(prewarmDatabaseWorker('another')).toBe(attached);
  await attached;
  expect(takePrewarmedWorker('another')).toBeUndefined();
  const { driver } = createWebDriver(name, key);
  expect(await driver.query('SELECT 1 AS one')).toEqual([{ one: 1 }]);
  expect(takePrewarmedWorker(name)).toBeUndefined();
});

test('the phone tells whether it holds a journal', async () => {
  insidePhone();
  const name = newFile();
  expect(await surveyNativeJournal(name)).toEqual({ exists: false, plaintext: false });
  const { driver } = createNativeDriver(name, key);
  await driver.query('SELECT 1');
  expect(await surveyNativeJournal(name)).toEqual({ exists: true, plaintext: false });
  await deleteNativeJournal(name);
  expect(await surveyNativeJournal(name)).toEqual({ exists: false, plaintext: false });
});
