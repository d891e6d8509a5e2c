/** Runs before the first screen. */
import { startBehindLock } from '#lib/lock/start/screenBehind.svelte.ts';
import { hookCrashRecording, noteCrash } from '#lib/shell/crash/startupCrash.svelte.ts';
import { captureInstallRequest } from '#lib/shell/offline/installRequest.ts';
import { stripTransientParams } from '#lib/shell/navigation/transientParams.ts';
import type { HandleClientError } from '@sveltejs/kit/hooks';

declare const APP_VERSION: string;

/** Throws where the browser keeps nothing; the app starts all the same. */
const hookQuietly = () => {
  try {
    void hookCrashRecording(window, localStorage, APP_VERSION);
  } catch {
    // Without storage there is no record to keep.
  }
};

hookQuietly();

captureInstallRequest();
const stripped = stripTransientParams(new URL(location.href), { cold: true });
if (stripped) history.replaceState(history.state, '', stripped);

/** The build lets the router hand over its screens (`scripts/release/framework.ts`). */
export const init = startBehindLock;

/** What fails while a screen loads or is drawn ends at the router; the window never hears of it. */
export const handleError: HandleClientError = ({ kind, error }) => {
  if (kind !== 'unknown') return;
  console.error(error);
  noteCrash(error);
};
