/*
 * Makes the storage fail underneath a real database worker and checks what becomes of the journal,
 * its copy and the driver. `expectFaults` swaps the global `Worker` for one that takes orders:
 * refuse writes or files after a count, or close the files. Orders go to the worker that was
 * started last, so the swap has to come before the driver is made, and orders to a running worker
 * after it. Several tests then put the plain `Worker` back and open the same journal anew to see
 * what was really stored.
 */
import { afterEach, expect, test, vi } from 'vitest';
import faultyWorker from '../../../workers/faultyWorker.ts?worker&url';
import { storageFullKind } from '../rules/storageFull.ts';
import { isBusyError, runMigrations } from '../schema/migrations.ts';
import { createWebDriver } from './webDriver.ts';
import {
  closeAllDatabaseWorkers,
  openWorkerConnection,
  prewarmDatabaseWorker,
} from './workerConnection.ts';
import { bytesToHex } from './driver.ts';
import type { FaultyWorkerOrder } from '../../../workers/faultyWorker.ts';

/**
 * In hex this key is `07` repeated, which the last test looks for as `0707` in errors and console
 * lines.
 */
const key = new Uint8Array(32).fill(7);
const newFile = () => `faults-${crypto.randomUUID()}.sqlite3`;

/** Makes the next journal's worker one whose console can be read, and whose power can be cut. */
const expectFaults = () => {
  const written: string[] = [];
  const RealWorker = Worker;
  let worker: Worker;
  let nextIsRefused = false;
  let nextIsMissing = false;
  vi.stubGlobal('Worker', function startFaultyWorker() {
    // The lost worker isn't stored in `worker`, so later orders still go to the one before it. The
    // flag clears itself, so the start after this one works again.
    if (nextIsMissing) {
      nextIsMissing = false;
      return new RealWorker('/nowhere.js', { type: 'module' });
    }
    worker = new RealWorker(faultyWorker, { type: 'module' });
    worker.addEventListener('message', ({ data }) => data.written && written.push(data.written));
    // Sent before the driver gets the worker, so the order is in the queue ahead of the driver's
    // first message. One open is granted for the trial file, and the next one is refused.
    if (nextIsRefused) worker.postMessage({ opensLeft: 1 } satisfies FaultyWorkerOrder);
    nextIsRefused = false;
    return worker;
  });
  return {
    written,
    cutPowerAfter: (writesLeft: number) =>
      worker.postMessage({ writesLeft } satisfies FaultyWorkerOrder),
    refuseFileAfter: (opensLeft: number) =>
      worker.postMessage({ opensLeft } satisfies FaultyWorkerOrder),
    refuseNextWorker: () => (nextIsRefused = true),
    loseNextWorker: () => (nextIsMissing = true),
    closeAll: () => worker.postMessage({ closesFiles: true } satisfies FaultyWorkerOrder),
  };
};

afterEach(async () => {
  vi.unstubAllGlobals();
  await closeAllDatabaseWorkers(false);
});

/**
 * Each text has 200 characters (100 random bytes in hex), so 1000 rows spread over many pages and
 * a change to all of them takes many writes. The version is set last: 5 tells that everything
 * before it was done.
 */
const fill = `
  CREATE TABLE note (id INTEGER PRIMARY KEY, round INTEGER, text TEXT);
  CREATE INDEX note_round ON note (round);
  WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1000)
    INSERT INTO note SELECT i, 1, hex(randomblob(100)) FROM n;
  PRAGMA user_version = 5`;

