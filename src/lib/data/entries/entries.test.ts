/*
 * Runs the journal's areas against a test database and a photo store in memory, both made anew for
 * each test. Most tests save through `upsertEntry`, then compare what the areas give back, what
 * the tables hold and which file names are left, since rows and files must not drift apart. Tests
 * of undo go through `classifyJournal` instead, whose `undoable` returns a removal that can still
 * be undone or finished. Tests of the trash and of doses replace only `Date`, so promises and
 * timers run on as usual.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { classifyJournal } from '../journal/classifiedJournal.ts';
import {
  makeJournalAreas,
  makeJournalRegistry,
  type JournalAreas,
} from '../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { sweepOrphanPhotos } from '../photos/orphanSweep.ts';
import { timestampOfDayAndTime } from '../rules/epochDay.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { GOOD_DAY_TAG_KEYS } from './entryContent.ts';
import { purgeExpiredTrash } from './trash.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';
import type { EntryUpsert } from './saveEntry.ts';

let db: DatabaseDriver;
let files: ReturnType<typeof makeMemoryPhotoStore>;
let areas: JournalAreas;

/**
 * One photo makes two files, the picture and its thumbnail, so the counts of file names below are
 * twice the number of photos.
 */
const photo = { full: new Uint8Array([1]), thumb: new Uint8Array([2]) };
const day = 20000;
const DAY_MS = 24 * 60 * 60 * 1000;

beforeEach(async () => {
  // Some tests leave the clock faked, and a failing one can't put it back. It has to be real again
  // before the next journal is opened.
  vi.useRealTimers();
  db = await openTestJournal();
  files = makeMemoryPhotoStore();
  areas = makeJournalAreas(db, files);
});

/**
 * Reads the table itself, so entries in the trash count, too. The name goes into the SQL as it
 * stands: pass only fixed table names.
 */
const count = async (table: string) =>
  (await db.query<{ n: number }>(`SELECT count(*) AS n FROM ${table}`))[0].n;

// Goes from a full save through two partial updates to one that empties fields, so each step rests
// on what the one before has left.
test('an entry keeps everything that was put on it, and an update keeps what it leaves out', async () => {
  const { entries, presentations, tags } = areas;
  const { id: presentationId } = await presentations.addPresentation('At work', 1);
  const own = await tags.addTag('activities', ' Choir ');
  // Two things come back other than they went in. The tags are given with the own one first but
  // read with 'e-happy' first, and the region at 50 isn't kept, while the one at 80 is.
  const id = await entries.upsertEntry({
    epochDay: day,
    timestamp: 5,
    mood: 4,
    note: 'Śpiew',
    dims: { femininity: 60, masculinity: 20 },
    tags: [own.id, 'e-happy'],
    bodyRegions: { chest: 80, genitals: 50 },
    attachPhotos: [photo],
    attachRecordings: [new Uint8Array(3)],
    attachVideos: [new TextEncoder().encode('....ftyp')],
    presentationId,
    doseLog: { dose: 2, doseUnit: 'mg' },
    effectMarkers: [{ effect: 'skin_softening' }],
  });
  // Scales are merged key by key: femininity goes from 60 to 70, and masculinity keeps its 20
  // though it isn't named.
  await entries.upsertEntry({ id, dims: { femininity: 70 } });
  await entries.upsertEntry({ id, note: 'Śpiew w chórze' });

  const entry = await entries.getEntry(id);
  expect(entry).toMatchObject({
    epochDay: day,
    timestamp: 5,
    mood: 4,
    note: 'Śpiew w chórze',
    dims: { femininity: 70, masculinity: 20 },
    tags: ['e-happy', own.id],
    bodyRegions: { chest: 80 },
    presentationId,
  });
  // The expected names are built from the entry's own lists: each .jpg has a thumbnail beside it,
  // while a recording or a video is a single file. Comparing the whole list also catches files
  // that no row knows.
  expect(files.names()).toEqual(
    [entry!.photos, entry!.recordings, entry!.videos]
      .flat()
      .flatMap(({ fileName }) => [
        fileName,
        ...(fileName.endsWith('.jpg') ? [fileName.replace('.jpg', '-thumb.jpg')] : []),
      ])
      .sort(),
  );
  // The ending comes from the bytes: 'ftyp' after the first four is how an MP4 begins.
  expect(entry!.videos[0].fileName).toMatch(/\.mp4$/);
  // 'chor' has to find 'chórze', so the search passes over accents and takes the beginning of a
  // word. The own tag 'Choir' doesn't contain these letters and can't be the reason for the match.
  expect((await entries.searchEntries('chor', [])).map((found) => found.id)).toEqual([id]);
  expect(await entries.countSearchMatches('', [own.id])).toBe(1);
  // Text without anything to search for must find nothing. If it were dropped as empty, the filter
  // by moods alone would let this entry through, as its mood is 4.
  for (const signs of ['?!', '%', '🎈']) {
    expect(await entries.searchEntries(signs, [], { moods: [1, 2, 3, 4, 5] })).toEqual([]);
  }

  // An empty list clears the tags, whereas leaving `tags` out kept them in the updates above. A
  // region is taken off by setting it to 50.
  await entries.upsertEntry({ id, tags: [], bodyRegions: { chest: 50 } });
  expect(await entries.getEntry(id)).toMatchObject({ tags: [], bodyRegions: {} });
});

