/*
 * Checks two things the search relies on: that a kept state or query can be taken once and is gone
 * after a session reset, and that hits outside the entries become rows with the right link, date
 * and excerpt. The list of areas comes from the search sources themselves, so a source added
 * without a row fails here.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { TEXT_SEARCH_SOURCES } from '#lib/data/insight/textSearchSources.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { toElsewhereHits } from './elsewhereHits.ts';
import {
  EMPTY_SEARCH_FILTERS,
  handOverSearchQuery,
  keepSearchState,
  takeHandedOverSearchQuery,
  takeKeptSearchState,
} from './searchState.ts';

// Takes the phone stub away again, which would otherwise let reminders through in later tests.
afterEach(() => vi.unstubAllGlobals());

const hit = { id: 'one', epochDay: null, value: 'a word', context: null };
/**
 * Returns a list of links, so a hit that gets no row shows as an empty one.
 */
const leadTo = (area: string, context: string | null = null) =>
  toElsewhereHits([{ ...hit, area, context }], 'word').map(({ href }) => href);

test('a search is handed on once, and never over a lock', () => {
  const pages = { entries: 2, elsewhere: 1 };
  const state = { query: 'krak', filters: EMPTY_SEARCH_FILTERS, pages };
  keepSearchState(state);
  handOverSearchQuery('krak');
  // Array items are evaluated in order: the first take empties the slot, the second finds nothing.
  expect([takeKeptSearchState(), takeKeptSearchState()]).toEqual([state, undefined]);
  expect([takeHandedOverSearchQuery(), takeHandedOverSearchQuery()]).toEqual(['krak', undefined]);

  keepSearchState(state);
  handOverSearchQuery('krak');
  // Stands in for the lock: both slots are filled again and must come back empty.
  runSessionResetHooks();
  expect([takeKeptSearchState(), takeHandedOverSearchQuery()]).toEqual([undefined, undefined]);
});

test('every kind of record that can be found has a row that leads to it; reminders on the phone', () => {
  const areas = TEXT_SEARCH_SOURCES.map(({ key }) => key);
  const shown = () =>
    toElsewhereHits(
      areas.map((area) => ({ ...hit, area })),
      'word',
    ).map(({ area }) => area);
  expect(shown()).toEqual(areas.filter((area) => area !== 'reminders'));
  // With this global present `isNative()` holds, and reminders get their row.
  vi.stubGlobal('phoneShell', {});
  expect(shown()).toEqual(areas);
  expect(leadTo('unheard-of')).toEqual([]);
});

test.each([
  ['letters', null, '/transition/letters/one'],
  ['milestones', null, '/transition/milestones'],
  ['checklistItems', null, '/health/appointments'],
  ['checklistItems', 'surgery', '/health/surgery/surgery'],
  ['feltSense', 'tryout', '/transition/tryouts/tryout'],
  ['marginNotes', '7', '/entry/7'],
  ['voiceBenchmarks', null, '/voice?tab=compare'],
])('%s of %s lead to %s', (area, context, href) => {
  expect(leadTo(area, context)).toEqual([href]);
});

test('a row shows the day and the words around what was found', () => {
  // Longer on both sides than a snippet: 30 letters stay before the match and 108 after it, with
  // an ellipsis at each cut end.
  const value = `${'b'.repeat(100)}Kraków${'c'.repeat(200)}`;
  const found = { ...hit, area: 'milestones', value, epochDay: epochDayOfYmd(2024, 3, 5)! };
  expect(toElsewhereHits([found, { ...found, epochDay: null }], 'krak')).toMatchObject([
    { date: 'Mar 2024', excerpt: `…${'b'.repeat(30)}Kraków${'c'.repeat(108)}…` },
    { excerpt: expect.not.stringContaining('b'.repeat(31)) },
  ]);
  expect(toElsewhereHits([found], 'ja krak')[0].excerpt).toContain('…b');
  // The key itself must be missing, not merely undefined.
  expect(toElsewhereHits([{ ...found, epochDay: null }], 'krak')[0]).not.toHaveProperty('date');
});
