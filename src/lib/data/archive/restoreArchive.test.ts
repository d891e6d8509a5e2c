/*
 * Backups, restores, merges and imports run from end to end here, on test journals with photo
 * stores in memory. A device's snapshot and preferences are encoded into the bytes of an archive
 * body, decoded again, and handed to the restoring functions, on the same device or on another.
 * What counts is the state afterwards: the records, the names and contents of the stored files,
 * and the preferences. Decoded files arrive as a stream, so a backup is opened anew for each
 * restore, while its bytes can be used again. Smaller cases build a journal and its files by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import { makeJournalRegistry } from '../journal/journalRegistry.ts';
import { archiveFileNames } from '../photos/attachmentClaims.ts';
import { referencedMediaFileNames } from '../photos/fileClaims.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { encryptingPhotoStore } from '../photos/photoStore.ts';
import { readPreferenceRows, upsertPreference } from '../prefs/preferenceStore.ts';
import { todayEpochDay } from '../rules/epochDay.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { decodeArchiveBody, encodeArchiveBody } from './archiveBody.ts';
import { ARCHIVE_SECTION_NAMES } from './archiveSections.ts';
import { archiveByteReader } from './byteStreams.ts';
import {
  commitImport,
  restoreArchive,
  verifyArchive,
  type OnRestoreProgress,
} from './restoreArchive.ts';

// Made anew for each test, so that nothing kept in it passes from one to the next.
beforeEach(() => vi.stubGlobal('localStorage', makeMemoryStorage()));
afterEach(() => vi.unstubAllGlobals());

/**
 * The database and the photo store are given out beside the areas: tests look into both directly,
 * and `restoreArchive` and `commitImport` take the device itself.
 */
const openDevice = async () => {
  const db = await openTestJournal();
  const files = makeMemoryPhotoStore();
  const { areas } = makeJournalRegistry(db, files);
  return { db, files, areas };
};
type Device = Awaited<ReturnType<typeof openDevice>>;

const preferencesOf = async ({ db }: Device) => (await readPreferenceRows(db)).values;

/**
 * The snapshot is encoded together with the preferences, which are read separately. Collecting the
 * whole body leaves plain bytes that no later change to the device can touch.
 */
const backUp = async (device: Device) => {
  const contents = await device.areas.archive.snapshot();
  const preferences = await preferencesOf(device);
  return Array.fromAsync(encodeArchiveBody({ ...contents, preferences }).body);
};

/**
 * Yields the very objects it was given, not copies. The test about freed memory relies on that.
 */
async function* inPieces<Piece>(pieces: readonly Piece[]) {
  yield* pieces;
}

/**
 * The last argument is the version of the format; the test of a first-version backup passes 1
 * instead.
 */
const decode = (backup: readonly Uint8Array[]) =>
  decodeArchiveBody(archiveByteReader(inPieces(backup)), 2);

/**
 * `payload.files` is the list of declared files. The stream takes its place under the same name,
 * so the count has to come from the list.
 */
const open = async (backup: readonly Uint8Array[]) => {
  const { payload, files } = await decode(backup);
  return { ...payload, fileCount: payload.files.length, files };
};

/**
 * `stored` comes from the photo store and not from the journal, so a file that was left behind
 * without a record shows up as a difference, too.
 */
const stateOf = async (device: Device) => {
  const { journal, files } = await device.areas.archive.snapshot();
  const preferences = await preferencesOf(device);
  return { journal, files, preferences, stored: device.files.names() };
};

const today = todayEpochDay();

/**
 * The journal is filled for three days ago; the test of what stays deleted looks up its entry on
 * that day.
 */
const openFullDevice = async () => {
  const device = await openDevice();
  await fillJournal(device.areas, today - 3);
  await device.areas.comfortItems.deleteItem((await device.areas.comfortItems.getItems())[0].id);
  await device.areas.comfortItems.addItem('Walk');
  await upsertPreference(device.db, 'name', 'Ola');
  await upsertPreference(device.db, 'theme', 'dark');
  // It is in no backup: whoever has one has been through the setup.
  await upsertPreference(device.db, 'onboarded', true);
  return device;
};

