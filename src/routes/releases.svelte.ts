/** Keeps the app for use without a network. */
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';

/** It may not fail the page: the next start tries again. */
const startOfflineCache = () => {
  import('#lib/shell/offline/registration.ts')
    .then(({ registerOfflineCache }) => registerOfflineCache())
    .catch(() => undefined);
};

export const followReleases = () => {
  // Storing the app's files must not compete with the journal for the first seconds.
  const hasSettled = $derived(['ready', 'needs-setup'].includes(bootState.status));
  $effect(() => {
    if (hasSettled) runWhenIdle(startOfflineCache);
  });
};