test('the notes beside entries are found by their entries and by the day of these', async () => {
  const { entries, marginNotes } = areas;
  const [first, second] = [
    await entries.upsertEntry({ epochDay: day, mood: 3 }),
    await entries.upsertEntry({ epochDay: day + 1, mood: 3 }),
  ];
  // Both notes carry the day after `day`, but only the second entry stands on it. Looking up `day`
  // must therefore find the first note through its entry, and must not go by the note's own
  // `epochDay`.
  for (const entryId of [first, second]) {
    await marginNotes.add({ entryId, epochDay: day + 1, text: `beside ${entryId}` });
  }
  const found = await marginNotes.forDay(day);
  expect([...found].map(([id, notes]) => [id, notes.map(({ text }) => text)])).toEqual([
    [first, [`beside ${first}`]],
  ]);
  expect(await marginNotes.forEntries([first])).toEqual(found);
});

// Each input has just one thing wrong, so that the message can't come from another check. The test
// adds a photo to all of them: an empty store at the end shows that the refusal came before any
// file was written.
test.each([
  [{ mood: 3 }, 'a new entry needs an epochDay'],
  [{ epochDay: day, note: 'x' }, 'an entry needs a mood'],
  [{ epochDay: day, mood: 3, tags: ['nope'] }, 'unknown tag: nope'],
  [{ epochDay: day, mood: 3, dims: { nope: 1 } }, 'unknown dimension: nope'],
  [{ epochDay: day, mood: 3, bodyRegions: { nope: 1 } }, 'unknown body region: nope'],
  [{ epochDay: day, mood: 3, removePhotoIds: ['x'] }, 'unknown photo: x'],
])('refuses %o before it writes a file: %s', async (input, message) => {
  await expect(areas.entries.upsertEntry({ ...input, attachPhotos: [photo] })).rejects.toThrow(
    message,
  );
  expect(files.names()).toEqual([]);
});

// The wrong kind of cycle event comes to light only once the transaction is running, so the rows
// for the entry, tag, dose, photo and search text have to be rolled back with it.
test('a save that fails in its transaction leaves no row of any kind', async () => {
  const save = areas.entries.upsertEntry({
    epochDay: day,
    mood: 3,
    tags: ['e-happy'],
    doseLog: { dose: 1, doseUnit: 'mg' },
    attachPhotos: [photo],
    cycleEvent: { kind: 'nonsense' },
  });
  await expect(save).rejects.toThrow('invalid cycle event kind: nonsense');
  for (const table of ['entry', 'entry_tag', 'dose_event', 'photo', 'entry_fts']) {
    expect([table, await count(table)]).toEqual([table, 0]);
  }
  // The files lie outside the transaction and are cleared up separately, possibly after the save
  // has already been rejected, hence the wait.
  await vi.waitFor(() => expect(files.names()).toEqual([]));
});

