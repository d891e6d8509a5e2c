/*
 * Takes Daylio CSV texts through parsing, preview and commit, and checks what the journal holds
 * afterwards. A preview is planned against the journal as it stands and the commit writes that
 * plan, so a test that imports twice makes a new preview in between. Much of what is checked
 * concerns repetition: the same rows coming again, in another order, after edits and deletions, or
 * on a second device. The rest covers recognising the file and refusing moods and rows that can't
 * be used.
 */
import { expect, test } from 'vitest';
import { openDevice, send } from '../../../../../test/devices.ts';
import { makeMemoryPhotoStore } from '../../photos/memoryPhotoStore.ts';
import { makeJournalRegistry } from '../../journal/journalRegistry.ts';
import { epochDayOfYmd, timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { openTestJournal } from '../../schema/openTestJournal.ts';
import { nameBasedUuid } from '../../tables/recordIdentity.ts';
import { isDaylioCsv } from './csvImport.ts';
import { parseCsv } from './formats/csvRecords.ts';

/**
 * Holds two columns that the import doesn't ask for, date and weekday, so these tests also show
 * that extra columns do no harm.
 */
const HEADER = 'full_date,date,weekday,time,mood,activities,note_title,note';
/**
 * Nothing is escaped here: a note with a comma, a quote or a line break has to arrive in its CSV
 * quotes.
 */
const row = (time: string, mood: string, activities = '', note = '', date = '2024-02-29') =>
  `${date},29 Feb,Thursday,${time},${mood},${activities},,${note}`;

async function* noFiles() {}
const openAreas = async () =>
  makeJournalRegistry(await openTestJournal(), makeMemoryPhotoStore()).areas;
const preview = async (...lines: readonly string[]) => {
  const { archive } = await openAreas();
  return archive.previewDaylioImport([HEADER, ...lines].join('\n'));
};

test('fields are taken apart as spreadsheets write them', () => {
  // Four things at once: doubled quotes inside a quoted field, a lone carriage return as a row's
  // end, spaces kept as they are, and rows left out when they are blank or hold nothing but empty
  // fields.
  expect(parseCsv('a,"b\r\n""c"", d",\r\n\r\n,,\re, f \n"",g')).toEqual([
    ['a', 'b\r\n"c", d', ''],
    ['e', ' f '],
    ['', 'g'],
  ]);
  // The 64 commas make 65 fields, and the long field has one character more than 1024².
  for (const [text, problem] of [
    ['a"b', 'quote inside an unquoted field'],
    ['"a"b', 'text after a closing quoted field'],
    ['"a""', 'unclosed quoted field'],
    [','.repeat(64), 'CSV columns'],
    [`"${'x'.repeat(1024 ** 2 + 1)}"`, 'characters of a CSV field'],
  ]) {
    expect(() => parseCsv(text)).toThrow(problem);
  }
});

test('the diary’s CSV is known by its first line', () => {
  // The byte order mark, the capital and the spaces around "Time" must not matter.
  const header = '\uFEFFFull_date, Time ,mood,activities,note_title,note';
  // The second line has an unclosed quote, which would make the parser throw if more than the
  // first line were read.
  expect(isDaylioCsv(`${header}\r\n"cut of`)).toBe(true);
  expect(isDaylioCsv(header.replace('note_title', 'title'))).toBe(false);
  expect(isDaylioCsv('"full_date')).toBe(false);
});

test('rows become entries with the journal’s own tags, once', async () => {
  const { archive, tags, entries } = await openAreas();
  const own = await tags.addTag('gender', 'Chór');
  // Five rows, four entries: the two at 19:31 differ only in case and repetition of one activity,
  // while 19:31:05 is a moment of its own.
  const csv = [
    HEADER,
    row('12:05 AM', 'Rad', 'Self-care | self-care | ZAKUPY | chor', '"Two\nlines"'),
    row('19:30', 'źle', 'Reading | happy | radość'),
    row('19:31', '', 'reading'),
    row('19:31', '', ' READING | reading'),
    row('19:31:05', '', 'reading'),
  ].join('\r\n');

  const first = await archive.previewDaylioImport(csv);
  // Matches are counted by distinct name: self-care, zakupy, chor, happy and radość make five,
  // although the last two lead to the same tag.
  expect(first).toMatchObject({
    entryCount: 4,
    matchedTagCount: 5,
    newTagCount: 1,
    moodMappings: [
      { label: 'Rad', mood: 5 },
      { label: 'źle', mood: 2 },
    ],
    unmappedMoodLabels: [],
  });
  expect(await archive.commitDaylioImport(first)).toEqual({ entries: 4, tags: 1 });

  const day = epochDayOfYmd(2024, 2, 29)!;
  const [night, evening, last] = (await archive.snapshot()).journal.entries;
  expect(night).toMatchObject({
    epochDay: day,
    timestamp: timestampOfDayAndTime(day, '00:05'),
    mood: 5,
    note: 'Two\nlines',
    tags: expect.arrayContaining(['a-selfcare', 'a-shopping', own.id]),
  });
  const imported = (await tags.getTagGroups()).find(({ key }) => key === 'imported')!.tags;
  expect(imported).toMatchObject([{ label: 'Reading' }]);
  expect(evening.tags).toEqual(['e-happy', imported[0].id]);
  expect(last.tags).toEqual([imported[0].id]);

  expect(await archive.importLog()).toMatchObject([
    { source: 'daylio', counts: { entries: 4, tags: 1 } },
  ]);
  // What was deleted since stays away, and a renamed tag is still the same one.
  const [{ id }] = await entries.entriesForDay(day);
  // Purging goes further than deleting, and even then the row must not come back.
  await entries.deleteEntry(id);
  await entries.purgeEntry(id);
  await tags.renameTag(imported[0].id, 'Books');
  const later = `${csv}\r\n${row('20:00', 'meh', 'Reading')}`;
  const second = await archive.previewDaylioImport(later);
  // Only the 20:00 row is new. The others are skipped before their activities are looked up, so
  // the one match is "Reading", found although its tag is now called "Books".
  expect(second).toMatchObject({ entryCount: 1, matchedTagCount: 1, newTagCount: 0 });
  expect(await archive.commitDaylioImport(second)).toEqual({ entries: 1, tags: 0 });
});

test('an entry that is there under the file’s own words isn’t taken over once more', async () => {
  const { archive } = await openAreas();
  const line = row('7:05 PM', 'Rad', '', '"a  b"');
  const found = await archive.previewDaylioImport([HEADER, line].join('\n'));
  // An id made of the file's own words: the mood as its label instead of a number, and the note
  // with both its spaces. The preview gives the entry a different one, so the merge below puts it
  // in the journal under an id that only the second lookup can find.
  const uuid = await nameBasedUuid(['2024-02-29', '19:05:00', 'Rad', 'a  b']);
  const [entry] = found.journal.entries;
  expect(entry.uuid).not.toBe(uuid);
  await archive.merge({ journal: { entries: [{ ...entry, uuid }] }, files: noFiles() });
  // The first row is recognised and the one at 8:00 is new, hence one entry.
  const again = await archive.previewDaylioImport([HEADER, line, row('8:00', 'Rad')].join('\n'));
  expect(again.entryCount).toBe(1);
});

test('entries of one minute that differ in their activities alone all come, and only once', async () => {
  const { archive, entries } = await openAreas();
  // Same minute, same mood and no note, so the activities are all that tells these three apart.
  const lines = ['Reading', 'Tea | Cake', 'Walk'].map((activities) =>
    row('9:00', 'good', activities),
  );
  const bringIn = async (...rows: readonly string[]) =>
    archive.commitDaylioImport(await archive.previewDaylioImport([HEADER, ...rows].join('\n')));
  // As it came when such entries were one and the same.
  expect(await bringIn(lines[0])).toMatchObject({ entries: 1 });
  // The "Reading" row is already there, so two of the three are added.
  expect(await bringIn(...lines)).toMatchObject({ entries: 2 });
  // In reverse order each row must still find its own entry; ids handed out by position would fail
  // here.
  expect(await bringIn(...lines.toReversed())).toMatchObject({ entries: 0 });
  const all = await entries.entriesForDay(epochDayOfYmd(2024, 2, 29)!);
  expect(all.map(({ tags }) => tags.length).sort()).toEqual([1, 1, 2]);
});

test('an import on another device takes back nothing that was made of it here', async () => {
  const [here, there] = [await openDevice(), await openDevice()];
  const csv = [HEADER, row('9:00', 'good', 'Reading', 'raw'), row('9:30', 'good')].join('\n');
  const bringIn = async ({ areas: { archive } }: typeof here) =>
    archive.commitDaylioImport(await archive.previewDaylioImport(csv));
  await bringIn(here);
  const { entries, tags } = here.areas;
  const day = epochDayOfYmd(2024, 2, 29)!;
  const entriesHere = async () =>
    (await entries.entriesForDay(day)).map(({ note, mood }) => [note, mood]);
  // The first has to be the 9:00 row, as that is the one with a tag to rename below.
  const [first, second] = (await entries.entriesForDay(day)).toSorted((a, b) => a.id - b.id);
  await entries.upsertEntry({ id: first.id, mood: 2, note: 'In my own words' });
  await entries.deleteEntry(second.id);
  await tags.renameTag(first.tags[0], 'Books');

  // Lets the clock move on, so that the edits here are older than the import there and can't win
  // merely by being newer.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await bringIn(there);
  await send(there, here);
  // One entry keeps its new words and mood, and the deleted one stays deleted, although the other
  // device has just made both afresh.
  expect(await entriesHere()).toEqual([['In my own words', 2]]);
  const labels = (await tags.getTagGroups()).flatMap((group) => group.tags.map((tag) => tag.label));
  expect(labels).toContain('Books');
});

test('a mood without a place on the scale blocks the import', async () => {
  const { archive } = await openAreas();
  // The preview itself succeeds and names the label; it is the commit that refuses.
  const found = await archive.previewDaylioImport([HEADER, row('9:00', 'Cosy')].join('\n'));
  expect(found).toMatchObject({ entryCount: 1, unmappedMoodLabels: ['Cosy'] });
  await expect(archive.commitDaylioImport(found)).rejects.toThrow('nothing was imported');
  expect((await archive.snapshot()).journal.entries).toEqual([]);
});

test('a row that can’t be read ends the import', async () => {
  // The header is row 1, so the first data row is row 2. 0:05 PM fails because the 12-hour clock
  // has no hour 0, and 2023-02-29 because that year has no such day.
  for (const [line, problem] of [
    [row('0:05 PM', 'good'), 'row 2 has an invalid time'],
    [row('7:5', 'good'), 'invalid time'],
    [row('24:00', 'good'), 'invalid time'],
    [row('9:00', 'good', '', '', '2023-02-29'), 'invalid full_date'],
    [row('9:00', 'good', '', '', '2024-2-09'), 'invalid full_date'],
    [row('9:00', '', ' | ', '   '), 'no mood, activities or note'],
    ['2024-02-29,9:00', '2 fields; expected 8'],
  ]) {
    await expect(preview(line)).rejects.toThrow(problem);
  }
  const { archive } = await openAreas();
  await expect(archive.previewDaylioImport('\n')).rejects.toThrow('is empty');
  // "Date" repeats "date" only after lowercasing. The required columns are all present, so it is
  // the duplicate check that answers.
  const twice = archive.previewDaylioImport(`${HEADER},Date`);
  await expect(twice).rejects.toThrow('duplicate column');
});
