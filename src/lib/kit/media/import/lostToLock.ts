/** For what a browser's chooser or camera brings back when the screen that asked for it has gone. */
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { importTexts } from './texts.ts';

/** Told after the unlock. Whoever has left by themselves doesn't miss it. Answers whether it is lost. */
export const tellIfLostToLock = (): boolean => {
  const isLost = lockedSinceLeave();
  if (isLost) showToast(importTexts.pickLostAfterLock, { kind: 'failed' });
  return isLost;
};