// Three entries on one day name only two different kinds, so two events are expected. `id` ends up
// as the third entry, which repeated 'period_occurred'.
test('what an entry tells of the cycle stands once on its day, and replaces nothing of another', async () => {
  let id: number | undefined;
  for (const kind of ['period_occurred', 'spotting', 'period_occurred']) {
    id = await areas.entries.upsertEntry({ epochDay: day, mood: 3, cycleEvent: { kind } });
  }
  const kinds = async () => (await areas.cycleEvents.getCycleEvents()).map(({ kind }) => kind);
  expect(await kinds()).toEqual(['period_occurred', 'spotting']);
  // Changing the third entry's answer adds the new kind but must leave 'period_occurred', which
  // the first entry told of as well.
  await areas.entries.upsertEntry({ id, cycleEvent: { kind: 'nothing_this_month' } });
  expect(await kinds()).toEqual(['period_occurred', 'spotting', 'nothing_this_month']);
});

test('photos that a full device takes only some of leave the room that they had taken', async () => {
  const { write } = files;
  const photos = [photo, photo, photo];
  const own = await areas.entries.upsertEntry({ epochDay: day, mood: 3 });
  const surgery = await areas.procedures.upsertProcedure({ name: 'Surgery' });
  const milestone = { name: 'Done', epochDay: day, photo: { action: 'replace', photo } } as const;
  // Saved without a photo, so that the last case below replaces the photo of a milestone that
  // exists, while the one before it makes a new milestone.
  const id = await areas.milestones.upsertMilestone({ ...milestone, photo: undefined });
  // `room` is the number of files that fit. Three photos need six, so with 3 the save breaks off
  // halfway; a single photo needs two, so with 1 it breaks off between picture and thumbnail.
  const saves: [room: number, save: () => Promise<unknown>][] = [
    [3, () => areas.entries.upsertEntry({ epochDay: day, mood: 3, attachPhotos: photos })],
    [3, () => areas.entries.addPhotosToDay(day, photos)],
    [1, () => areas.photos.attach({ entryId: own }, photo)],
    [1, () => areas.procedures.addPhoto(surgery, day, photo)],
    [1, () => areas.milestones.upsertMilestone(milestone)],
    [1, () => areas.milestones.upsertMilestone({ ...milestone, id })],
  ];
  for (const [room, save] of saves) {
    // The areas hold this same `files` object, so replacing its method reaches them without
    // building them again.
    files.write = async (name, bytes) => {
      if (files.names().length === room) throw new Error('ENOSPC');
      await write(name, bytes);
    };
    await expect(save()).rejects.toThrow('ENOSPC');
    // The next round counts the files in the store against its own room, so it can't begin until
    // the leftovers of this one are gone.
    await vi.waitFor(() => expect(files.names()).toEqual([]));
  }
  files.write = write;
  // With the store mended the same save goes through, and three photos give six files.
  await areas.entries.addPhotosToDay(day, photos);
  expect(files.names()).toHaveLength(6);
});

test('a dose on an entry of today is taken now, and on one of another day when it was due, or at noon', async () => {
  const now = timestampOfDayAndTime(day, '21:30');
  // The clock stands at 21:30 on `day`, which makes `day` today for the saves below.
  vi.useFakeTimers({ toFake: ['Date'], now });
  const dosesOn = async (one: number) =>
    (await areas.doses.getDoses(one, one)).map(({ timestamp, route }) => [timestamp, route]);
  // Begun at night, its own time would count for the evening before.
  const id = await areas.entries.upsertEntry({
    epochDay: day,
    timestamp: timestampOfDayAndTime(day, '01:10'),
    mood: 3,
  });
  // The entry's own time is sent back along with the dose, as an edit would do. The dose must
  // still get 21:30 and not 01:10.
  const { timestamp } = (await areas.entries.getEntry(id))!;
  const doseLog = { dose: 2, doseUnit: 'mg' };
  await areas.entries.upsertEntry({ id, timestamp, doseLog });
  expect(await dosesOn(day)).toEqual([[now, 'oral']]);
  // The index moves each case to a day of its own: without a due time it is the day before, and
  // the dose falls at 12:00; with '21:00' it is two days before, and the dose falls at 21:00.
  // Otherwise the second lookup would find both doses.
  for (const [before, dueTime] of [undefined, '21:00'].entries()) {
    const epochDay = day - 1 - before;
    const dose = { ...doseLog, dueTime };
    // The timestamp is today's although the entry belongs to an earlier day, so a dose that copied
    // it would land on the wrong day.
    await areas.entries.upsertEntry({ epochDay, timestamp: now, mood: 3, doseLog: dose });
    expect(await dosesOn(epochDay)).toEqual([
      [timestampOfDayAndTime(epochDay, dueTime ?? '12:00'), 'oral'],
    ]);
  }
});

