/** While the setup lasts, the browser's Back goes back a step of it, and never leaves it. */
import { isNative } from '#lib/native/platform.ts';
import { dismissTopFocusTrap } from '#lib/shell/overlay/focusTraps.ts';
import { pushOverlayHistoryEntry } from '#lib/shell/overlay/overlayHistory.ts';

const LONGEST_STEP_MS = 1000;

export const holdHistory = (stepBack: () => void) => {
  const release = pushOverlayHistoryEntry(() => {
    if (!dismissTopFocusTrap()) stepBack();
  });
  return {
    release,
    /** Completes when the history stands at the setup's own address again. */
    async unwind() {
      if (isNative()) return;
      const gone = new Promise<void>((resolve) => {
        addEventListener('popstate', () => resolve(), { once: true });
        setTimeout(resolve, LONGEST_STEP_MS);
      });
      release();
      await gone;
    },
  };
};
