/** What the journal answers. The last whole answer stays until the next one is whole, too. */
import { liveAnswer } from '#lib/data/journal.ts';
import { EMPTY_SEARCH_RESULT } from '#lib/data/insight/textSearch.ts';
import { matchLabels } from '#lib/data/rules/foldText.ts';
import { toElsewhereHits, type ElsewhereHit } from '#lib/entry/search/elsewhereHits.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { toEntryFilters } from './entryFilters.ts';
import type { JournalEntry } from '#lib/data/entries/journalEntry.ts';
import type { LibraryPhoto } from '#lib/data/photos/photoLibrary.ts';
import type { Search } from './search.svelte.ts';

export const SEARCH_PAGE_SIZE = 30;

export interface SearchResults {
  /** Tells the answer to another question from more, or newer, of the same. */
  readonly question: string;
  readonly entries: readonly JournalEntry[];
  /** Entries that match but aren't shown yet. */
  readonly moreEntries: number;
  readonly elsewhere: readonly ElsewhereHit[];
  readonly moreElsewhere: number;
  readonly photos: readonly LibraryPhoto[];
  readonly count: number;
}

export const isNothingFound = ({ entries, elsewhere, photos }: SearchResults) =>
  entries.length + elsewhere.length + photos.length === 0;

/** For the screen's setup. */
export const readSearchResults = (search: Search) => {
  const entryFilters = $derived(toEntryFilters(search.filters));

  const entries = liveAnswer(
    () =>
      search.active
        ? {
            query: search.query,
            tagIds: matchLabels(search.query, displayVocabulary.tags),
            filters: entryFilters,
            limit: SEARCH_PAGE_SIZE * search.pages.entries,
          }
        : undefined,
    async (journal, { query, tagIds, filters, limit }) => {
      const [hits, total] = await Promise.all([
        journal.entries.searchEntries(query, tagIds, filters, limit),
        journal.entries.countSearchMatches(query, tagIds, filters),
      ]);
      return { hits, total };
    },
  );
  const elsewhere = liveAnswer(
    () =>
      search.query
        ? {
            query: search.query,
            today: trackTodayEpochDay(),
            startEpochDay: entryFilters.startEpochDay ?? null,
            endEpochDay: entryFilters.endEpochDay ?? null,
            limit: SEARCH_PAGE_SIZE * search.pages.elsewhere,
          }
        : undefined,
    ({ textSearch }, request) => textSearch.search(request),
  );
  const photos = liveAnswer(
    () => search.filters.starred || undefined,
    ({ photoLibrary }) => photoLibrary.starred(),
  );
  const reads = [entries, elsewhere, photos];

  const current = $derived.by((): SearchResults | undefined => {
    const records = search.query ? elsewhere.value : EMPTY_SEARCH_RESULT;
    const starred = search.filters.starred ? photos.value : [];
    if (!entries.value || !records || !starred) return undefined;
    return {
      question: JSON.stringify([search.query, entryFilters]),
      entries: entries.value.hits,
      moreEntries: entries.value.total - entries.value.hits.length,
      elsewhere: toElsewhereHits(records.hits, search.query),
      moreElsewhere: records.total - records.hits.length,
      photos: starred,
      count: entries.value.total + records.total + starred.length,
    };
  });
  const failed = $derived(search.active && reads.some((read) => read.failed));

  let latest: SearchResults | undefined;
  const shown = $derived.by(() => {
    // After a failure, what was found for other words would pass for the answer.
    latest = current ?? (search.active && !failed ? latest : undefined);
    return latest;
  });

  return {
    /** The answer to just what is asked now. */
    get current() {
      return current;
    },
    get shown() {
      return shown;
    },
    get failed() {
      return failed;
    },
    retry: () => reads.filter((read) => read.failed).forEach((read) => read.retry()),
  };
};
