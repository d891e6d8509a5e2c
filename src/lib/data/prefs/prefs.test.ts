import { beforeEach, expect, test, vi } from 'vitest';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { moveLegacyAcknowledgements } from './legacyAcknowledgements.ts';
import { emptyAcknowledgements } from './acknowledgements.ts';
import { openPreferenceStore, writePreferences } from './preferenceStore.ts';
import { PREFERENCE_DEFAULTS } from './preferenceTables.ts';
import {
  applyCachedBootPreferences,
  attachPreferences,
  detachPreferences,
  flushPreferences,
  preparePreferencePublication,
  prefs,
  setPreferenceDurably,
} from './prefs.svelte.ts';

beforeEach(async () => {
  await detachPreferences();
  applyCachedBootPreferences(PREFERENCE_DEFAULTS as never);
});

test('what was changed before the unlock wins over the journal, and is saved', async () => {
  const db = await openTestJournal();
  const first = await openPreferenceStore(db);
  expect(first.openedEmpty()).toBe(true);
  await first.set('palette', 'polish');
  await first.set('name', 'Ala');

  prefs.palette = 'lesbian';
  await attachPreferences(await openPreferenceStore(db));
  await flushPreferences();
  expect([prefs.palette, prefs.name]).toEqual(['lesbian', 'Ala']);
  expect((await openPreferenceStore(db)).get('palette')).toBe('lesbian');
});

test('only known preferences can be changed, and a durable change waits for the journal', async () => {
  expect(() => Object.assign(prefs, { nonsense: 1 })).toThrow();
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const store = await openPreferenceStore(await openTestJournal());
  await attachPreferences({ ...store, set: async () => Promise.reject(new Error('full')) });
  await setPreferenceDurably('name', 'Ala');
  expect(prefs.name).toBe('');
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
});

test('a disguised journal’s mirror never tells its flag', async () => {
  const write = vi.fn();
  const store = await openPreferenceStore(await openTestJournal(), { write });
  await store.set('disguise', true);
  expect(write.mock.lastCall![0]).toMatchObject({ disguise: true, palette: 'notes' });
  expect(store.get('palette')).toBe('trans');
});

test('a restore brings only sound preferences, and keeps what was changed meanwhile', async () => {
  const db = await openTestJournal();
  const store = await openPreferenceStore(db);
  await attachPreferences(store);
  const publication = preparePreferencePublication();
  const written = await writePreferences(db, {
    checkInTime: '24:00',
    palette: 'Trans',
    name: 'Ola',
    theme: 'dark',
    lockAfter: 'immediately',
    cycleTrackingEnabled: true,
    preferredLabUnits: { estradiol: 'PMOL/L', testosterone: 'mg' },
  });
  expect(written).toMatchObject({
    checkInTime: '21:00',
    palette: 'trans',
    lockAfter: 'restart',
    cycleTrackingChoice: true,
    preferredLabUnits: { estradiol: 'pmol/L' },
  });
  publication.capture(written);
  prefs.theme = 'light';
  expect(await publication.publish()).toBe(true);
  expect([prefs.name, prefs.theme]).toEqual(['Ola', 'light']);
});

test('acknowledgements of older builds move into the journal once', async () => {
  const stored = new Map([
    ['tavelind-has-entries', '1'],
    ['tavelind-tile-snooze-backup', '2000'],
    ['tavelind-tile-snooze-old', '10'],
    ['other', 'x'],
  ]);
  const storage = {
    get length() {
      return stored.size;
    },
    key: (index: number) => [...stored.keys()][index],
    getItem: (key: string) => stored.get(key) ?? null,
    removeItem: (key: string) => void stored.delete(key),
  } as Storage;
  const save = vi.fn();
  expect(await moveLegacyAcknowledgements(storage, emptyAcknowledgements, save, 1000)).toBe(true);
  expect(save).toHaveBeenCalledWith({
    ...emptyAcknowledgements,
    hasEntries: true,
    snoozes: { backup: 2000 },
  });
  expect([...stored.keys()]).toEqual(['other']);
  expect(await moveLegacyAcknowledgements(storage, emptyAcknowledgements, save, 1000)).toBe(false);
});
