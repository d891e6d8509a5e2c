/*
 * Runs the drivers against real storage in a browser: first the same cases through the worker and
 * through the phone shell, then cases that concern one side. The shared cases write through one
 * bundle of driver and file operations, close it, and open the same name again to see what was
 * really stored. Further down, some tests post orders straight to worker connections, or put a
 * stored journal in place before a worker looks for it.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { startPhoneShell } from '../../../phone-shell/index.ts';
import { EARLIER_JOURNAL, storeEarlierJournal } from './earlierJournal.ts';
import { runMigrations } from '../schema/migrations.ts';
import { createNativeDriver, deleteNativeJournal, surveyNativeJournal } from './nativeDriver.ts';
import { legacyJournalFilesPresent } from './storageProbes.ts';
import { createWebDriver } from './webDriver.ts';
import {
  closeAllDatabaseWorkers,
  openWorkerConnection,
  prewarmDatabaseWorker,
  takePrewarmedWorker,
} from './workerConnection.ts';
import { bytesToHex, type DriverBundle } from './driver.ts';

/**
 * The journal from `storeEarlierJournal` opens with this key, so other bytes here would break that
 * test. The length is a rule too: 32 bytes become the 64 hex digits that the journal file asks
 * for.
 */
const key = new Uint8Array(32).fill(7);
const otherKey = new Uint8Array(32).fill(8);
let files = 0;
/**
 * The counter keeps names apart within one millisecond, and the time keeps them apart from files
 * that an earlier run left in the browser.
 */
const newFile = () => `test-${Date.now()}-${(files += 1)}.sqlite3`;

const insidePhone = () => {
  vi.stubGlobal('phoneShell', { plugins: startPhoneShell() });
};

// Also runs after a test that failed before its own `close`, so its workers don't hold on to files
// and its phone shell doesn't turn up in the next test.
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
    // SQLite keeps this setting per connection and not in the file, so each open has to turn it on
    // again.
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
    // Without a copy the restore must refuse before it touches the journal; the query after it
    // checks that the row is still there.
    await expect(again.fileOps.restorePreMigrationCopy()).rejects.toThrow('no pre-migration copy');
    expect(await again.driver.query('SELECT text FROM note')).toEqual([{ text: 1 }]);
    await again.driver.close();
  });

  test('survives a failed migration: the last good version, its rules, and the copy', async () => {
    prepare();
    const name = newFile();
    const { driver, fileOps } = create(name, key);
    const baseline = {
      version: 88,
      baseline: true,
      sql: `
        CREATE TABLE entry (id INTEGER PRIMARY KEY);
        CREATE TABLE photo (entry_id INTEGER REFERENCES entry (id) ON DELETE CASCADE)`,
    };
    await runMigrations(driver, fileOps, [baseline]);
    await driver.exec('INSERT INTO entry VALUES (1), (2); INSERT INTO photo VALUES (1), (2)');
    // The first statement works and the second fails, so the dropped table has to come back
    // through a rollback.
    const failing = { version: 119, sql: 'DROP TABLE photo; SELECT * FROM nothing' };
    await expect(runMigrations(driver, fileOps, [baseline, failing])).rejects.toThrow('nothing');

    expect(await driver.getUserVersion()).toBe(88);
    // Deleting entry 1 takes photo 1 along only where foreign keys are enforced, so the one photo
    // left shows that they are in force after the failure.
    await driver.run('DELETE FROM entry WHERE id = 1');
    expect(await driver.query('SELECT * FROM photo')).toEqual([{ entry_id: 2 }]);
    await driver.close();
    await fileOps.restorePreMigrationCopy();
    const restored = create(name, key).driver;
    expect(await restored.query('SELECT * FROM photo')).toHaveLength(2);
    await restored.close();
  });
});

test('a journal from before an update of the engine still opens', async () => {
  await storeEarlierJournal();
  const { driver } = createWebDriver(EARLIER_JOURNAL, key);
  expect(await driver.query('SELECT text FROM note')).toEqual([{ text: 'kept' }]);
});