test('a save counts as made even when its old files can’t be looked up afterwards', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const id = await areas.entries.upsertEntry({ epochDay: day, mood: 3, attachPhotos: [photo] });
  const [{ id: photoId }] = (await areas.entries.getEntry(id))!.photos;
  // A second set of areas over the same database and files, in which only queries that name
  // `media_file` fail. The removal itself still goes through.
  const stopping = makeJournalAreas(
    {
      ...db,
      query: async (sql, parameters) => {
        if (sql.includes('media_file')) throw new Error('the connection is gone');
        return db.query(sql, parameters);
      },
    },
    files,
  );
  // By then the photo's row is gone, so an error would tell of a failure that didn't happen. The
  // save gives back its id and leaves one warning.
  expect(await stopping.entries.upsertEntry({ id, removePhotoIds: [photoId] })).toBe(id);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test('two quick saves keep each other’s text', async () => {
  const id = await areas.entries.upsertEntry({ epochDay: day, mood: 3, note: 'first' });
  // Both saves start before either has ended. If one wrote back the whole entry as it had read it,
  // the other's change would be lost: the note would be 'first' again or the mood 3.
  await Promise.all([
    areas.entries.upsertEntry({ id, note: 'second' }),
    areas.entries.upsertEntry({ id, mood: 5 }),
  ]);
  expect(await areas.entries.getEntry(id)).toMatchObject({ note: 'second', mood: 5 });
});

test('the trash gives an entry back whole, and after a purge its files are gone', async () => {
  const { entries } = areas;
  const id = await entries.upsertEntry({
    epochDay: day,
    mood: 3,
    note: 'kot',
    attachPhotos: [photo],
  });
  await entries.deleteEntry(id);
  // A trashed entry has to vanish from the search as well as from `getEntry`, and restoring it
  // must make its text findable again.
  expect([await entries.getEntry(id), await entries.countSearchMatches('kot', [])]).toEqual([
    undefined,
    0,
  ]);
  expect((await entries.trashedEntries())[0].photos).toHaveLength(1);
  expect(await entries.restoreEntry(id)).toBe('restored');
  expect(await entries.countSearchMatches('kot', [])).toBe(1);

  // Purging works only on what is in the trash. This entry has just been restored, so the call
  // must leave it alone.
  await entries.purgeEntry(id);
  expect(await entries.countAll()).toBe(1);
  await entries.deleteEntry(id);
  // Another row claims the same picture: it stays.
  const [{ file_path: shared }] = await db.query<{ file_path: string }>(
    'SELECT file_path FROM photo',
  );
  await db.run(
    'INSERT INTO progress_photo (uuid, epoch_day, pose, file_path, updated_at) VALUES (1, 1, 1, ?, 1)',
    [shared],
  );
  // The entry's row goes, but both files stay, as the progress photo still points to the picture.
  // After that a restore answers 'not-found' and doesn't throw.
  await entries.purgeEntry(id);
  expect(files.names()).toHaveLength(2);
  expect([await count('entry'), await entries.restoreEntry(id)]).toEqual([0, 'not-found']);
});

test('expired trash goes by itself, and gives way to a running write', async () => {
  const id = await areas.entries.upsertEntry({ epochDay: day, mood: 3 });
  await areas.entries.deleteEntry(id);
  const daysAgo = (days: number) => Date.now() - days * DAY_MS;
  // No WHERE is needed, as there is just one entry. 29.9 days lie just short of the limit, 30 days
  // on it.
  await db.run('UPDATE entry SET trashed_at = ?', [daysAgo(29.9)]);
  expect(await purgeExpiredTrash(db, files)).toBe(0);
  await db.run('UPDATE entry SET trashed_at = ?', [daysAgo(30)]);
  // A `trashed_at` of thirty days ago isn't enough by itself: the purge that first meets it
  // removes nothing, and the one a day later does.
  expect(await purgeExpiredTrash(db, files)).toBe(0);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY_MS });
  expect(await purgeExpiredTrash(db, files)).toBe(1);
  vi.useRealTimers();
});

