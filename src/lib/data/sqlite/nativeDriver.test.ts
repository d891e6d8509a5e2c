import { afterEach, expect, test, vi } from 'vitest';
import { createNativeDriver, surveyNativeJournal } from './nativeDriver.ts';

type Answers = Record<string, () => unknown>;

/** A shell whose `Sqlite` plugin gives `answers` and notes its calls. */
const insidePhone = (answers: Answers) => {
  const calls: { call: string; session: string; seq: number }[] = [];
  const answer = (call: string) => async (parameters: { session: string; seq: number }) => {
    calls.push({ ...parameters, call });
    // A call without a prepared answer succeeds with undefined, so a test lists only the answers
    // that matter to it.
    return answers[call]?.();
  };
  const Sqlite = new Proxy({}, { get: (_, call: string) => answer(call) });
  vi.stubGlobal('phoneShell', { plugins: { Sqlite } });
  return calls;
};

const fail = (message: string) => () => {
  throw new Error(message);
};

afterEach(() => vi.unstubAllGlobals());

test('a statement after a failed open tells of the open', async () => {
  insidePhone({ open: fail('wrong key'), query: fail('not open') });
  const { driver } = createNativeDriver('journal', new Uint8Array(32));
  await expect(driver.query('SELECT 1')).rejects.toThrow('wrong key');
});

test('calls are numbered, and those after the close belong to a new session', async () => {
  const calls = insidePhone({ preMigrationCopyIsUsable: () => ({ usable: true }) });
  const { driver, fileOps } = createNativeDriver('journal', new Uint8Array(32));
  await driver.transaction((scope) => scope.exec('SELECT 1'));
  await driver.close();
  expect(await fileOps.preMigrationCopyIsUsable()).toBe(true);
  await fileOps.restorePreMigrationCopy();

  const [first] = calls;
  // The first five calls, numbered 0 to 4, belong to the driver up to its close; the two after it
  // count from 0 again and share one session.
  const later = calls.slice(5);
  expect(calls.map(({ call, seq }) => `${seq} ${call}`)).toEqual([
    '0 open',
    '1 beginTransaction',
    '2 exec',
    '3 commitTransaction',
    '4 close',
    '0 preMigrationCopyIsUsable',
    '1 restorePreMigrationCopy',
  ]);
  expect(later.map(({ session }) => session)).not.toContain(first.session);
  expect(new Set(later.map(({ session }) => session)).size).toBe(1);
});

test('a survey without an answer is no answer', async () => {
  // One of the two fields is missing here, and that must reject as a whole silence would.
  insidePhone({ isPlaintextDatabase: () => ({ exists: true }) });
  await expect(surveyNativeJournal('journal')).rejects.toThrow('did not report file presence');
});
