/*
 * These tests drive a Setup object through finishing, leaving early and going back, with mocks for
 * the two effects that reach outside it: leave for leaving the setup, bringIn for replacing the
 * journal. Each test begins with a setup that restores and a backup marked as checked, so
 * finishing takes the way of a backup unless the test changes that. The preferences are shared by
 * the whole module, so whatever a test sets there has to be put back before the next one runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { activateLanguagePreference } from '#lib/data/prefs/language.ts';
import { attachPreferences, detachPreferences, prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { REMINDER_STATUS } from '../../../phone-shell/Reminders.ts';
import { SETUP_FLUSH_WAIT_MS } from './finish.ts';
import { Setup } from './setup.svelte.ts';

vi.mock('#lib/data/prefs/language.ts', () => ({ activateLanguagePreference: vi.fn() }));

let setup: Setup;
const leave = vi.fn(async () => {});
const bringIn = vi.fn(async () => false);

beforeEach(() => {
  setup = new Setup({ restores: true, leave });
  Object.assign(setup.backup, { bringIn, checked: true });
});
afterEach(() => {
  prefs.onboarded = false;
  // This clears the recorded calls but keeps the implementations, so leave and bringIn still
  // resolve in the next test.
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

test('only a journal in use is asked about before a backup replaces it', () => {
  prefs.onboarded = true;
  setup.finish();
  expect([setup.askingToReplace, bringIn.mock.calls.length]).toEqual([true, 0]);

  setup.askingToReplace = false;
  prefs.onboarded = false;
  setup.finish();
  // The first call sets finishing before it waits for anything, so this second press finds the
  // setup busy and brings nothing in again.
  setup.finish();
  expect([setup.askingToReplace, bringIn.mock.calls.length]).toEqual([false, 1]);
});

test('without a checked backup the short way is that of a new journal, up to its lock', () => {
  setup.backup.checked = false;
  // An unchecked backup is abandoned first, which clears restoring; as no journal is open yet, the
  // way then ends at the lock step.
  setup.leaveEarly();
  expect([setup.step, setup.restoring]).toEqual(['lock', false]);
  // Nothing leads past the choice.
  expect(setup.back()).toBe(true);
  expect([setup.step, setup.mustChooseLock]).toEqual(['lock', true]);
});

test('a disguise and a lock that were there before the setup stay, unless somebody changes them', () => {
  const before = { disguise: prefs.disguise, lockAfter: prefs.lockAfter };
  Object.assign(prefs, { onboarded: true, disguise: true, lockAfter: 'immediately' });
  const { answers } = new Setup({ restores: false, leave });
  // The preferences go back before the checks, which therefore read what the answers took in when
  // the setup was made.
  Object.assign(prefs, before);
  expect([answers.disguise, answers.lockAfter]).toEqual([true, 'immediately']);
  answers.disguise = false;
  answers.forget('disguise');
  expect(answers.disguise).toBe(true);
});

test('the language of a backup waits until its journal is known to be set up', async () => {
  const slow = Promise.withResolvers<void>();
  let saving = Promise.resolve();
  await attachPreferences({
    all: () => PREFERENCE_DEFAULTS,
    get: (key) => PREFERENCE_DEFAULTS[key],
    openedEmpty: () => false,
    set: () => saving,
    prepareCommittedValues: () => () => {},
  });
  // Writes made from here on hang until slow resolves, while those made during attaching could
  // finish at once.
  saving = slow.promise;
  // The default answer is false, with which finishNow would return before it writes or leaves.
  bringIn.mockResolvedValueOnce(true);
  vi.useFakeTimers();
  const finished = setup.finishNow();
  await vi.advanceTimersByTimeAsync(SETUP_FLUSH_WAIT_MS + 100);
  vi.useRealTimers();
  expect(leave).toHaveBeenCalledOnce();
  expect(activateLanguagePreference).not.toHaveBeenCalled();

  // Only now can finishNow get past its last flushPreferences, after which it activates the
  // language.
  slow.resolve();
  await finished;
  expect(activateLanguagePreference).toHaveBeenCalledOnce();
  await detachPreferences();
});

test('a phone has its answer about notifications before the setup is left', async () => {
  const { memory, plugins } = enterPhone();
  await memory.set(REMINDER_STATUS, { notifications: 'denied' });
  // The answer is held open so that the test can look at the moment when the question is asked but
  // the setup not yet left.
  const answer = Promise.withResolvers<object>();
  const requestNotificationPermission = vi.fn(() => answer.promise);
  Object.assign(plugins.Reminders, { requestNotificationPermission });
  await openJournal();
  prefs.checkInEnabled = true;
  bringIn.mockResolvedValueOnce(true);
  const finished = setup.finishNow();
  await expect.poll(() => requestNotificationPermission.mock.calls.length).toBe(1);
  expect(leave).not.toHaveBeenCalled();
  answer.resolve({ notifications: 'granted' });
  await finished;
  expect(leave).toHaveBeenCalledOnce();
  prefs.checkInEnabled = false;
});
