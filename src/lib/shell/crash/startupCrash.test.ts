/*
 * Runs the startup recorder through several page loads that share one storage. Each `startPage`
 * gives a fresh copy of the module, and `hook` loads the recorder; what happens between calling
 * `hook` and awaiting it falls into the time before a session exists.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';

const origin = 'https://app.example';
const crash = (line: number) =>
  Object.assign(new Error('private words'), {
    stack: `Error: private words\n    at f (${origin}/_app/immutable/a.js:${line}:1)`,
  });

/** A page that has just been loaded, over the same storage. */
const startPage = async () => {
  // The module keeps its session, queue and flags at the top level; without a reset the next page
  // would inherit them.
  vi.resetModules();
  const page = Object.assign(new EventTarget(), { location: { origin } });
  const shell = await import('./startupCrash.svelte.ts');
  return {
    ...shell,
    hook: () => shell.hookCrashRecording(page as unknown as Window, storage, '1.3.5'),
    fail: (line: number) =>
      page.dispatchEvent(Object.assign(new Event('error'), { error: crash(line) })),
  };
};

let storage: Storage;
beforeEach(() => {
  storage = makeMemoryStorage();
});
afterEach(() => vi.unstubAllGlobals());

test('a failure before anything has loaded is found at the next start, until the person reports it', async () => {
  const first = await startPage();
  const hooked = first.hook();
  // The listeners are added before `hook` first waits, so this failure goes into the queue and is
  // noted once the session is there.
  first.fail(7);
  await hooked;

  const second = await startPage();
  await second.hook();
  expect(second.startupCrashState.record!.frames).toEqual(['a.js:7:1']);
  expect(second.startupCrashState.failedStartsBefore).toBe(1);
  expect(JSON.stringify(second.startupCrashState.record)).not.toContain('private');
  second.forgetFoundCrashRecord();

  const third = await startPage();
  await third.hook();
  expect(third.startupCrashState.record).toBeUndefined();
});

test('a journal that shows before the recorder has loaded ends the count of failed starts', async () => {
  // This page never arrives and leaves a count of 1, so the 0 at the end shows that the arrival
  // was made up for.
  await (await startPage()).hook();
  const { hook, markArrived } = await startPage();
  const hooked = hook();
  markArrived();
  await hooked;
  const next = await startPage();
  await next.hook();
  expect(next.startupCrashState.failedStartsBefore).toBe(0);
});

test('the phone’s own record takes the place of the page’s, unless it was dealt with', async () => {
  // A record without frames is valid when it comes from the phone, though `crashRecordOf` makes
  // none like it.
  const record = { type: 'Killed', frames: [], appVersion: '1.3.5', day: '2026-03-01' };
  const NativeCrash = { read: async () => ({ record }), forget: vi.fn(async () => {}) };
  vi.stubGlobal('phoneShell', { plugins: { NativeCrash } });
  const shown = await startPage();
  await shown.hook();
  expect(shown.startupCrashState.record).toEqual(record);
  // The page hasn't arrived, so the phone must still hold its record in case this start fails too.
  expect(NativeCrash.forget).not.toHaveBeenCalled();

  const dealtWith = await startPage();
  const hooked = dealtWith.hook();
  // Dismissed while the recorder loads: the record is never shown, and the phone forgets it
  // without waiting for an arrival.
  dealtWith.forgetFoundCrashRecord();
  await hooked;
  expect(dealtWith.startupCrashState.record).toBeUndefined();
  expect(NativeCrash.forget).toHaveBeenCalledOnce();
});
