/** Looks for words in the whole journal beside its entries, once the typing pauses. */
import { toElsewhereHits } from '#lib/entry/search/elsewhereHits.ts';
import { liveReading } from '#lib/kit/frame/reading/liveReading.ts';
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

  const read = liveReading(
    () => settled || undefined,
    ({ textSearch }, words) =>
      textSearch.search({
        query: words,
        today: trackTodayEpochDay(),
        startEpochDay: null,
        endEpochDay: null,
        limit: MOST_HITS,
      }),
  );

  const failed = $derived(query !== '' && read.failed);
  const found = $derived(failed ? undefined : read.answer);
  const hits = $derived(found ? toElsewhereHits(found.value.hits, found.question) : []);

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
      return found?.question ?? '';
    },
    get isSettled() {
      return found?.question === query;
    },
    get hits() {
      return hits;
    },
    get total() {
      return found?.value.total ?? 0;
    },
    get failed() {
      return failed;
    },
    retry: () => read.retry(),
  };
};

export type HubSearch = ReturnType<typeof createHubSearch>;
