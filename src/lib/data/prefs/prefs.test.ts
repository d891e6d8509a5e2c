/*
 * Runs the shared preference cells against journals from `openTestJournal`, replacing the store's
 * `set` where a write must fail or lag. Cells and attached store are module state, so they outlive
 * a test and have to be reset before the next. The usual path is to open a store, attach it,
 * assign to `prefs` and flush. The result is then read from `prefs`, or from a store opened anew
 * on the same database, which shows what was really written. Other tests leave `prefs` aside and
 * check how restored values are cleaned and how old acknowledgements move out of browser storage.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { DISGUISE_PALETTE } from './bootCache.ts';
import { moveLegacyAcknowledgements } from './legacyAcknowledgements.ts';
import { emptyAcknowledgements } from './acknowledgements.ts';
import { openPreferenceStore, writePreferences } from './preferenceStore.ts';
import { ARCHIVED_PREFERENCE_KEYS, PREFERENCE_DEFAULTS } from './preferenceTables.ts';
import {
  applyCachedBootPreferences,
  attachPreferences,
  detachPreferences,
  flushPreferences,
  onPreferenceUnsaved,
  preparePreferencePublication,
  prefs,
  setPreferenceDurably,
} from './prefs.svelte.ts';

const DAY_MS = 24 * 60 * 60 * 1000;

// Detaching comes first: it lets go of the store and waits for saves in flight, so the defaults
// reach the cells without being saved anywhere. A key still queued would keep its value, so a test
// that assigns while detached has to attach afterwards, which empties the queue.
beforeEach(async () => {
  await detachPreferences();
  applyCachedBootPreferences(PREFERENCE_DEFAULTS as never);
});

/** What somebody sets for one device only, and what has happened there. */
const OF_THIS_DEVICE = `
  onboarded a11yTextSizeBoost a11yLegibilityBoost a11yMotionReduce lockAfter disguise
  allowScreenCapture hideNotificationTitles guidedPromptsEnabled wearDurationCueEnabled
  safeSpaceNudgeDismissedEntryId exportFailureNoticeEnabled heldExportFailureNotice
  lastExportFailureNotifiedAt spanRailHintDismissed autoExportEnabled autoExportSchedule
  backupFolderLost lastBackupAt backupNoticeDismissed storageNoticeDismissed lastVerifiedAt
  roadmapMilestoneSyncEnabled comingBackSeenSince whatChangedSeenVersion
  whatChangedAnnouncedVersion adherenceRegimenPick layoutReserves`;

test('each preference comes back with a backup, or stays on its device', () => {
  // A preference in neither list fails the test. A name listed here that is no preference goes
  // unnoticed.
  const known = new Set([...ARCHIVED_PREFERENCE_KEYS, ...OF_THIS_DEVICE.trim().split(/\s+/)]);
  expect(
    Object.keys(PREFERENCE_DEFAULTS).filter((key) => !known.has(key)),
    'A restored journal would lack it: add it to ARCHIVED_PREFERENCE_KEYS, or to this test',
  ).toEqual([]);
});

test('what was changed before the unlock wins over the journal, and is saved', async () => {
  const db = await openTestJournal();
  const first = await openPreferenceStore(db);
  expect(first.openedEmpty()).toBe(true);
  await first.set('palette', 'polish');
  await first.set('name', 'Ala');

  // With no store attached, this shows at once and queues `palette`. The mirror below therefore
  // skips the palette, but still sets `disguise`.
  prefs.palette = 'lesbian';
  // Another tab has disguised the app.
  applyCachedBootPreferences({ palette: DISGUISE_PALETTE, disguise: true });
  // Attaching takes 'Ala' from the journal, leaves the queued palette alone, and then saves
  // 'lesbian' over 'polish'.
  await attachPreferences(await openPreferenceStore(db));
  await flushPreferences();
  expect([prefs.palette, prefs.name]).toEqual(['lesbian', 'Ala']);
  expect((await openPreferenceStore(db)).get('palette')).toBe('lesbian');
});

