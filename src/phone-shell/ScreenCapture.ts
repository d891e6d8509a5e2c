/** Whether others may see the app's window: a page can only remember the answer. */
import type { ShellMemory } from './memory.ts';

export const SCREEN_CAPTURE_ALLOWED = 'screen-capture-allowed';

export const makeScreenCapture = (memory: ShellMemory) => ({
  setAllowed: ({ allowed }: { allowed: boolean }) => memory.set(SCREEN_CAPTURE_ALLOWED, allowed),
});
