/*
 * Checks how entries are gathered into days and months, and what a single row shows of its tags,
 * media and presentation. Grouping works on plain objects; tags and presentations are looked up by
 * id, so those tests open a journal first. The last test also sets the shared brand motif, from
 * which the badge takes its colour.
 */
import { expect, test } from 'vitest';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { brandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { entryMediaMarks, entryPresentationBadge, entryTagPills } from './entryRow.ts';
import { groupEntriesByDay, withMonthDividers } from './grouping.ts';

test('entries gather under their day, and a new month is marked', () => {
  // The ids are the positions in this list. Both entries of 2 March belong together although
  // another day stands between them.
  const written = [
    [2026, 3, 2],
    [2026, 2, 28],
    [2026, 3, 2],
    [2026, 2, 27],
    [2025, 2, 27],
  ].map(([year, month, day], id) => ({ id, epochDay: epochDayOfYmd(year, month, day)! }));
  const { month, groups } = withMonthDividers(groupEntriesByDay(written));
  expect(groups.map(({ entries }) => entries.map(({ id }) => id))).toEqual([[0, 2], [1], [3], [4]]);
  // Months count from zero here, so 2 is March, while epochDayOfYmd takes 3 for it.
  expect(month).toEqual({ year: 2026, month: 2 });
  // The first month is returned apart, so the first group has no divider. February 2025 gets one
  // after February 2026, because the year counts too.
  expect(groups.map(({ monthDivider }) => monthDivider)).toEqual([
    undefined,
    { year: 2026, month: 1 },
    undefined,
    { year: 2025, month: 1 },
  ]);
  expect(withMonthDividers([])).toEqual({ month: undefined, groups: [] });
});

test('a row names four tags, counts the rest, and shows what is attached', async () => {
  // Hiding a tag must not take it off entries that have it: "calm" is still named below.
  await openJournal({ hold: ({ tags }) => tags.setTagHidden('e-calm', true) });

  const known = ['e-calm', 'e-happy', 'e-sad', 'e-tired', 'e-anxious', 'a-work'];
  expect(entryTagPills({ tags: known })).toEqual(['calm', 'happy', 'sad', 'tired', '+2']);
  // A tag that can't be found has no name to show, but is counted in the rest.
  expect(entryTagPills({ tags: ['e-happy', 'gone', 'e-calm'] })).toEqual(['happy', 'calm', '+1']);
  expect(entryTagPills({ tags: [] })).toEqual([]);
  // Only whether there is something matters, so an empty object will do; the cast fits it to each
  // media type.
  const media = [{}] as never[];
  expect(entryMediaMarks({ photos: media, recordings: [], videos: media })).toEqual([
    'image',
    'video',
  ]);
});

test('the way a person presented shows in its colour of the flag, also when hidden', async () => {
  let id = '';
  await openJournal({
    async hold({ presentations }) {
      ({ id } = await presentations.addPresentation('Skirt days', 7));
      await presentations.setPresentationHidden(id, true);
    },
  });

  // Five roles and a colour number of 7: counted round, 7 lands on index 2, which is blue.
  const roles = ['red', 'white', 'blue', 'gold', 'black'].map((ink) => ({ ink }));
  Object.assign(brandMotif, { roles });
  const badge = (presentationId: string | null) => entryPresentationBadge({ presentationId });
  expect(badge(id)).toEqual({ name: 'Skirt days', color: 'blue' });
  expect([badge('deleted'), badge(null)]).toEqual([undefined, undefined]);
});
