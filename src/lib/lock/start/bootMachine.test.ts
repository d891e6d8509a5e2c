/*
 * Feeds events through the boot reducer and checks the status and the effects it answers with; no
 * effect is ever carried out. The helper run starts from a fresh machine and hands each reduced
 * machine to the next event, so the order of its arguments is the story being tested. Tests that
 * need to look at one step call reduceBoot on the machine that run returned. The last tests leave
 * the reducer aside and check how errors and their texts are sorted into kinds of failure.
 */
import { expect, test } from 'vitest';
import {
  InterruptedRestoreError,
  JournalBelowBaselineError,
  SchemaTooNewError,
} from '#lib/data/rules/journalErrors.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { classifyBootFailure } from './bootFailures.ts';
import { initialBootMachine, reduceBoot, type BootEvent, type BootMachine } from './bootMachine.ts';
import type { Journal } from '#lib/data/journal.ts';

/**
 * Empty but truthy, which is enough: the reducer asks whether there is a journal and doesn't look
 * inside.
 */
const journal = {} as Journal;
const dataKey = new Uint8Array(32);
/**
 * A browser in which nothing was found. Tests spread it and override single findings; as const
 * keeps the type literal, so that the result still counts as a BootEvent.
 */
const emptySurvey = {
  type: 'web-surveyed',
  keystoreSecretSource: null,
  deviceBoundKeystoreExists: false,
  legacyStoragePresent: false,
  journalPresent: false,
} as const;
/**
 * Leaves out secretAuthenticated, which then counts as false, so this key alone doesn't sweep
 * older ones.
 */
const key = { type: 'key-obtained', dataKey, accessMode: 'pin', unlocked: true } as const;

/** Reduces the events one after another; answers with the last status and all effects. */
const run = (...events: BootEvent[]) => {
  let machine: BootMachine = initialBootMachine();
  const effects: string[] = [];
  for (const event of events) {
    const reduced = reduceBoot(machine, event);
    machine = reduced.machine;
    effects.push(...reduced.effects.map(({ type }) => type));
  }
  return { machine, effects, status: machine.boot.status };
};

test.each([
  [{}, 'needs-setup'],
  [{ journalPresent: true }, 'needs-device-recovery'],
  [{ deviceBoundKeystoreExists: true }, 'booting'],
  [{ keystoreSecretSource: 'pin' }, 'needs-unlock'],
  [
    { keystoreSecretSource: 'unreadable', deviceBoundKeystoreExists: true },
    'needs-device-recovery',
  ],
  [{ keystoreSecretSource: 'pin', legacyStoragePresent: true }, 'legacy-refused'],
] as const)('a browser with %o is %s', (found, status) => {
  expect(run({ ...emptySurvey, ...found }).status).toBe(status);
  // The same after a start that failed, unless that goes on by itself.
  const failed = { type: 'boot-failed', message: 'no room' } as const;
  // The failure comes first and puts the machine into error. An automatic unlock leaves the status
  // alone, so that case stays at error where a first start stays at booting.
  const again = run(failed, { ...emptySurvey, ...found });
  expect(again.status).toBe(status === 'booting' ? 'error' : status);
});

test('a phone is asked for its lock, or opens by itself', () => {
  const survey = {
    type: 'android-surveyed',
    keystoreSecretSource: null,
    nativeDeviceKeyExists: true,
    plaintextJournalPresent: false,
    journalPresent: true,
  } as const;
  expect(run(survey).machine.boot).toMatchObject({
    status: 'needs-authentication',
    accessMode: 'device-bound',
  });
  // Only an explicit false lets the phone open by itself; the survey above leaves the field out
  // and is asked for its lock.
  const open = run({ ...survey, nativeDeviceKeyAuthRequired: false });
  expect(open.effects).toEqual(['auto-unlock-android']);
  expect(open.machine.boot.accessMode).toBe('unlocked');
});

test('a key opens the journal once, and later keys reopen it only after a lock', () => {
  const found = { ...emptySurvey, keystoreSecretSource: 'pin' } as const;
  // The second key arrives while the first is still opening the journal, the last one when it is
  // already open. Neither adds an effect, so three keys give one open-journal.
  const opened = [found, key, key, { type: 'journal-opened', journal }] as const;
  expect(run(...opened, key).effects).toEqual(['mark-unlocked', 'open-journal']);

  // The first key after the closing starts the reopening; the second finds it under way and is
  // dropped.
  const relocked = run(...opened, { type: 'journal-closed' }, key, key);
  expect(relocked.effects.at(-1)).toBe('reopen-journal');
  expect(relocked.effects.filter((effect) => effect === 'reopen-journal')).toHaveLength(1);
});

