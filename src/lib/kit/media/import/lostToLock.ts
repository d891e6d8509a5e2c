/** For what a lock takes: a file that comes back to a screen that has gone, or a photo not stored yet. */
import { onDestroy } from 'svelte';
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { importTexts } from './texts.ts';

/** Told after the unlock. Whoever has left by themselves doesn't miss it. Answers whether it is lost. */
export const tellIfLostToLock = (message = importTexts.pickLostAfterLock): boolean => {
  const isLost = lockedSinceLeave();
  if (isLost) showToast(message, { kind: 'failed' });
  return isLost;
};

/** For a component's setup. What is being saved isn't lost: the save itself tells how it ends. */
export const tellIfPhotoIsLost = (isUnsaved: () => boolean) =>
  onDestroy(() => {
    if (isUnsaved()) tellIfLostToLock(importTexts.photoLostToLock);
  });