// One entry is trashed under the right date and one while the clock runs `ahead` days fast.
// Neither may go early, nor stay for good once the clock is right again.
test.each([
  ['an hour', 1 / 24],
  ['six weeks', 42],
  ['ten years', 3652],
])('the trash keeps an entry for its time, though the date was once %s ahead', async (_, ahead) => {
  const { entries } = areas;
  const start = Date.now();
  const setClock = (days: number) =>
    vi.useFakeTimers({ toFake: ['Date'], now: start + days * DAY_MS });
  const add = () => entries.upsertEntry({ epochDay: day, mood: 3 });
  const [before, meanwhile] = [await add(), await add()];
  await entries.deleteEntry(before);
  // One day has really passed, and the rest is the clock's error. At six weeks ahead the first
  // entry looks 43 days old, yet the purge below must keep it.
  setClock(1 + ahead);
  await entries.deleteEntry(meanwhile);
  expect(await purgeExpiredTrash(db, files)).toBe(0);
  for (const days of [1.1, 2, 3, 15, 29]) {
    setClock(days);
    expect(await purgeExpiredTrash(db, files), `on day ${days}`).toBe(0);
    // The time shown in the trash has to be mended, too. Both entries were really deleted within a
    // day of `start`, so neither may stay weeks or years off; 1.2 leaves room for the first look
    // at day 1.1.
    for (const { trashedAt } of await entries.trashedEntries()) {
      expect(Math.abs(trashedAt - start) / DAY_MS).toBeLessThan(1.2);
    }
  }
  // Both entries are still there on day 32 and gone on day 33, so a wrong clock lengthens their
  // stay by a few days at most.
  setClock(32);
  expect(await purgeExpiredTrash(db, files)).toBe(0);
  setClock(33);
  expect(await purgeExpiredTrash(db, files)).toBe(2);
});

test('what is restored and deleted again gets its whole time in the trash anew', async () => {
  const { entries } = areas;
  const start = Date.now();
  const setClock = (days: number) =>
    vi.useFakeTimers({ toFake: ['Date'], now: start + days * DAY_MS });
  const id = await entries.upsertEntry({ epochDay: day, mood: 3 });
  // An entry written a year ahead leaves a far date in the journal before the clock goes back to
  // the start. It must not upset the count of days for the trash.
  setClock(365);
  await entries.upsertEntry({ epochDay: day, mood: 3 });
  setClock(0);
  await entries.deleteEntry(id);
  await purgeExpiredTrash(db, files);
  setClock(28);
  await entries.restoreEntry(id);
  await entries.deleteEntry(id);
  // The second deletion is on day 28, so day 57 is only its 29th day. Days 31 and 32 are past
  // thirty days from the first deletion, which must no longer count.
  for (const days of [29, 31, 32, 57]) {
    setClock(days);
    expect(await purgeExpiredTrash(db, files), `on day ${days}`).toBe(0);
  }
});

test('a bad moment comes back as a good one only with its star, whatever good there was in it', async () => {
  // Each entry begins with a mood of 4, so that a case differs from a good day only by what `rest`
  // changes.
  const write = (note: string, rest: Partial<EntryUpsert>) =>
    areas.entries.upsertEntry({ epochDay: day, mood: 4, note, ...rest });
  // These two carry a good tag and must stay out all the same, one for its mood and one for its
  // second tag. The third shows that a low body region alone doesn't shut an entry out.
  await write('Beaten up on the tram', { mood: 1, tags: ['g-euphoria'] });
  await write('Called by the old name', { tags: ['g-euphoria', 'g-misgendered'] });
  await write('Chest as ever', { tags: ['g-euphoria'], bodyRegions: { chest: 10 } });
  await areas.entries.setEntryStarred(await write('Starred, awful', { mood: 1 }), true);
  await write('New name', { tags: ['g-euphoria'] });
  await write('New dress', { bodyRegions: { chest: 90 } });
  // An entry without a mood isn't a bad moment.
  const { entryId } = await areas.entries.addPhotosToDay(day + 1, [photo]);
  await areas.entries.setEntryStarred(entryId, true);

  const good = await areas.entries.counterevidencePool(GOOD_DAY_TAG_KEYS, 9);
  // The latest day comes first, and within a day the entry saved last. The empty note is that of
  // the entry made for the photo.
  expect(good.map(({ note }) => note)).toEqual([
    '',
    'New dress',
    'New name',
    'Starred, awful',
    'Chest as ever',
  ]);
});

