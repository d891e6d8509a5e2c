/**
 * What somebody searches for, handed from screen to screen. It is held in memory only, until it is
 * taken or the journal locks.
 */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

export interface SearchFilters {
  readonly tagIds: readonly string[];
  readonly moods: readonly number[];
  /** "YYYY-MM-DD", or empty. */
  readonly startDate: string;
  readonly endDate: string;
  readonly hasNote: boolean;
  readonly hasPhoto: boolean;
  readonly starred: boolean;
  readonly presentationIds: readonly string[];
  readonly bodyRegions: readonly string[];
  readonly scale: { readonly key: string; readonly min: number; readonly max: number } | null;
}

export const EMPTY_SEARCH_FILTERS: SearchFilters = {
  tagIds: [],
  moods: [],
  startDate: '',
  endDate: '',
  hasNote: false,
  hasPhoto: false,
  starred: false,
  presentationIds: [],
  bodyRegions: [],
  scale: null,
};

export interface SearchState {
  /** As typed. */
  readonly query: string;
  readonly filters: SearchFilters;
  /** How many of what was found are shown. */
  readonly pages: { readonly entries: number; readonly elsewhere: number };
}

const slots: { state?: SearchState; query?: string } = {};

onSessionReset(() => {
  slots.state = undefined;
  slots.query = undefined;
});

const take = <Key extends keyof typeof slots>(key: Key): (typeof slots)[Key] => {
  const kept = slots[key];
  slots[key] = undefined;
  return kept;
};

/** For the way back from an entry that was found. */
export const keepSearchState = (state: SearchState) => void (slots.state = state);
export const takeKeptSearchState = () => take('state');

/** For a search that was begun elsewhere and goes on in the search screen. */
export const handOverSearchQuery = (query: string) => void (slots.query = query);
export const takeHandedOverSearchQuery = () => take('query');