test.each([20, 110])(
  'a change cut short after %i writes is undone, also after a wrong key',
  async (writes) => {
    const name = newFile();
    const power = expectFaults();
    const { driver } = createWebDriver(name, key);
    await driver.exec(fill);
    power.cutPowerAfter(writes);
    await expect(driver.run('UPDATE note SET round = 2, text = hex(text)')).rejects.toThrow(
      'disk is full',
    );
    await closeAllDatabaseWorkers(false);
    vi.unstubAllGlobals();

    // The wrong key comes first, while the cut change may still wait to be undone: this open
    // mustn't use up the rollback journal that the right key needs.
    const wrong = createWebDriver(name, new Uint8Array(32)).driver;
    await expect(wrong.query('SELECT 1')).rejects.toThrow('SQLITE');
    await wrong.close();

    const again = createWebDriver(name, key).driver;
    expect(await again.query('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
    expect(await again.query('SELECT round, count(*) AS count FROM note GROUP BY round')).toEqual([
      { round: 1, count: 1000 },
    ]);
  },
);

test('a restore cut short leaves an empty journal and the copy, which restores again', async () => {
  const name = newFile();
  const power = expectFaults();
  const first = createWebDriver(name, key);
  await first.driver.exec(fill);
  await first.fileOps.copyDatabaseFile();
  power.cutPowerAfter(20);
  await expect(first.fileOps.restorePreMigrationCopy()).rejects.toThrow('disk is full');
  await closeAllDatabaseWorkers(false);
  vi.unstubAllGlobals();

  const { driver, fileOps } = createWebDriver(name, key);
  // The restore removes the journal before it writes the new one, so the cut leaves nothing to
  // read: 0 is the version of an empty database, where a complete one says 5.
  expect(await driver.getUserVersion()).toBe(0);
  expect(await fileOps.preMigrationCopyIsUsable()).toBe(true);
  await driver.close();
  await fileOps.restorePreMigrationCopy();
  const { driver: restored } = createWebDriver(name, key);
  expect(await restored.query('SELECT count(*) AS count FROM note')).toEqual([{ count: 1000 }]);
});

const countNotes = 'SELECT count(*) AS count FROM note';

test('a journal and its copy outlive a file that refuses to open once, whichever it is', async () => {
  const name = newFile();
  const first = createWebDriver(name, key);
  await first.driver.exec(fill);
  await first.fileOps.copyDatabaseFile();
  await first.driver.close();

  // The first file that opens is a trial; after it come those of the journal.
  for (const opensLeft of [1, 4, 8]) {
    const files = expectFaults();
    const refused = createWebDriver(name, key).driver;
    // With room for eight files, 1 refuses the first after the trial, 4 refuses the fourth and 8
    // the last.
    files.refuseFileAfter(opensLeft);
    await expect(refused.query(countNotes)).rejects.toThrow('in use');
    await refused.close();
    vi.unstubAllGlobals();

    const { driver, fileOps } = createWebDriver(name, key);
    expect(await driver.query(countNotes)).toEqual([{ count: 1000 }]);
    expect(await fileOps.preMigrationCopyIsUsable()).toBe(true);
    await driver.close();
  }
});

test('a worker that got only some of the files takes none of them for the journal', async () => {
  const file = { path: newFile(), hexKey: bytesToHex(key) };
  const files = expectFaults();
  const worker = openWorkerConnection();
  await worker.post('open', file);
  await worker.post('exec', { sql: fill });
  // In the first round no file may open. In the second all may, yet the worker repeats its earlier
  // failure, because a new try in the same worker could find only some of the files.
  for (const opensLeft of [0, Infinity]) {
    await worker.post('close');
    files.refuseFileAfter(opensLeft);
    await expect(worker.post('open', file)).rejects.toThrow('in use');
  }
  worker.terminate();
  vi.unstubAllGlobals();
  const { driver } = createWebDriver(file.path, key);
  expect(await driver.query(countNotes)).toEqual([{ count: 1000 }]);
});

test('when the browser closes the files, reads go on and each change is made once', async () => {
  const files = expectFaults();
  const { driver } = createWebDriver(newFile(), key);
  await driver.exec(fill);
  const addNote = 'INSERT INTO note (round) VALUES (2)';
  const afterCommit = vi.fn(async () => {});

  files.closeAll();
  expect(await Promise.all([driver.query(countNotes), driver.getUserVersion()])).toEqual([
    [{ count: 1000 }],
    5,
  ]);
  files.closeAll();
  await driver.run(addNote);
  let tries = 0;
  await driver.transaction(async (scope) => {
    tries += 1;
    scope.deferUntilCommit(afterCommit);
    await scope.run(addNote);
    // Strikes between the two inserts, on the first try alone. The insert before it is undone and
    // the whole body runs again: 1000 rows, one from the single run and two from the second try
    // make 1003. A leftover of the first try would make it 1004.
    if (tries === 1) files.closeAll();
    await scope.run(addNote);
  });
  expect([tries, await driver.query(countNotes)]).toEqual([2, [{ count: 1003 }]]);
  expect(afterCommit).toHaveBeenCalledOnce();

  files.closeAll();
  // Now the replacement worker fails as well. That read is rejected, but the driver isn't lost:
  // the next read starts another worker.
  files.refuseNextWorker();
  await expect(driver.getUserVersion()).rejects.toThrow('in use');
  expect(await driver.getUserVersion()).toBe(5);
  files.closeAll();
  files.loseNextWorker();
  await expect(driver.getUserVersion()).rejects.toThrow('stopped');
  expect(await driver.getUserVersion()).toBe(5);

  // A migration has settings that a new connection doesn't know: it fails as a whole.
  await driver.exec('PRAGMA foreign_keys = OFF');
  files.closeAll();
  await expect(driver.transaction((scope) => scope.run(addNote))).rejects.toThrow();
  await driver.exec('PRAGMA foreign_keys = ON');
  expect(await driver.query(countNotes)).toEqual([{ count: 1003 }]);

  files.closeAll();
  // Closing may fail, as the files are gone. The driver counts as closed all the same, and a late
  // query must not start a new worker.
  await driver.close().catch(() => undefined);
  await expect(driver.query(countNotes)).rejects.toThrow('closed');
});

test('a worker that got no engine ahead of the key keeps no journal shut', async () => {
  const name = newFile();
  expectFaults().loseNextWorker();
  await expect(prewarmDatabaseWorker(name)).rejects.toThrow('stopped');
  const { driver } = createWebDriver(name, key);
  expect(await driver.getUserVersion()).toBe(0);
});

test('an update that the browser cuts short by closing the files is worth another try', async () => {
  const files = expectFaults();
  const { driver, fileOps } = createWebDriver(newFile(), key);
  const close = async () => files.closeAll();
  const steps = [{ version: 1, sql: 'CREATE TABLE note (text)', apply: close }];
  const failure: unknown = await runMigrations(driver, fileOps, steps).catch((error) => error);
  // The failure has to count as busy and not as full storage, since trying again helps against the
  // first and not the second.
  expect([isBusyError(failure), storageFullKind(failure)]).toEqual([true, null]);
});

test('what fails tells no key and none of the journal’s text, in its error or on the console', async () => {
  const power = expectFaults();
  const { driver, fileOps } = createWebDriver(newFile(), key);
  await driver.exec('CREATE TABLE note (text)');
  power.cutPowerAfter(0);
  const failure = await fileOps.copyDatabaseFile().catch((error: Error) => error.message);
  // The engine names the whole address of a file that it can't open.
  expect(failure).toContain('hexkey=');
  // The console must have shown the statement, or the search for secrets below would pass without
  // having looked at anything.
  expect(power.written.join(' ')).toContain('VACUUM');
  const undo = driver.exec("INSERT INTO note VALUES ('it''s a secret')");
  const refusal = await undo.catch((error: Error) => error.message);
  expect(power.written.join(' ')).toContain('INSERT');
  expect(`${failure} ${refusal} ${power.written.join(' ')}`).not.toMatch(/0707|secret/);
});
