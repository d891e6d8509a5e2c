/*
 * Keeps one form, then saves and forgets another on shifting dates, since forgetting is what
 * sweeps out old forms.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { makeUnsavedFormsArea } from './unsavedForms.ts';

afterEach(() => {
  vi.useRealTimers();
});

test('a form waits for a month, whatever date is shown when another one is saved', async () => {
  const forms = makeUnsavedFormsArea(await openTestJournal());
  const start = Date.now();
  const waiting = async () => [...(await forms.getForms()).keys()];
  const saveAnotherOn = async (day: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now: start + day * 24 * 60 * 60 * 1000 });
    await forms.keep('another', { changes: [] });
    await forms.forget('another');
    return waiting();
  };
  await forms.keep('dose', { changes: [] });
  // Neither the leap to day 3650 nor the one back to -3650 ends the wait. Day 31 is still too
  // early, even the second time; day 32 ends it.
  for (const day of [3650, 1, -3650, 2, 31, 29]) expect(await saveAnotherOn(day)).toEqual(['dose']);
  expect(await saveAnotherOn(31)).toEqual(['dose']);
  expect(await saveAnotherOn(32)).toEqual([]);
});
