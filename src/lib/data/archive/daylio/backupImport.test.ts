/*
 * Runs whole Daylio backups through the journal's archive area, on an in-memory photo store and a
 * test journal that each test opens for itself. The tests build on a made-up diary: they pass
 * changes to it, ask for a preview, and mostly commit that preview and look at the journal or at a
 * second preview. Importing again must add nothing twice, and what the person has deleted must not
 * come back. The last two tests cover what blocks an import: a mood without a place, contradictory
 * records, and files that can't be decoded.
 */
import { expect, test } from 'vitest';
import { diary, entryOfDiary, makeDiaryBackup } from '../../../../../test/diaryBackup.ts';
import { makeZipFile } from '../../../../../test/zipFile.ts';
import { makeJournalRegistry } from '../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../photos/memoryPhotoStore.ts';
import { epochDayOfYmd, timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { openTestJournal } from '../../schema/openTestJournal.ts';

/**
 * Opens an empty journal with its own file store, so that no test sees another's records.
 * `changes` replace parts of the sample diary; without them it is taken as it is.
 */
const openDevice = async () => {
  const files = makeMemoryPhotoStore();
  const { areas } = makeJournalRegistry(await openTestJournal(), files);
  const { archive } = areas;
  const preview = async (changes?: object) =>
    archive.previewDaylioBackupImport(await makeDiaryBackup(changes));
  // Previews anew before each commit, so the import is measured against the journal as it is at
  // that moment. The callback stands where photos get converted: it hands the full bytes on
  // unchanged and gives a thumbnail of one byte, so stored photos can be compared with the
  // backup's bytes.
  const bringIn = async (changes?: object) =>
    archive.commitDaylioBackupImport(await preview(changes), async (bytes) => ({
      full: bytes,
      thumb: new Uint8Array([7]),
    }));
  return { ...areas, files, preview, bringIn };
};

test('a backup becomes records of the journal, and what stays behind is named', async () => {
  const { archive, files, preview, bringIn } = await openDevice();
  expect(await preview()).toMatchObject({
    entryCount: 2,
    milestoneCount: 1,
    matchedTagCount: 1,
    newTagCount: 2,
    dimensionCount: 1,
    photoCount: 3,
    audioCount: 1,
    moods: [
      { name: 'Sunny', mood: 5 },
      { name: null, mood: 2 },
    ],
    unmappedMoods: [],
    leftBehind: [
      { kind: 'scales', count: 1 },
      { kind: 'anniversaries', count: 1 },
      { kind: 'goals', count: 2 },
      { kind: 'icons' },
      { kind: 'days', count: 1 },
      { kind: 'unnamed', count: 1 },
      { kind: 'assets', count: 1 },
    ],
    unexpectedVersion: null,
  });
  expect(await bringIn()).toEqual({ entries: 2, milestones: 1, tags: 2, attachments: 4 });

  const { journal } = await archive.snapshot();
  const scale = journal.dimensions.find(({ name }) => name === 'Sleep')!;
  // The scale's last value has no text of its own, so its place, 3, becomes the label.
  expect(scale).toMatchObject({ low: 'bad', high: '3', min: 1, max: 3 });
  const ownTags = journal.tagGroups.flatMap(({ key, name, tags = [] }) =>
    tags.filter(({ builtIn }) => !builtIn).map(({ label }) => [name || key, label]),
  );
  expect(ownTags).toEqual([
    ['imported', 'Zoo'],
    ['Hobbies', 'Knitting'],
  ]);
  const day = epochDayOfYmd(2024, 12, 24)!;
  const [entry, bare] = journal.entries;
  expect(entry).toMatchObject({
    epochDay: day,
    timestamp: timestampOfDayAndTime(day, '07:05'),
    mood: 5,
    note: 'Eve\nsnow & tea',
    dims: { [scale.key]: 3 },
    starred: true,
  });
  expect(entry.tags).toHaveLength(2);
  expect(entry.recordings![0].fileName).toMatch(/\.m4a$/);
  expect(bare).toMatchObject({ mood: null, photos: [{ fileName: expect.any(String) }] });
  expect(journal.milestones).toMatchObject([
    { name: 'First dose', epochDay: epochDayOfYmd(2023, 12, 1), photo: expect.anything() },
  ]);
  // Three photos with a full picture and a thumbnail each, and one recording: 3 × 2 + 1 = 7 files.
  expect(files.names()).toHaveLength(7);
  expect(await files.read(entry.photos[0].fileName)).toEqual(new Uint8Array([255, 216, 255, 1]));
});

test('another import adds only what is new, also after the diary’s CSV', async () => {
  const { archive, entries, photos, preview, bringIn } = await openDevice();
  // The same day, minute, title and note as the first entry of the backup, though written as CSV
  // with a 12-hour clock. Both ways of importing must come to the same identity for it.
  const csv = `full_date,time,mood,activities,note_title,note
2024-12-24,7:05 AM,rad,Knitting,Eve,<p>snow &amp; tea</p>`;
  await archive.commitDaylioImport(await archive.previewDaylioImport(csv));
  // The CSV has brought one of the two entries and the tag Knitting, but no photos. So the counts
  // of entries and new tags fall by one each, while all three photos are still to come.
  expect(await preview()).toMatchObject({ entryCount: 1, newTagCount: 1, photoCount: 3 });
  expect(await bringIn()).toEqual({ entries: 1, milestones: 1, tags: 1, attachments: 4 });
  expect(await archive.previewDaylioImport(csv)).toMatchObject({ entryCount: 0 });

  const nothing = {
    entryCount: 0,
    milestoneCount: 0,
    newTagCount: 0,
    dimensionCount: 0,
    photoCount: 0,
    audioCount: 0,
  };
  expect(await preview()).toMatchObject(nothing);
  const day = epochDayOfYmd(2024, 12, 24)!;
  // What only held a photo goes with it.
  for (const { id } of await photos.inJournal()) await photos.remove(id);
  // The photos are gone from the journal, but their deletion is on record, and that keeps them out
  // of the next preview.
  expect(await preview()).toMatchObject(nothing);
  const [{ id }, ...others] = await entries.entriesForDay(day);
  expect(others).toEqual([]);
  await entries.deleteEntry(id);
  await entries.purgeEntry(id);
  // Even after the entry itself is purged, the record of its deletion is enough to keep it from
  // being offered again.
  expect(await preview()).toMatchObject(nothing);

  // The time is part of an entry's identity, so this hour makes it a new entry beside those
  // already known.
  const later = entryOfDiary({
    hour: 25,
    tags: [1],
    scaleValues: [{ id_scale: 7, id_text_scale_value: 70 }],
  });
  const added = { entries: 1, milestones: 0, tags: 0, attachments: 0 };
  expect(await bringIn({ dayEntries: [...diary.dayEntries, later] })).toEqual(added);
  // Value 70 is the first of scale 7, hence place 1. The scale has been here since the earlier
  // import, and the new entry must still find it.
  const { dims } = (await archive.snapshot()).journal.entries.at(-1)!;
  expect(Object.values(dims!)).toEqual([1]);
});

test('entries of one minute that differ in their activities or photos alone all come', async () => {
  const { archive, preview, bringIn } = await openDevice();
  const csv = `full_date,time,mood,activities,note_title,note
2024-12-24,7:05,rad,Knitting,,
2024-12-24,7:05,rad,Zoo,,`;
  await archive.commitDaylioImport(await archive.previewDaylioImport(csv));
  // All three share day, time, mood and empty notes, so only tags and attachments tell them apart.
  // Two match the rows of the CSV; the one with the photo is left over and is the single new
  // entry.
  const dayEntries = [
    entryOfDiary({ id: 1, tags: [4] }),
    entryOfDiary({ id: 2, tags: [1] }),
    entryOfDiary({ id: 3, tags: [1], assets: [1] }),
  ];
  expect(await bringIn({ dayEntries })).toMatchObject({ entries: 1 });
  expect(await preview({ dayEntries })).toMatchObject({ entryCount: 0, photoCount: 0 });
});

test('a mood without a place on the scale blocks the import', async () => {
  const { preview, bringIn } = await openDevice();
  // Mood groups run from 1 to 5, so group 0 gives no mood. The preview still succeeds, to show the
  // person which mood is at fault; only the commit refuses. Version 16 is reported, but is no
  // reason to refuse.
  const changes = { customMoods: [{ id: 10, mood_group_id: 0, custom_name: 'Odd' }], version: 16 };
  expect(await preview(changes)).toMatchObject({
    unmappedMoods: [{ name: 'Odd', mood: null }],
    unexpectedVersion: 16,
  });
  await expect(bringIn(changes)).rejects.toThrow('nothing was imported');
});

test('what can’t be read, or contradicts itself, is refused as a whole', async () => {
  const { archive, preview } = await openDevice();
  const entry = (more: object) => ({ dayEntries: [entryOfDiary(more)] });
  // Each row holds a change to the diary, the kind of error expected, and a part of its message.
  // Month 1 with day 30 is refused because the diary counts months from 0: it would be 30
  // February. In the last row the asset can't be used and the note is blank once its markup is
  // gone, so nothing remains of the entry.
  for (const [changes, kind, problem] of [
    [{ metadata: { platform: 'ios' } }, 'platform', 'came from ios'],
    [{ metadata: 1 }, 'platform', 'an unnamed platform'],
    [{ tags: [{ id: 1, name: 'New', id_tag_group: 7 }] }, 'record', 'tag group 7'],
    [{ scales: [diary.scales[0], diary.scales[0]] }, 'record', 'repeats scale 7'],
    [{ milestones: [diary.milestones[0], diary.milestones[0]] }, 'record', 'repeats milestone 1'],
    [entry({ year: 99 }), 'record', 'no readable date'],
    [entry({ month: 1, day: 30 }), 'record', 'no readable date'],
    [entry({ mood: 12 }), 'record', 'mood 12'],
    [entry({ tags: [99] }), 'record', 'tag 99'],
    [entry({ assets: [99] }), 'record', 'asset 99'],
    [entry({ mood: 0, assets: [3], note: '<p> </p>' }), 'record', 'no mood, tags, note'],
  ] as const) {
    await expect(preview(changes)).rejects.toMatchObject({
      kind,
      message: expect.stringContaining(problem),
    });
  }
  // Stands apart from the table because size has an error type of its own.
  const long = preview(entry({ note: 'x'.repeat(1024 ** 2 + 1) }));
  await expect(long).rejects.toMatchObject({ name: 'ImportTooLargeError' });

  // One content for each step of decoding, in order: base64, UTF-8, JSON, and the shape of the
  // result. The byte 0xFF never occurs in UTF-8, and an array is valid JSON but not an object with
  // fields.
  for (const [content, problem] of [
    ['%', 'not base64'],
    [btoa('\xff'), 'not base64-encoded UTF-8'],
    [btoa('{'), 'not valid JSON'],
    [btoa('[]'), 'not a JSON object'],
  ]) {
    const backup = await makeZipFile([['backup.daylio', content]]);
    await expect(archive.previewDaylioBackupImport(backup)).rejects.toMatchObject({
      kind: 'unreadable',
      message: expect.stringContaining(problem),
    });
  }
  const noZip = archive.previewDaylioBackupImport(new Uint8Array(30));
  await expect(noZip).rejects.toThrow('not a zip file');
});
