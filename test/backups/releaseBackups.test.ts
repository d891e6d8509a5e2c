/*
 * Opens each backup kept in test/backups and checks that the present code can restore it into an
 * empty journal and merge it into one that already has an entry. A backup is decrypted with the
 * release key, given to a journal in memory, and compared with a snapshot taken afterwards. The
 * comparison goes one way: new rows and fields are fine, but a row of the backup without a match
 * is reported as lost. The list of backups is read when the tests load, so a new file brings its
 * own test.
 */
import { globSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { decryptArchive } from '#lib/backup/archive/archivePassword.ts';
import { makeJournalRegistry } from '#lib/data/journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '#lib/data/photos/memoryPhotoStore.ts';
import { readPreferenceRows } from '#lib/data/prefs/preferenceStore.ts';
import { openTestJournal } from '#lib/data/schema/openTestJournal.ts';
import { version } from '../../scripts/release/version.ts';
import { makeMemoryStorage } from '../memoryStorage.ts';
import { deriveReleaseKey } from './releaseBackup.ts';

// Each test starts with empty storage, so nothing written there by one restore reaches the next.
beforeEach(() => vi.stubGlobal('localStorage', makeMemoryStorage()));
afterEach(() => vi.unstubAllGlobals());

const open = async (release: string) => {
  async function* read() {
    yield new Uint8Array(readFileSync(`test/backups/${release}.tvl`));
  }
  // The whole file comes as a single chunk.
  const { payload, files } = await decryptArchive(read(), deriveReleaseKey);
  // `files` replaces the payload's list of the same name, so the count is taken from the payload
  // itself.
  return { ...payload, files, fileCount: payload.files.length };
};

const openDevice = async () => {
  const db = await openTestJournal();
  const files = makeMemoryPhotoStore();
  const { archive, entries } = makeJournalRegistry(db, files).areas;
  return { db, files, archive, entries };
};

type Collections = Readonly<Record<string, readonly unknown[]>>;

/** By which clocks somebody took an old dose is forgotten in time. */
const FORGOTTEN = 'zone';

/** What was said is still there, whatever else is there by now. */
const holds = (now: unknown, before: unknown): boolean => {
  // Plain values must be identical: 1 doesn't hold '1', and a missing field doesn't hold null.
  if (typeof before !== 'object' || before === null) return now === before;
  if (Array.isArray(before)) {
    // Order and repetition don't count: [2, 1] holds [1, 1]. A list that is now null still holds
    // an empty one.
    return before.every((one) => (now as unknown[] | null)?.some((other) => holds(other, one)));
  }
  // Only the old fields are looked up, so fields added since then pass.
  return Object.entries(before).every(
    ([name, value]) =>
      name === FORGOTTEN || holds((now as Record<string, unknown> | null)?.[name], value),
  );
};

/**
 * Each row is wrapped in a list, so that it may match anywhere in its collection. If the
 * collection is gone, its rows all count as lost.
 */
const lostFrom = (before: unknown, now: object) =>
  Object.entries(before as Collections).flatMap(([name, rows]) =>
    rows.filter((row) => !holds((now as Collections)[name], [row])).map((row) => [name, row]),
  );

/**
 * The path is relative, so the tests have to run from the project's root.
 */
const releases = globSync('test/backups/*.tvl').map((file) => basename(file, '.tvl'));

test('this release leaves a backup to those after it', () => {
  expect(releases, 'Write it: node scripts/keepBackup.ts').toContain(version);
});

test.each(releases)('a backup of %s is still read, restored and merged', async (release) => {
  const backup = await open(release);
  const device = await openDevice();
  // A field that this backup lacks is declared with `maybe`, `columnOr` or `flag`.
  await expect(device.archive.replace(backup)).resolves.toBeUndefined();
  expect(lostFrom(backup.journal, (await device.archive.snapshot()).journal)).toEqual([]);
  // Preferences that the backup doesn't know yet may be there too.
  expect((await readPreferenceRows(device.db)).values).toMatchObject(backup.preferences!);
  expect(device.files.names()).toHaveLength(backup.fileCount);

  const other = await openDevice();
  // Day 20,000 is the one that `writeReleaseBackup` fills, so the merge meets a day that is
  // already in use.
  await other.entries.upsertEntry({ epochDay: 20_000, mood: 1, note: 'Here already' });
  // Opened anew, so that the merge doesn't depend on what the restore has read of the files.
  await other.archive.merge(await open(release));
  const { journal } = await other.archive.snapshot();
  expect(lostFrom(backup.journal, journal)).toEqual([]);
  expect(journal.entries.some(({ note }) => note === 'Here already')).toBe(true);
});