test('only known preferences can be changed, and a durable change waits for the journal', async () => {
  // The proxy's `set` returns false for an unknown key, which `Object.assign` turns into a
  // TypeError.
  expect(() => Object.assign(prefs, { nonsense: 1 })).toThrow();
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const store = await openPreferenceStore(await openTestJournal());
  await attachPreferences({ ...store, set: async () => Promise.reject(new Error('full')) });
  // The journal is written first and the cell only after it succeeds, so the refused name stays at
  // its default, the empty string.
  await setPreferenceDurably('name', 'Ala');
  expect(prefs.name).toBe('');
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
});

test('a setting that a full device refuses is tried again, and told of if that fails, too', async () => {
  const tell = vi.fn();
  onPreferenceUnsaved(tell);
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const full = new Error('SQLITE_FULL');
  const store = await openPreferenceStore(await openTestJournal());
  // Only the first call is refused; later ones reach the real `set`. The stored 'immediately' thus
  // proves a second try, and nobody is told.
  const set = vi.fn(store.set).mockRejectedValueOnce(full);
  await attachPreferences({ ...store, set });

  prefs.lockAfter = 'immediately';
  await flushPreferences();
  expect([store.get('lockAfter'), tell.mock.calls.length]).toEqual(['immediately', 0]);

  // Now each try fails. Both assignments are logged, but only `lockAfter` is told of, because
  // `layoutReserves` counts among the preferences that nobody is asked about. The store keeps
  // 'immediately'.
  set.mockRejectedValue(full);
  prefs.layoutReserves = { more: 100 };
  prefs.lockAfter = 'restart';
  await flushPreferences();
  expect([store.get('lockAfter'), tell.mock.calls]).toEqual(['immediately', [[full]]]);
  error.mockRestore();
});

test('a disguised journal’s mirror never tells its flag', async () => {
  const write = vi.fn();
  const store = await openPreferenceStore(await openTestJournal(), { write });
  await store.set('disguise', true);
  // The mirror is handed the disguise's palette, 'notes', while the store itself goes on returning
  // 'trans'.
  expect(write.mock.lastCall![0]).toMatchObject({ disguise: true, palette: 'notes' });
  expect(store.get('palette')).toBe('trans');
});

test('a backup counts for none while its date is ahead of the clock', async () => {
  const db = await openTestJournal();
  const madeAt = Date.now() + DAY_MS;
  await (await openPreferenceStore(db)).set('lastBackupAt', madeAt);
  // The date is hidden, not erased: once the clock reaches `madeAt` exactly, the same row counts.
  // Only `Date` is faked, so real timers keep running.
  expect((await openPreferenceStore(db)).get('lastBackupAt')).toBeNull();
  vi.useFakeTimers({ toFake: ['Date'], now: madeAt });
  expect((await openPreferenceStore(db)).get('lastBackupAt')).toBe(madeAt);
  vi.useRealTimers();
});

test('a restore brings only sound preferences, and keeps what was changed meanwhile', async () => {
  const db = await openTestJournal();
  const store = await openPreferenceStore(db);
  // The delay keeps the save of `moodPreset` in flight while the publication is already waiting.
  const slowly: typeof store.set = async (key, value) => {
    if (key === 'moodPreset') await new Promise((resolve) => setTimeout(resolve, 20));
    await store.set(key, value);
  };
  await attachPreferences({ ...store, set: slowly });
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
  // What comes back is the cleaned form: '24:00' is no time of day and becomes '21:00', 'Trans'
  // loses its capital, and the old tracking switch arrives under its newer key.
  expect(written).toMatchObject({
    checkInTime: '21:00',
    palette: 'trans',
    lockAfter: 'restart',
    cycleTrackingChoice: true,
    preferredLabUnits: { estradiol: 'pmol/L' },
  });
  publication.capture(written);
  // Assigned after the restore wrote 'dark', so its save comes later and 'light' wins.
  prefs.theme = 'light';
  const publishing = publication.publish();
  // Arrives while `publish` awaits the theme. Its loop looks at the pending saves again and waits
  // for this one too; a single flush would let the journal's older value replace 'plum'.
  prefs.moodPreset = 'plum';
  expect(await publishing).toBe(true);
  expect([prefs.name, prefs.theme, prefs.moodPreset]).toEqual(['Ola', 'light', 'plum']);

  const late = preparePreferencePublication();
  late.capture(written);
  // Attaching again puts another store in place of the captured one, so `publish` returns false
  // and leaves the cells alone.
  await detachPreferences();
  await attachPreferences(await openPreferenceStore(db));
  expect([await late.publish(), prefs.theme]).toEqual([false, 'light']);

  const heldUp = preparePreferencePublication();
  await detachPreferences();
  await attachPreferences(await openPreferenceStore(db));
  // Here `capture` runs after the new store is attached and notes that one, so publishing works
  // although the publication was prepared a session earlier.
  heldUp.capture(await writePreferences(db, { theme: 'dark' }));
  expect([await heldUp.publish(), prefs.theme]).toEqual([true, 'dark']);
});

