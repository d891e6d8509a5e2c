/*
 * Runs the wrapped driver against in-memory databases and checks what callers may rely on: fresh
 * and private rows, the order of calls, rollback, and what happens on disposal. Many tests start
 * calls without awaiting them, because the order in which they were asked for is the very thing
 * under test. Short real pauses hold a transaction or snapshot open meanwhile. Where a commit must
 * hang or a rollback must fail, makeSerialTransaction gets hand-made steps instead.
 */
import { expect, test, vi } from 'vitest';
import { ConnectionDisposedError, OutcomeUnknownError } from '../rules/connectionErrors.ts';
import { wrapDatabaseConnection } from './connectionWrapper.ts';
import { openMemoryConnection, openMemoryDriver } from './memoryDriver.ts';
import { isReadOnlySql } from './readOnlySql.ts';
import { makeSerialTransaction } from './transactions.ts';

/**
 * The spy still passes queries through, so it counts those that reach the connection rather than
 * the cache.
 */
const openCounted = async () => {
  const connection = await openMemoryConnection();
  const query = vi.spyOn(connection, 'query');
  const driver = wrapDatabaseConnection({
    ...connection,
    query: query as typeof connection.query,
    // The wrapper offers dispose only if the connection has one.
    dispose: () => {},
  });
  await driver.exec("CREATE TABLE t (a, b); INSERT INTO t VALUES (1, x'0102')");
  return { driver, query };
};

test.each([
  ['select 1; delete from t', true],
  ['WITH x AS (SELECT 1) SELECT * FROM x;', true],
  ["WITH x AS (SELECT 'delete; it') SELECT * FROM x -- update", true],
  ['WITH x AS (SELECT 1) DELETE FROM t', false],
  ['WITH x AS (SELECT 1) SELECT * FROM x; SELECT 2', false],
  ['PRAGMA user_version', false],
])('%s reads only: %s', (sql, expected) => expect(isReadOnlySql(sql)).toBe(expected));

test('reads run once until the next write, and every caller has rows of its own', async () => {
  const { driver, query } = await openCounted();
  const read = () => driver.query<{ a: number; b: Uint8Array }>('SELECT * FROM t');
  // Both reads start before either has an answer, and still share one query.
  const [[one], [other]] = await Promise.all([read(), read()]);
  one.a = 9;
  // Bytes need a copy of their own: copying just the row would leave both callers with the same
  // array.
  one.b[0] = 9;
  expect([other.a, other.b[0]]).toEqual([1, 1]);
  await read();
  expect(query).toHaveBeenCalledTimes(1);

  await driver.run('UPDATE t SET a = 2');
  expect((await read())[0].a).toBe(2);
  await driver.query('SELECT ?', [Number.NaN]);
  await driver.query('SELECT ?', [Number.NaN]);
  // One query before the update, one after it, and two for NaN, whose answer is not reused.
  expect(query).toHaveBeenCalledTimes(4);
});

test('a read asked for during a transaction sees what it wrote', async () => {
  const { driver } = await openCounted();
  // Fills the cache with a = 1, which the later read must not be given.
  await driver.query('SELECT a FROM t');
  const order: string[] = [];
  const writing = driver.transaction(async (scope) => {
    await scope.run('UPDATE t SET a = 5');
    // Holds the transaction open while the read below is already asked for.
    await new Promise((resolve) => setTimeout(resolve, 5));
    // Deferred before 'written' is pushed, yet it runs after it, since deferred work waits for the
    // commit.
    scope.deferUntilCommit(async () => void order.push('after commit'));
    order.push('written');
  });
  const [row] = await driver.query('SELECT a FROM t');
  await writing;
  expect(row.a).toBe(5);
  expect(order).toEqual(['written', 'after commit']);
});

// Each transaction reads a, then pauses. With the writes queued in between, the three see 1, 2 and
// 3, and the last read finds 4; a write that jumped the queue would change this list.
test('of two changes the later one counts, however many transactions they wait for', async () => {
  const { driver } = await openCounted();
  const pause = () => new Promise((resolve) => setTimeout(resolve, 5));
  const write = (a: number) => driver.run('UPDATE t SET a = ?', [a]);
  const seen: unknown[] = [];
  const transaction = () =>
    driver.transaction(async (scope) => {
      seen.push((await scope.query<{ a: number }>('SELECT a FROM t'))[0].a);
      await pause();
    });
  await Promise.all([transaction(), write(2), transaction(), write(3), transaction(), write(4)]);
  expect([...seen, (await driver.query('SELECT a FROM t'))[0].a]).toEqual([1, 2, 3, 4]);
});

