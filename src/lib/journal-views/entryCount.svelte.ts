import { untrack } from 'svelte';
import { getDoorActivity } from '#lib/data/live/hiddenReads.ts';
import { liveQuery } from '#lib/data/journal.ts';
import { withHasEntries } from '#lib/data/prefs/acknowledgements.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';

/**
 * How many entries the journal has, for a component's setup. Whether there are any is remembered:
 * the next start then knows what to keep room for.
 */
export const liveEntryCount = () => {
  const isActive = getDoorActivity();
  const count = liveQuery(({ entries }) => entries.countAll());
  $effect(() => {
    if (!isActive() || count.value === undefined) return;
    const known = untrack(() => prefs.acknowledgements);
    const next = withHasEntries(known, count.value > 0);
    if (next !== known) prefs.acknowledgements = next;
  });
  return count;
};
