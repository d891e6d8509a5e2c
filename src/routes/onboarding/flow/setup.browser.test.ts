import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { Setup } from './setup.svelte.ts';

let setup: Setup;
const leave = vi.fn(async () => {});
const bringIn = vi.fn(async () => false);

beforeEach(() => {
  setup = new Setup({ restores: true, leave });
  Object.assign(setup.backup, { bringIn, checked: true });
});
afterEach(() => {
  prefs.onboarded = false;
  vi.clearAllMocks();
});

test('only a journal in use is asked about before a backup replaces it', () => {
  prefs.onboarded = true;
  setup.finish();
  expect([setup.askingToReplace, bringIn.mock.calls.length]).toEqual([true, 0]);

  setup.askingToReplace = false;
  prefs.onboarded = false;
  setup.finish();
  setup.finish();
  expect([setup.askingToReplace, bringIn.mock.calls.length]).toEqual([false, 1]);
});

test('without a checked backup the short way is that of a new journal, up to its lock', () => {
  setup.backup.checked = false;
  setup.leaveEarly();
  expect([setup.step, setup.restoring]).toEqual(['lock', false]);
  // Nothing leads past the choice.
  expect(setup.back()).toBe(true);
  expect([setup.step, setup.mustChooseLock]).toEqual(['lock', true]);
});
