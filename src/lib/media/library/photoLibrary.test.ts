import { expect, test } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { filterPhotosByChip, listPhotoChips, parsePhotoChip } from './photoChips.ts';
import { canDeleteFromLibrary, deleteLibraryPhoto, getPhotoOwnerHref } from './photoOwners.ts';
import { markPhotoYears } from './photoYears.ts';
import type { LibrarySource } from '#lib/data/photos/photoLibrary.ts';

const photosOf = (...sources: LibrarySource[]) =>
  sources.map((source, index) => ({ source, starred: false, id: `p${index}` }));

test.each<[string, LibrarySource[], string[]]>([
  ['nothing', [], []],
  ['photos of the body alone', ['entry', 'milestone'], []],
  [
    'several kinds, in the order of the chips',
    ['video', 'hairRemoval', 'progress'],
    ['everything', 'progress', 'hair', 'video'],
  ],
])('%s: what can be told apart is offered', (_, sources, chips) => {
  expect(listPhotoChips(photosOf(...sources))).toEqual(chips);
});

test('starred photos are found among all kinds, and are reason enough for a filter', () => {
  const photos = photosOf('entry', 'milestone').map((photo, index) => ({
    ...photo,
    starred: index === 1,
  }));
  const chips = listPhotoChips(photos);
  expect(chips).toEqual(['everything', 'body', 'starred']);
  expect(filterPhotosByChip(photos, 'starred')).toEqual([photos[1]]);
  expect(filterPhotosByChip(photos, 'body')).toEqual(photos);
  const asked = ['starred', 'Starred', 'video', null].map((value) => parsePhotoChip(value, chips));
  expect(asked).toEqual(['starred', 'everything', 'everything', 'everything']);
});

test('a marker stands where each year begins, unless there is only one', () => {
  const taken = (...years: number[]) =>
    years.map((year, index) => ({ id: `p${index}`, epochDay: epochDayOfYmd(year, 1, 1)! }));
  expect(markPhotoYears(taken(2023, 2023, 2024, 2026))).toEqual([
    { year: 2023, id: 'p0' },
    { year: 2024, id: 'p2' },
    { year: 2026, id: 'p3' },
  ]);
  expect(markPhotoYears(taken(2023, 2023))).toEqual([]);
});

test('photos of every kind go together and come back together; videos stay', async () => {
  await openJournal({ hold: (areas) => fillJournal(areas, 20_000) });
  const before = await journal.photoLibrary.inJournal();
  const videos = before.filter((photo) => !canDeleteFromLibrary(photo));
  expect(new Set(before.map(({ source }) => source)).size).toBe(7);

  const handle = await journal.undoable(async (areas) => {
    for (const photo of before.filter(canDeleteFromLibrary)) await deleteLibraryPhoto(areas, photo);
  });
  expect(await journal.photoLibrary.inJournal()).toEqual(videos);
  await handle.undo();
  expect(await journal.photoLibrary.inJournal()).toEqual(before);
  await expect(deleteLibraryPhoto(journal, videos[0])).rejects.toThrow('deleted in its entry');
});

test('the name of an owner can’t lead elsewhere', () => {
  expect(getPhotoOwnerHref({ source: 'tryout', ownerId: 'a/b?#' })).toBe(
    '/transition/tryouts/a%2Fb%3F%23',
  );
});
