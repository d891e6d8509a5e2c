/** What the screen looks for: the words once the typing pauses, the filters at once. */
import type { SearchFilters, SearchState } from '#lib/entry/search/searchState.ts';
import { hasActiveFilters } from './entryFilters.ts';
import { recordRecentSearch } from './recentSearches.svelte.ts';

const TYPING_PAUSE_MS = 250;
const FIRST_PAGES: SearchState['pages'] = { entries: 1, elsewhere: 1 };

type Beginning = Pick<SearchState, 'query' | 'filters'> & Partial<SearchState>;

export class Search {
  typed = $state('');
  /** What is looked for, not always what stands in the field. */
  query = $state('');
  filters = $state.raw<SearchFilters>()!;
  pages = $state.raw(FIRST_PAGES);
  /** The person has come back to what they had found, and hasn't changed it yet. */
  isReturn = false;
  #pause: ReturnType<typeof setTimeout> | undefined;

  constructor(beginning: Beginning) {
    this.begin(beginning);
  }

  begin({ query, filters, pages }: Beginning) {
    this.filters = filters;
    this.searchFor(query);
    this.pages = pages ?? FIRST_PAGES;
    this.isReturn = pages !== undefined;
  }

  get active() {
    return this.query !== '' || hasActiveFilters(this.filters);
  }

  get state(): SearchState {
    return { query: this.typed, filters: this.filters, pages: this.pages };
  }

  type(text: string) {
    this.typed = text;
    clearTimeout(this.#pause);
    if (text.trim()) this.#pause = setTimeout(() => this.searchFor(text), TYPING_PAUSE_MS);
    else this.searchFor(text);
  }

  searchFor(text: string) {
    this.stop();
    this.typed = text;
    const query = text.trim();
    if (query !== this.query) this.pages = FIRST_PAGES;
    this.query = query;
    this.isReturn = false;
    recordRecentSearch(query);
  }

  filter(change: Partial<SearchFilters>) {
    this.filters = { ...this.filters, ...change };
    this.pages = FIRST_PAGES;
    this.isReturn = false;
  }

  showMore(list: keyof SearchState['pages']) {
    this.pages = { ...this.pages, [list]: this.pages[list] + 1 };
  }

  stop() {
    clearTimeout(this.#pause);
  }
}