test('a journal with every kind of record comes back whole on another device', async () => {
  const first = await openFullDevice();
  // `imported` stands further down in the module, which works because a test's body runs only once
  // the whole module has been evaluated. The import has to come before the state is taken, as the
  // next check wants at least one row of every kind.
  await commitImport({ ...first }, { journal: {}, files: inPieces([]) }, imported);
  const before = await stateOf(first);
  // A kind without rows would come back equal even if the backup left it out.
  const missing = Object.entries(before.journal).filter(([, rows]) => rows.length === 0);
  expect(missing).toEqual([]);
  // Two ways to the same names: one walks the journal's records, the other asks the database. If
  // they differed, a backup could miss a file that a record needs.
  expect([...archiveFileNames(before.journal)].sort()).toEqual(
    (await referencedMediaFileNames(first.db)).sort(),
  );

  const second = await openDevice();
  const onProgress = vi.fn();
  // Set before the restore, to show that replacing the journal leaves this device's password
  // alone.
  await second.areas.archive.setBackupPassword('secret');
  await second.areas.archive.replace(await open(await backUp(first)), onProgress);
  expect(await stateOf(second)).toEqual(before);
  expect(await second.areas.archive.backupPasswordMatches('secret')).toBe(true);
  for (const name of before.stored) {
    expect(await second.files.read(name)).toEqual(await first.files.read(name));
  }
  const total = before.files.length;
  expect(onProgress).toHaveBeenCalledWith({ stage: 'files', done: total, total });
  const kinds = ARCHIVE_SECTION_NAMES.length;
  // The files are reported before the rows, so the last report is that of the last kind of record.
  expect(onProgress).toHaveBeenLastCalledWith({ stage: 'rows', done: kinds, total: kinds });

  // Its own files are taken, so those of the backup stand beside them until they are there.
  await second.areas.archive.replace(await open(await backUp(first)));
  const { journal } = await second.areas.archive.snapshot();
  // Any field whose name ends in `fileName` or `FileName` becomes `"file":0`, so
  // `"fileName":"a.jpg"` and the same field with a new name compare as equal. A name that is null
  // stays, because the pattern needs a quoted value.
  const withoutNames = (value: unknown) =>
    JSON.parse(JSON.stringify(value).replace(/"\w*[fF]ileName":"[^"]*"/g, '"file":0')) as unknown;
  expect(withoutNames(journal)).toEqual(withoutNames(before.journal));
  // The replaced files may still be there when the restore resolves, hence the waiting. In the end
  // the store holds exactly what the new journal names.
  await vi.waitFor(() =>
    expect(second.files.names()).toEqual([...archiveFileNames(journal)].sort()),
  );
  // A restore that had kept the old names would pass the comparisons above as well.
  expect(second.files.names()).not.toContain(before.stored[0]);
});

test('emptying the journal forgets no kind of record', async () => {
  const device = await openFullDevice();
  await makeJournalRegistry(device.db, device.files).commands.discardEverything();
  const { journal } = await (await openDevice()).areas.archive.snapshot();
  // Compared with a device just opened and not with empty lists: whatever a new journal starts
  // with has to be there again.
  expect((await device.areas.archive.snapshot()).journal).toEqual(journal);
  // Counted in the database itself, where rows could remain that the snapshot doesn't show.
  const [left] = await device.db.query(
    `SELECT (SELECT count(*) FROM entry_tag) + (SELECT count(*) FROM entry_fts) +
       (SELECT count(*) FROM dose_schedule_weekday) AS rows`,
  );
  expect(left).toEqual({ rows: 0 });
});

/**
 * The keys of `counting` are those of the counts that an import gives back, such as `{ entries: 2,
 * media: 0 }`.
 */
const imported = {
  source: 'diary',
  counting: { entries: ['entry'], media: ['photo', 'video_note'] },
};

test('what fails late leaves the journal, its files and the preferences as they were', async () => {
  const backup = await backUp(await openFullDevice());
  const device = await openFullDevice();
  const before = await stateOf(device);
  const attempt = async (files = device.files, onProgress?: OnRestoreProgress) =>
    restoreArchive({ db: device.db, files }, 'replace', await open(backup), onProgress);

  // Thrown from within a progress report, when many kinds of record have already been written.
  // Both the rows and the new files have to be taken back.
  const late = attempt(device.files, ({ stage, done }) => {
    if (stage === 'rows' && done === 46) throw new Error('no more');
  });
  await expect(late).rejects.toThrow('no more');
  expect(await stateOf(device)).toEqual(before);

  let writes = 0;
  // The fifth write fails. Those already begun are counted as well, so the limit of ten below
  // leaves room for a few under way, but not for going on with the remaining files.
  const write = async (name: string, bytes: Uint8Array) => {
    writes += 1;
    if (writes === 5) throw new Error('disk full');
    // Writes that overlap are still unfinished when the fifth fails. What they store afterwards
    // must be gone, too, once the restore has rejected.
    await new Promise((resolve) => setTimeout(resolve, 5));
    await device.files.write(name, bytes);
  };
  await expect(attempt({ ...device.files, write })).rejects.toThrow('disk full');
  expect(writes).toBeLessThan(10);
  expect(await stateOf(device)).toEqual(before);
});

test('a photo that a crash has emptied keeps no journal from being backed up', async () => {
  const db = await openTestJournal();
  const raw = makeMemoryPhotoStore();
  const files = encryptingPhotoStore(raw, new Uint8Array(32));
  const { areas } = makeJournalRegistry(db, files);
  await fillJournal(areas, today);
  const [emptied] = raw.names();
  // Written past the encrypting store, so that the stored file itself is empty and not the
  // encrypted form of nothing.
  await raw.write(emptied, new Uint8Array());
  const { files: saved } = await decode(await backUp({ db, areas, files: raw }));
  const names = (await Array.fromAsync(saved)).map(({ name }) => name);
  expect(names.sort()).toEqual(raw.names().filter((name) => name !== emptied));
});

test('a check reads a backup to its end', async () => {
  const backup = await backUp(await openFullDevice());
  const onProgress = vi.fn();
  await verifyArchive(await decode(backup), onProgress);
  const [done, total] = onProgress.mock.lastCall!;
  expect(done).toBe(total);
  // One byte after the end is enough: the check has to look beyond the last file to notice it.
  const longer = verifyArchive(await decode([...backup, new Uint8Array(1)]));
  await expect(longer).rejects.toThrow('more than it declares');
});

/**
 * Only the full picture is named. Its thumbnail goes by a name made from it: `a-thumb.jpg` for
 * `a.jpg`.
 */
const photo = (id: string, fileName: string) => ({ id, fileName });
/**
 * `more` comes last and replaces the defaults it names. With `updatedAt` at 1, a version with 2 is
 * the later one.
 */
const entry = (uuid: string, more: object = {}) => ({
  uuid,
  epochDay: today,
  timestamp: 1,
  mood: 3,
  note: '',
  photos: [],
  updatedAt: 1,
  ...more,
});

/**
 * Each file is a single byte, whose value tells afterwards whose content was stored.
 */
const filesOf = async function* (files: Readonly<Record<string, number>>) {
  for (const [name, content] of Object.entries(files)) {
    yield { name, bytes: new Uint8Array([content]) };
  }
};

test('a merge writes the files that are missing here, and takes no name that is in use', async () => {
  const device = await openDevice();
  const first = { 'a.jpg': 1, 'a-thumb.jpg': 1 };
  const merge = (journal: object, files: Readonly<Record<string, number>>) =>
    restoreArchive(device, 'merge', { journal, files: filesOf(files) });
  await merge({ entries: [entry('one', { photos: [photo('p1', 'a.jpg')] })] }, first);

  // Watched only from here on, so the two files of the first merge don't count. Of the next five,
  // `a.jpg` and its thumbnail are there already, and no record names `nobody.jpg`.
  const write = vi.spyOn(device.files, 'write');
  const both = [
    entry('one', { photos: [photo('p1', 'a.jpg')], updatedAt: 2 }),
    entry('two', { photos: [photo('p2', 'b.jpg')] }),
  ];
  await merge({ entries: both }, { ...first, 'b.jpg': 2, 'b-thumb.jpg': 2, 'nobody.jpg': 3 });
  expect(write.mock.calls.map(([name]) => name)).toEqual(['b.jpg', 'b-thumb.jpg']);

  // Another record brings other content under a name in use. It has to get a new name, thumbnail
  // included, while the old file keeps its byte 1.
  const other = entry('three', { photos: [photo('p3', 'a.jpg')] });
  await merge({ entries: [other] }, { 'a.jpg': 9, 'a-thumb.jpg': 9 });
  const { journal } = await device.areas.archive.snapshot();
  const [{ fileName }] = journal.entries.find(({ uuid }) => uuid === 'three')!.photos;
  expect(fileName).toMatch(/^[\w-]{36}\.jpg$/);
  expect(await device.files.read(fileName.replace('.jpg', '-thumb.jpg'))).toEqual(
    new Uint8Array([9]),
  );
  expect(await device.files.read('a.jpg')).toEqual(new Uint8Array([1]));
  // Three photos, each with its thumbnail.
  expect(device.files.names()).toHaveLength(6);
});

test('files that came under new names with a whole backup are not copied again by merges', async () => {
  const device = await openDevice();
  const journal = { entries: [entry('one', { photos: [photo('p1', 'a.jpg')] })] };
  const files = { 'a.jpg': 1, 'a-thumb.jpg': 1 };
  // The second round finds `a.jpg` in use by the first, so its files get new names. The merge then
  // has to recognise the photo although the backup still calls it `a.jpg`.
  for (const mode of ['replace', 'replace'] as const) {
    await restoreArchive(device, mode, { journal, files: filesOf(files) });
  }
  const write = vi.spyOn(device.files, 'write');
  await restoreArchive(device, 'merge', { journal, files: filesOf(files) });
  expect(write).not.toHaveBeenCalled();
});

test('an import that breaks off takes no file from another that runs meanwhile', async () => {
  const { db, areas, files } = await openDevice();
  // The first one may have been held up by a lock.
  const nextSession = makeJournalRegistry(db, files);
  const journal = { entries: [entry('one', { photos: [photo('p1', 'a.jpg')] })] };
  const whole = { 'a.jpg': 1, 'a-thumb.jpg': 1 };
  // Hands over both files and fails only 50 ms later, which gives the other merge time to rely on
  // the same names before this one cleans up.
  async function* broken() {
    yield* filesOf(whole);
    await new Promise((resolve) => setTimeout(resolve, 50));
    throw new Error('the file ends here');
  }
  const first = areas.archive.merge({ journal, files: broken() });
  const second = nextSession.areas.archive.merge({ journal, files: filesOf(whole) });
  await expect(first).rejects.toThrow('the file ends here');
  await second;
  expect(files.names()).toEqual(['a-thumb.jpg', 'a.jpg']);
});

test('a merge tells how much stays deleted', async () => {
  const device = await openFullDevice();
  const { areas } = device;
  const { photoIds } = await areas.entries.addPhotosToDay(today - 9, [
    { full: new Uint8Array(4), thumb: new Uint8Array(2) },
  ]);
  // Taken before anything is deleted, so it still holds all that is removed below.
  const backup = await backUp(device);
  const merge = async () => {
    // Starts undefined, so a merge that never reports fails the comparison with 0 as well.
    let count: number | undefined;
    const onLeftDeleted = (left: number) => (count = left);
    await areas.archive.merge({ ...(await open(backup)), onLeftDeleted });
    return count;
  };
  expect(await merge()).toBe(0);
  await areas.entries.deleteEntry((await areas.entries.entriesForDay(today - 3))[0].id);
  await areas.procedures.deleteProcedure((await areas.procedures.getProcedures())[0].id);
  await areas.roadmap.setGoalStatus('pl', 'pl-legal-opinions', 'unchecked');
  await areas.eraMutes.setEraMuted((await areas.eras.getEras())[0].id, false);
  await areas.photos.remove(photoIds[0]);
  // Five things were changed or removed, yet three count: not every one of them is a deletion that
  // the merge reports.
  expect(await merge()).toBe(3);
});

test('the memory of a file is free once it is written', async () => {
  const device = await openDevice();
  const files = await Array.fromAsync(filesOf({ 'a.jpg': 1, 'nobody.jpg': 2 }));
  const journal = { entries: [entry('one', { photos: [photo('p1', 'a.jpg')] })] };
  await restoreArchive(device, 'replace', { journal, files: inPieces(files) });
  // Both are let go, the one that was written and the one that no record names. The stored content
  // must survive that, as the next line checks.
  expect(files.map(({ bytes }) => bytes.length)).toEqual([0, 0]);
  expect(await device.files.read('a.jpg')).toEqual(new Uint8Array([1]));
});

test('an import counts what it adds, and finds the words of this device', async () => {
  const device = await openDevice();
  const group = await device.areas.tags.addGroup('Pets');
  const { id: dog } = await device.areas.tags.addTag(group.key, 'Dog');
  const add = (...entries: object[]) =>
    commitImport(device, { journal: { entries }, files: filesOf({}) }, imported);

  expect(await add(entry('one', { tags: [dog] }))).toEqual({ entries: 1, media: 0 });
  // `one` is known from the import before, so only two of the three are new.
  expect(await add(entry('one'), entry('two'), entry('three'))).toEqual({ entries: 2, media: 0 });
  // No tag here is called `cat`. The import fails as a whole and leaves no line in the log, which
  // therefore lists two.
  await expect(add(entry('four', { tags: ['cat'] }))).rejects.toThrow('tag reference');
  const log = await device.areas.archive.importLog();
  expect(log.map(({ source, counts }) => [source, counts.entries]).sort()).toEqual([
    ['diary', 1],
    ['diary', 2],
  ]);
});

test('a backup of the first version restores with its scales', async () => {
  const device = await openDevice();
  // Put together by hand, since `backUp` writes the current form. The only measurement has none of
  // the usual fields and must not stop the restore.
  const body = new TextEncoder().encode(
    JSON.stringify({
      journal: {
        dimensions: [{ key: 'calm', name: 'Calm', low: 'no', high: 'yes', min: 0, max: 10 }],
        presets: [{ id: 'mine', name: 'Mine', dims: ['calm', 'femininity'] }],
        tagGroups: [],
        entries: [entry('one', { dims: { calm: 7 } })],
        milestones: [],
        labResults: [],
        reminders: [],
        measurements: [{ anything: true }],
      },
      preferences: { activePreset: 'mine' },
      files: [],
    }),
  );
  // The length of the JSON goes first, in four bytes with the highest first: 300 would be 0, 0, 1,
  // 44.
  const length = new Uint8Array(4);
  new DataView(length.buffer).setUint32(0, body.length);
  const { payload, files } = await decodeArchiveBody(
    archiveByteReader(inPieces([length, body])),
    1,
  );
  await device.areas.archive.replace({ ...payload, files });
  // The old preference named a preset; what comes back is the list of scales in that preset.
  expect((await preferencesOf(device)).activeScales).toEqual(['calm', 'femininity']);
  expect(await device.areas.entries.entriesForDay(today)).toMatchObject([{ dims: { calm: 7 } }]);
});

test('a password of scheduled backups is the same however its letters are typed', async () => {
  const { areas } = await openDevice();
  const { archive } = areas;
  // Without a password nothing matches, not even an empty text.
  expect([await archive.hasBackupPassword(), await archive.backupPasswordMatches('')]).toEqual([
    false,
    false,
  ]);
  await archive.setBackupPassword('x');
  // Here the accent is a character of its own after the e, five in all; below, é is a single one,
  // four in all. Both have to count as the same password, and the `x` set before no longer
  // matters.
  await archive.setBackupPassword('cafe\u0301');
  expect(await archive.backupPasswordMatches('caf\u00e9')).toBe(true);
});