// The first call finds no entry on the day and makes one without a mood; the second must put its
// photos on that one and not make another.
test('photos added to a day join its last entry, or a bare one', async () => {
  const first = await areas.entries.addPhotosToDay(day, [photo]);
  const second = await areas.entries.addPhotosToDay(day, [photo, photo]);
  expect(second.entryId).toBe(first.entryId);
  expect(await areas.entries.getEntry(first.entryId)).toMatchObject({ mood: null });
  expect((await areas.photos.inJournal()).map(({ id }) => id)).toEqual([
    ...first.photoIds,
    ...second.photoIds,
  ]);
});

test('an entry that only held photos goes with the last of them, and comes back with it', async () => {
  // The second argument is a callback that this test has no use for.
  const journal = classifyJournal(makeJournalRegistry(db, files), () => {});
  const { photoIds } = await journal.entries.addPhotosToDay(day, [photo, photo]);
  const written = await journal.entries.addPhotosToDay(day - 1, [photo]);
  // With a note beside it, this entry holds more than its photo, so it has to outlive the photo.
  await journal.marginNotes.add({ entryId: written.entryId, epochDay: day, text: 'Me!' });
  const before = await journal.entries.entriesBetween(day - 1, day);
  // Takes all the given photos away in one step that can be undone as a whole. Nothing is final
  // until `finish` is called on the result.
  const removing = (...ids: readonly string[]) =>
    journal.undoable(async ({ photos }) => {
      for (const id of ids) await photos.remove(id);
    });

  await (await removing(photoIds[0])).undo();
  // All three photos go at once. The entry on `day` vanishes with its two, while the one with the
  // note stays, with an empty list.
  const removal = await removing(...photoIds, ...written.photoIds);
  expect(await journal.entries.entriesBetween(day - 1, day)).toMatchObject([{ photos: [] }]);
  await removal.undo();
  // Compared with the state before both removals, so it also proves that the first undo left
  // nothing changed.
  expect(await journal.entries.entriesBetween(day - 1, day)).toEqual(before);

  // One after the other, while the first can still come back.
  const removals = [await removing(photoIds[0]), await removing(photoIds[1])];
  // The entry has no photos left but must stay for now, as undoing either removal needs it to put
  // the photo back on. It goes once both are finished.
  expect(await journal.entries.entriesBetween(day, day)).toHaveLength(1);
  for (const { finish } of removals) await finish();
  expect(await journal.entries.entriesBetween(day, day)).toEqual([]);

  // The first does come back, when the time of the others is up.
  const kept = await journal.entries.addPhotosToDay(day, [photo]);
  const emptied = await journal.entries.addPhotosToDay(day - 2, [photo]);
  const first = await removing(...kept.photoIds);
  // Finishing one removal clears its own emptied entry, but must pass over `kept`, whose photo is
  // still waiting on `first`.
  await (await removing(...emptied.photoIds)).finish();
  await first.undo();
  expect(await journal.entries.entriesBetween(day - 2, day)).toMatchObject([
    { id: kept.entryId, photos: [{}] },
    { id: written.entryId },
  ]);

  // A note beside it can still come back, too.
  const beside = { entryId: kept.entryId, epochDay: day, text: 'Hi' };
  const note = await journal.marginNotes.add(beside);
  // The removal of the note is left open while that of the photo is finished. The entry has to
  // stay, or the undo would bring back a note with no entry to stand beside.
  const noteRemoval = await journal.undoable(({ marginNotes }) => marginNotes.remove(note));
  await (await removing(...kept.photoIds)).finish();
  await noteRemoval.undo();
  expect((await journal.marginNotes.forEntries([kept.entryId])).size).toBe(1);

  // Words that somebody had begun to write on it aren't over.
  const begun = await journal.entries.addPhotosToDay(day, [photo]);
  const other = await journal.entries.addPhotosToDay(day - 2, [photo]);
  const { entryId } = begun;
  // Ties a draft to the entry. Both entries then lose their only photo in one removal, and just
  // the one without a draft goes, so only a draft for that one would be over.
  await journal.entries.keepDraft({ id: 'draft', count: 1, sealed: 'words', entryId });
  await (await removing(...begun.photoIds, ...other.photoIds)).finish();
  expect(await journal.entries.isDraftOver({ id: entryId })).toBe(false);
  expect(await journal.entries.isDraftOver({ id: other.entryId })).toBe(true);
});

