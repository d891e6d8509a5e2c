/**
 * Tells people what a lock has cost them: a file that came back to a screen that had gone, or a photo that
 * wasn't stored yet.
 */
import { onDestroy } from 'svelte';
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { importTexts } from './texts.ts';

/**
 * The message shows after the unlock. Somebody who left the screen by themselves doesn't miss the file.
 * Answers whether the file is lost.
 */
export const tellIfLostToLock = (message = importTexts.pickLostAfterLock): boolean => {
  const isLost = lockedSinceLeave();
  if (isLost) showToast(message, { kind: 'failed' });
  return isLost;
};

/** For a component's setup. A photo that is being saved isn't lost: the save itself tells how it ends. */
export const tellIfPhotoIsLost = (isUnsaved: () => boolean) =>
  onDestroy(() => {
    if (isUnsaved()) tellIfLostToLock(importTexts.photoLostToLock);
  });
