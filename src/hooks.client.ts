/** Runs before the first screen. */
import { hookCrashRecording } from '#lib/shell/crash/startupCrash.svelte.ts';
import { stripTransientParams } from '#lib/shell/navigation/transientParams.ts';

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

const stripped = stripTransientParams(new URL(location.href), { cold: true });
if (stripped) history.replaceState(history.state, '', stripped);
