import { afterEach, expect, test, vi } from 'vitest';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { makeComfortItemsArea } from '../transition/comfortItems.ts';
import { makeUnsavedFormsArea } from './unsavedForms.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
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
  for (const day of [3650, 1, -3650, 2, 31, 29]) expect(await saveAnotherOn(day)).toEqual(['dose']);
  expect(await saveAnotherOn(31)).toEqual(['dose']);
  expect(await saveAnotherOn(32)).toEqual([]);
});

test('a form is over when its record was stored, though the app ended before it was told', async () => {
  const journal = await openTestJournal();
  const forms = makeUnsavedFormsArea(journal);
  const comfort = makeComfortItemsArea(journal);
  const names = async () => [...(await forms.getForms()).keys()];
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  await comfort.addItem('earlier');
  vi.advanceTimersByTime(1000);
  await forms.keep('saving', { changes: [], savingSince: Date.now() });
  await forms.keep('typing', { changes: [] });
  expect(await names()).toEqual(['saving', 'typing']);

  // What is added after the app has started anew is another record.
  const openFor = (ms: number) => vi.stubGlobal('performance', { now: () => ms });
  vi.advanceTimersByTime(2000);
  openFor(1000);
  await comfort.addItem('another');
  expect(await names()).toEqual(['saving', 'typing']);
  openFor(60_000);
  await comfort.addItem('stored');
  expect(await names()).toEqual(['typing']);
});