test('a journal that the engine can’t make out stays as it is', async () => {
  // The damage turns the first byte of the label from `/` into `0`, so name and checksum no longer
  // agree. The kind still says database and pages follow the label, so the guard throws when the
  // engine writes to the file.
  const file = await storeEarlierJournal({ damaged: true });
  const read = async () => new Uint8Array(await (await file.getFile()).arrayBuffer());
  const before = await read();
  const { driver } = createWebDriver(EARLIER_JOURNAL, key);
  await expect(driver.query('SELECT text FROM note')).rejects.toThrow('not a database');
  await driver.close();
  expect(await read()).toEqual(before);
});

test('a failed open answers everything until the worker is closed', async () => {
  const path = newFile();
  const hexKey = bytesToHex(key);
  const worker = openWorkerConnection();
  await worker.post('open', { path, hexKey });
  await worker.post('exec', { sql: 'CREATE TABLE note (text)' });
  await worker.post('close');

  const failure = await worker
    .post('open', { path, hexKey: bytesToHex(otherKey) })
    .catch((error: Error) => error.message);
  expect(failure).toContain('NOTADB');
  // The later order gets the message of the failed open, not a complaint that no journal is open,
  // so the cause isn't lost.
  await expect(worker.post('exec', { sql: 'SELECT 1' })).rejects.toThrow(failure!);
  await worker.post('close');
  await worker.post('open', { path, hexKey });
  expect(await worker.post('query', { sql: 'SELECT * FROM note' })).toEqual([]);
});

test('a page that finds the journal open waits a moment for it to close', async () => {
  const file = { path: newFile(), hexKey: bytesToHex(key) };
  const [closing, opening] = [openWorkerConnection(), openWorkerConnection()];
  await closing.post('open', file);
  // Loading the engine beforehand lets the open spend the 300 ms waiting for the files and not on
  // loading.
  await opening.post('attach');
  const opened = opening.post('open', file);
  await new Promise((resolve) => setTimeout(resolve, 300));
  await closing.post('close');
  await opened;
});

test('of statements that are sent together, one that fails leaves the others alone', async () => {
  const { driver } = createWebDriver(newFile(), key);
  // Nothing is awaited between the calls. The second fails in the engine, while the third can't
  // even be posted, because a function can't be cloned into a message; the fourth shows that
  // neither holds up what follows.
  const answers = await Promise.allSettled([
    driver.query('SELECT 1 AS one'),
    driver.query('SELECT * FROM nothing'),
    driver.query('SELECT ?', [(() => 'cannot be sent') as never]),
    driver.query('SELECT 2 AS two'),
  ]);
  expect(answers.map(({ status }) => status)).toEqual([
    'fulfilled',
    'rejected',
    'rejected',
    'fulfilled',
  ]);
});

test('a journal that opens while its copy is being put back waits for that', async () => {
  const name = newFile();
  const { driver, fileOps } = createWebDriver(name, key);
  await driver.exec("CREATE TABLE note (text); INSERT INTO note VALUES ('old')");
  await fileOps.copyDatabaseFile();
  await driver.exec("UPDATE note SET text = 'new'");
  await driver.close();

  // Left unawaited, so that the new driver asks for the journal while the restore is under way.
  // Coming too early, it would find 'new' or no table at all.
  const restored = fileOps.restorePreMigrationCopy();
  const again = createWebDriver(name, key).driver;
  expect(await again.query('SELECT text FROM note')).toEqual([{ text: 'old' }]);
  await restored;
});

test('a pre-warmed worker opens its own journal only', async () => {
  const name = newFile();
  const attached = prewarmDatabaseWorker(name);
  // One worker is warmed at a time: a second name starts nothing and gets the same promise back.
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

test('files at the root tell of an earlier layout', async () => {
  const root = await navigator.storage.getDirectory();
  // A folder of its own takes the place of the root, so that whatever else lies in the storage
  // can't change the answer.
  const directory = await root.getDirectoryHandle(newFile(), { create: true });
  expect(await legacyJournalFilesPresent(directory)).toBe(false);
  await directory.getFileHandle('conversion.json', { create: true });
  expect(await legacyJournalFilesPresent(directory)).toBe(true);
});
