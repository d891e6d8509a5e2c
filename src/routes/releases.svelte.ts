/** Keeps the app for use without a network, and tells of a new release. */
import { untrack } from 'svelte';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { hasUnseenWhatChanged } from '#lib/shell/whatChanged.ts';
import { whereabouts } from './whereabouts.svelte.ts';

/** Neither may fail the page: the next start tries again. */
const startOfflineCache = () => {
  import('#lib/shell/offline/registration.ts')
    .then(({ registerOfflineCache }) => registerOfflineCache())
    .catch(() => undefined);
};

const isOnToday = () => whereabouts.path === '/';

const tellWhatChanged = async () => {
  if (!hasUnseenWhatChanged()) return;
  const { announceUpdate } = await import('#lib/shell/announceUpdate.ts');
  if (isOnToday()) await announceUpdate(isOnToday);
};

export const followReleases = () => {
  // Storing the app's files must not compete with the journal for the first seconds.
  const hasSettled = $derived(['ready', 'needs-setup'].includes(bootState.status));
  $effect(() => {
    if (hasSettled) runWhenIdle(startOfflineCache);
  });

  const arrivedOnToday = $derived(whereabouts.redirect === 'coming-back');
  $effect(() => {
    if (arrivedOnToday) untrack(() => void tellWhatChanged().catch(() => undefined));
  });
};