test('a failed transaction undoes everything, runs no deferred work and lets the next one start', async () => {
  const driver = await openMemoryDriver();
  await driver.exec('CREATE TABLE t (a)');
  const deferred = vi.fn();
  let kept: { query(sql: string): Promise<unknown> } | undefined;
  const failing = driver.transaction(async (scope) => {
    // Kept beyond the transaction, to show at the end that the scope has expired.
    kept = scope;
    scope.deferUntilCommit(deferred);
    await scope.run('INSERT INTO t VALUES (1)');
    // The refusal is caught by the expectation, so the body goes on and fails with its own error.
    await expect(scope.transaction(async () => {})).rejects.toThrow('nested transactions');
    throw new Error('stop');
  });
  // Queued while the first is still running: it must start despite that failure, and count 0 rows
  // after the rollback.
  const next = driver.transaction((scope) => scope.query('SELECT count(*) AS n FROM t'));
  await expect(failing).rejects.toThrow('stop');
  expect(await next).toEqual([{ n: 0 }]);
  expect(deferred).not.toHaveBeenCalled();
  await expect(kept!.query('SELECT 1')).rejects.toThrow('transaction scope has expired');
});

test('nothing is written between the reads of a snapshot', async () => {
  const driver = await openMemoryDriver();
  await driver.exec('CREATE TABLE t (a)');
  const count = 'SELECT count(*) AS n FROM t';
  const reading = driver.readSnapshot(async (scope) => {
    const before = await scope.query(count);
    await new Promise((resolve) => setTimeout(resolve, 5));
    return [before, await scope.query(count)];
  });
  // Asked for while the snapshot is open, so it waits: both counts inside give 0, and the one
  // afterwards gives 1.
  await driver.run('INSERT INTO t VALUES (1)');
  expect(await reading).toEqual([[{ n: 0 }], [{ n: 0 }]]);
  expect(await driver.query(count)).toEqual([{ n: 1 }]);
});

test('work after the commit that fails is logged, and the rest still runs', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const driver = await openMemoryDriver();
  const rest = vi.fn(async () => {});
  const result = await driver.transaction(async (scope) => {
    // The commit is done when this rejects, so the transaction still resolves to 'saved'.
    scope.deferUntilCommit(() => Promise.reject(new Error('no')));
    scope.deferUntilCommit(rest);
    return 'saved';
  });
  expect(result).toBe('saved');
  expect(rest).toHaveBeenCalledOnce();
  expect(warn).toHaveBeenCalledWith('Could not finish post-commit cleanup', new Error('no'));
  warn.mockRestore();
});

test('a rollback that fails too does not hide what went wrong first', async () => {
  const reject = (message: string) => () => Promise.reject(new Error(message));
  const transaction = makeSerialTransaction({
    begin: async () => {},
    commit: async () => {},
    rollback: reject('rollback'),
  });
  // The message is that of the first error, and the list holds both in the order they happened.
  await expect(transaction(reject('body'))).rejects.toMatchObject({
    message: 'body',
    errors: [new Error('body'), new Error('rollback')],
  });
});

test('disposing fails what waits and all that comes later', async () => {
  const { driver } = await openCounted();
  // Its body never settles, so the query after it can never get its turn; only the disposal ends
  // both.
  const stuck = driver.transaction(() => new Promise(() => {}));
  const waiting = driver.query('SELECT 1');
  void driver.dispose?.();
  const message = 'the database connection was disposed';
  await expect(stuck).rejects.toThrow(message);
  await expect(waiting).rejects.toThrow(message);
  await expect(driver.exec('SELECT 1')).rejects.toThrow(message);
});

test('what is being stored may still answer, and nobody says that it failed if it never does', async () => {
  // The wait for a last answer is measured in seconds, and fake timers let it pass at once.
  vi.useFakeTimers();
  const openSlow = async () => {
    const connection = await openMemoryConnection();
    const answers: (() => void)[] = [];
    // Each commit hangs until the test calls its entry in answers, which leaves the transaction in
    // the state where it may be stored already.
    const answered = () => new Promise<void>((resolve) => answers.push(resolve));
    const driver = wrapDatabaseConnection({
      ...connection,
      transaction: makeSerialTransaction({
        begin: async () => {},
        commit: answered,
        rollback: async () => {},
      }),
      dispose: () => {},
    });
    return { driver, answers };
  };
  const slow = await openSlow();
  const stored = slow.driver.transaction(async () => 'stored');
  const later = slow.driver.transaction(async () => 'later');
  // Length 1 shows that the first transaction has reached its commit while the later one still
  // queues.
  await vi.waitFor(() => expect(slow.answers).toHaveLength(1));
  const disposed = slow.driver.dispose!();
  // The later one has stored nothing yet, so it fails right away and does not wait for the answer.
  await expect(later).rejects.toThrow(ConnectionDisposedError);
  // The answer both resolves the first transaction and ends the wait inside dispose.
  slow.answers[0]();
  await expect(stored).resolves.toBe('stored');
  await disposed;

  const silent = await openSlow();
  const unknown = silent.driver.transaction(async () => 'stored?');
  // A handler from the start, as the rejection comes while the timers advance, before the
  // expectation below is attached.
  unknown.catch(() => undefined);
  await vi.waitFor(() => expect(silent.answers).toHaveLength(1));
  void silent.driver.dispose!();
  // Well past the 20 seconds that the wrapper waits, after which it reports the outcome as unknown
  // rather than as failed.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect(unknown).rejects.toThrow(OutcomeUnknownError);
  vi.useRealTimers();
});
