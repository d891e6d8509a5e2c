/*
 * Checks which records a printed stretch of the journal takes in and which it leaves out. The
 * setup puts the same records on both border days and on the days just outside them, and each test
 * then reads the book with the default parts plus its own changes. Since the outside days are
 * filled too, a border that is off by one shows up as an extra or missing record.
 */
import { beforeEach, expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { timestampOfDayAndTime } from '../rules/epochDay.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';
import {
  JOURNAL_BOOK_DEFAULT_INCLUSION,
  journalBookCounts,
  type JournalBookInclusion,
} from './journalBook.ts';

const FIRST = 20_000;
const LAST = 20_002;

let areas: JournalAreas;
const photo = { full: new Uint8Array(4), thumb: new Uint8Array(2) };
const effect = { name: 'Headache', severity: null, resolvedEpochDay: null };

const write = (epochDay: number, time: string, note: string, more: object = {}) =>
  areas.entries.upsertEntry({
    epochDay,
    timestamp: timestampOfDayAndTime(epochDay, time),
    mood: 4,
    note,
    ...more,
  });

const readBook = (parts: Partial<JournalBookInclusion> = {}) =>
  areas.journalBook.getBook(FIRST, LAST, { ...JOURNAL_BOOK_DEFAULT_INCLUSION, ...parts });

beforeEach(async () => {
  ({ areas } = await openJournal());
  // Offsets -1, 0, 2 and 3: the two in the middle are in the book, the outer two are not.
  for (const day of [FIRST - 1, FIRST, LAST, LAST + 1]) {
    await areas.milestones.upsertMilestone({ name: `Day ${day - FIRST}`, epochDay: day });
    await areas.sideEffects.upsertSideEffect({ ...effect, epochDay: day });
    await write(day, '20:00', `evening ${day - FIRST}`);
  }
  // Written last but earliest on its day, so the expected order can only come from the time and
  // not from the order of writing.
  await write(FIRST, '08:00', 'morning 0', {
    tags: ['g-euphoria', 'dt-social', 'e-happy'],
    attachPhotos: [photo],
  });
});

test('it runs from the first day to the last, and holds what belongs there by itself', async () => {
  const book = await readBook();
  expect(book.entries.map(({ note }) => note)).toEqual(['morning 0', 'evening 0', 'evening 2']);
  expect(book.milestones.map(({ name }) => name)).toEqual(['Day 0', 'Day 2']);
  expect(book.entries[0].tags).toEqual([]);
  expect([book.sideEffects, book.opening]).toEqual([[], null]);
  // Three entries, one of them with a photo, and two milestones: the entry on the day before and
  // the one after aren't counted.
  expect(journalBookCounts(book)).toEqual({ entries: 3, photos: 1, milestones: 2 });
});

// "g-euphoria" and "dt-social" follow one switch and "e-happy" the other, so neither switch lets
// in the other's tags.
test.each<[Partial<JournalBookInclusion>, string[]]>([
  [{ tags: true }, ['e-happy']],
  [{ dysphoriaEuphoriaTags: true }, ['g-euphoria', 'dt-social']],
  [{ tags: true, dysphoriaEuphoriaTags: true }, ['g-euphoria', 'dt-social', 'e-happy']],
])('with %j an entry keeps the tags %j', async (parts, tags) => {
  const { entries } = await readBook({ ...parts, photos: false });
  expect(entries[0].tags.toSorted()).toEqual(tags.toSorted());
  expect(entries[0].photos).toEqual([]);
});

test('what is left out stays out, and the opening page still counts it', async () => {
  // Hiding the area doesn't change the two milestones that the opening page is expected to count.
  await areas.areaStates.setAreasHidden(['milestones'], true);
  const book = await readBook({
    entries: false,
    milestones: false,
    openingPage: true,
    sideEffects: true,
  });
  expect(journalBookCounts(book)).toEqual({ entries: 0, photos: 0, milestones: 0 });
  expect(book.opening).toEqual({ entryCount: 3, milestoneCount: 2 });
  expect(book.sideEffects.map(({ epochDay }) => epochDay)).toEqual([FIRST, LAST]);
});