test('an undone delete puts rows, row ids and files back; a finished one removes the files', async () => {
  const registry = makeJournalRegistry(db, files);
  const journal = classifyJournal(registry, () => {});
  const add = () =>
    journal.milestones.upsertMilestone({
      name: 'Name',
      epochDay: day,
      photo: { action: 'replace', photo },
    });
  const id = await add();
  const before = await db.query('SELECT * FROM milestone');
  const remove = () => journal.undoable((inside) => inside.milestones.deleteMilestone(id));

  const undone = await remove();
  expect([await count('milestone'), await count('deletion')]).toEqual([0, 2]);
  // No milestone claims the files now, but the deletion can still be undone, so the sweep must not
  // take them for orphans.
  await sweepOrphanPhotos(db, files);
  expect(files.names()).toHaveLength(2);
  await undone.undo();
  // Whole rows are compared, so the row id and the time of the last change have to come back as
  // they were, too.
  expect(await db.query('SELECT * FROM milestone')).toEqual(before);
  expect(await count('deletion')).toBe(0);
  // After an undo, finishing must do nothing: the files belong to the restored milestone again.
  await undone.finish();
  expect(files.names()).toHaveLength(2);

  await (await remove()).finish();
  expect(files.names()).toEqual([]);
});

test('an undo after a conflicting edit changes nothing', async () => {
  const journal = classifyJournal(makeJournalRegistry(db, files), () => {});
  // Despite its name, this is the UUID of the milestone inserted below, to which the document
  // points.
  const { id: procedure } = { id: 'p' };
  await db.exec(`INSERT INTO document (uuid, epoch_day, title, file_path, target_kind, target_id, updated_at)
    VALUES ('d', 1, 'Letter', 'd.pdf', 'milestone', '${procedure}', 1);
    INSERT INTO milestone (uuid, name, epoch_day, updated_at) VALUES ('${procedure}', 'x', 1, 1)`);
  const undo = await journal.undoable((inside) => inside.milestones.deleteMilestone(procedure));
  // The document is given a new target after the deletion. An undo would have to overwrite that
  // choice, so it is refused as a whole and the milestone stays deleted.
  await journal.documents.setDocumentTarget('d', { kind: 'goal', id: 'other' });
  await expect(undo.undo()).rejects.toThrow('has changed since the deletion');
  expect(await count('milestone')).toBe(0);
});

// Fails as soon as an area gains a method that `classifyJournal` has no entry for.
test('every method that the journal has stands in the contract', () => {
  expect(() => classifyJournal(makeJournalRegistry(db, files), () => {})).not.toThrow();
});

test('emptying the journal keeps the vocabulary', async () => {
  await areas.entries.upsertEntry({ epochDay: day, mood: 3, tags: ['e-happy'], note: 'x' });
  await areas.tags.addGroup('Own');
  const before = await count('tag');
  // The tags are counted after the own group was added and must be as many afterwards, while the
  // group itself goes. The empty `deletion` table means that nothing is left to undo.
  await makeJournalRegistry(db, files).commands.discardEverything();
  expect([await count('entry'), await count('deletion'), await count('tag')]).toEqual([
    0,
    0,
    before,
  ]);
  expect((await areas.tags.getTagGroups()).every(({ builtIn }) => builtIn)).toBe(true);
});