test('no restored text can keep the app from starting, nor one that came in earlier', async () => {
  // 'constructor' is found on every plain object through its prototype, so a careless lookup would
  // take it for a palette.
  const endless = { name: 'a'.repeat(200_000), palette: 'constructor', activeScales: ['x'] };
  const db = await openTestJournal();
  const sound = { name: '', palette: 'trans', activeScales: ['x'] };
  const given = { ...endless, hrtStartEpochDay: 1e15, checkInPausedThrough: 1e15 };
  const written = await writePreferences(db, given);
  expect(written).toMatchObject({ ...sound, hrtStartEpochDay: null, checkInPausedThrough: null });
  // Raw SQL goes round the cleaning in `writePreferences`, so opening the store has to reject the
  // bad palette by itself.
  for (const [key, value] of Object.entries(endless)) {
    await db.run('INSERT OR REPLACE INTO pref (key, value) VALUES (?, ?)', [
      key,
      JSON.stringify(value),
    ]);
  }
  const { palette } = (await openPreferenceStore(db)).all();
  expect(palette).toBe('trans');
});

const letter = '0b1c9d2e-1111-4222-8333-444455556666';

test('a restore brings what was read elsewhere, but not what was put off there', async () => {
  const read = { ...emptyAcknowledgements, readLetterIds: [letter] };
  const given = { acknowledgements: { ...read, snoozes: { storage: 5000 } } };
  const { acknowledgements } = await writePreferences(await openTestJournal(), given);
  // The letter read elsewhere stays, while the snooze until 5000 is dropped.
  expect(acknowledgements).toEqual(read);
});

test('acknowledgements of older builds move into the journal once', async () => {
  const storage = makeMemoryStorage({
    'tavelind-has-entries': '1',
    'tavelind-read-letter-ids': JSON.stringify([letter, letter, 'x', 5]),
    'tavelind-tile-snooze-backup': '2000',
    'tavelind-tile-snooze-old': '10',
    stock_notice_snooze_until: '3000',
    other: 'x',
  });
  const before = { ...emptyAcknowledgements, snoozes: { 'stock-notice': 5000, gone: 999 } };
  const save = vi.fn();
  const failing = async () => Promise.reject(new Error('full'));
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  // A failed save leaves all six items in storage and is logged once, so the move can be tried
  // again.
  expect(await moveLegacyAcknowledgements(storage, before, failing, 1000)).toBe(false);
  expect([storage.length, error.mock.calls.length]).toEqual([6, 1]);
  error.mockRestore();

  expect(await moveLegacyAcknowledgements(storage, before, save, 1000)).toBe(true);
  // With the clock at 1000, snoozes until 10 and 999 are over and go. For the stock notice the
  // later of 3000 and 5000 stays. The repeated letter is kept once, and 'x' and 5 are no letter
  // ids.
  expect(save).toHaveBeenCalledWith({
    ...emptyAcknowledgements,
    hasEntries: true,
    readLetterIds: [letter],
    snoozes: { backup: 2000, 'stock-notice': 5000 },
  });
  expect([storage.length, storage.getItem('other')]).toEqual([1, 'x']);
  // The old items are gone, so there is nothing left to move.
  expect(await moveLegacyAcknowledgements(storage, emptyAcknowledgements, save, 1000)).toBe(false);
});
