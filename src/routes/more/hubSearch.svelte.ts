/** Looks for words in the whole journal beside its entries, once the typing pauses. */
import { liveQuery } from '#lib/data/journal.ts';
import { EMPTY_SEARCH_RESULT } from '#lib/data/insight/textSearch.ts';
import { toElsewhereHits } from '#lib/entry/search/elsewhereHits.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';

const TYPING_PAUSE_MS = 250;
const MOST_HITS = 20;

/** For a component's setup. Whoever leaves the tab and comes back begins anew. */
export const createHubSearch = (isActive: () => boolean) => {
  let typed = $state('');
  let settled = $state('');
  const query = $derived(typed.trim());

  $effect(() => {
    if (!isActive()) typed = '';
    if (!query) settled = '';
    if (!query || !isActive()) return;
    const pause = setTimeout(() => (settled = query), TYPING_PAUSE_MS);
    return () => clearTimeout(pause);
  });

  const answer = liveQuery(async ({ textSearch }) => {
    const asked = settled;
    if (!asked) return { asked, ...EMPTY_SEARCH_RESULT };
    const result = await textSearch.search({
      query: asked,
      today: trackTodayEpochDay(),
      startEpochDay: null,
      endEpochDay: null,
      limit: MOST_HITS,
    });
    return { asked, ...result };
  });

  const failed = $derived(query !== '' && answer.failed);
  /** Until the next answer is there, the last one stays. */
  const found = $derived(failed ? undefined : answer.value);
  const hits = $derived(found ? toElsewhereHits(found.hits, found.asked) : []);

  return {
    get typed() {
      return typed;
    },
    set typed(text: string) {
      typed = text;
    },
    /** What is looked for; empty while nobody searches. */
    get query() {
      return query;
    },
    /** The words that the hits belong to. */
    get answered() {
      return found?.asked ?? '';
    },
    get isSettled() {
      return found?.asked === query;
    },
    get hits() {
      return hits;
    },
    get total() {
      return found?.total ?? 0;
    },
    get failed() {
      return failed;
    },
    retry: () => answer.retry(),
  };
};

export type HubSearch = ReturnType<typeof createHubSearch>;