test('a survey that answers after the key was accepted changes nothing', () => {
  const late = { ...emptySurvey, keystoreSecretSource: 'pin' } as const;
  const found = { ...emptySurvey, keystoreSecretSource: 'pin' } as const;
  // One late survey comes during the opening, the other after it. Heeded, either would lead back
  // to needs-unlock.
  expect(run(found, key, late, { type: 'journal-opened', journal }, late).status).toBe('ready');
});

test('a leftover key without a secret goes only after the person gave theirs', () => {
  const both = {
    ...emptySurvey,
    keystoreSecretSource: 'pin',
    deviceBoundKeystoreExists: true,
  } as const;
  const sweeps = (secretAuthenticated: boolean) => {
    const { machine } = run(both);
    return reduceBoot(machine, { ...key, secretAuthenticated }).effects.at(-1);
  };
  expect(sweeps(true)).toHaveProperty('sweepDeviceBound', true);
  // The property has to be absent, not false: spreading false adds no key to the effect.
  expect(sweeps(false)).not.toHaveProperty('sweepDeviceBound');
});

test('each way an open can fail leads to its own place', () => {
  // The key comes first, so that an open is under way when the error arrives.
  const fail = (error: unknown) => run(key, { type: 'journal-open-failed', error });
  expect(fail(new SchemaTooNewError(130, 125)).status).toBe('schema-too-new');
  expect(fail(new InterruptedRestoreError()).effects.at(-1)).toBe('restore-previous-journal');
  expect(fail(new JournalBelowBaselineError(40, 88)).machine.boot.failure).toBe('below-baseline');
  const damaged = fail(new Error('file is not a database'));
  expect(damaged.machine.boot.failure).toBe('unreadable');
  expect(damaged.effects.at(-1)).toBe('check-pre-migration-copy');
  // "Try again" may find that the phone wants to be asked.
  const again = reduceBoot(damaged.machine, {
    type: 'android-key-answered',
    result: { kind: 'invalidated' },
  });
  expect(again.machine.boot.status).toBe('needs-authentication');
});

test('after a failed open, a setup that another tab was faster with finds that journal', () => {
  const failed = { type: 'journal-open-failed', error: new Error('in use') } as const;
  const found = { ...emptySurvey, keystoreSecretSource: 'pin' } as const;
  // The failed open has ended, so this survey isn't late and may decide again.
  const erased = run(key, failed, emptySurvey);
  expect(erased.status).toBe('needs-setup');
  const again = run(key, failed, emptySurvey, { type: 'setup-stale', platform: 'web' }, found);
  expect(again.status).toBe('needs-unlock');
});

test('a full disk is found through causes and collected errors', () => {
  // The outer message says nothing about space; the answer has to come from the cause.
  const full = new Error('write failed', { cause: new Error('SQLITE_FULL') });
  expect(storageFullKind(full)).toBe('device');
  expect(classifyBootFailure(full)).toBe('storage-full');
  const fromWorker = 'QuotaExceededError: No space available for this operation';
  expect(classifyBootFailure(fromWorker)).toBe('storage-full');
  const fromChromium = 'An operation that depends on state cached in an interface object was made';
  // The text is recognised before the private window is considered, so the true changes nothing
  // here.
  expect(classifyBootFailure(fromChromium, true)).toBe('storage-full');
  // The full destination wins, although the full device stands first in the list.
  const both = new AggregateError([full, Object.assign(new Error(), { code: 'destination-full' })]);
  expect(storageFullKind(both)).toBe('destination');
  const circular = new Error('round and round');
  // An error that is its own cause must end the search with null, not keep it going round.
  circular.cause = circular;
  expect(storageFullKind(circular)).toBeNull();
  expect(classifyBootFailure('nothing known', true)).toBe('private-window');
});

test.each([
  "Cannot read properties of undefined (reading 'getDirectory')",
  'can\'t access property "getDirectory", navigator.storage is undefined',
  "undefined is not an object (evaluating 'navigator.storage.getDirectory')",
])('a browser without a file area is too old, in any browser’s words: %s', (message) => {
  // Plain strings are enough, since errorText passes them on as they are.
  expect(classifyBootFailure(message)).toBe('engine-too-old');
});
