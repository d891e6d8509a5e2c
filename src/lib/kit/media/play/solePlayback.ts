/** Only one recording or video plays in the whole app, and none behind a lock screen. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

let stopCurrent: (() => void) | undefined;

/** Stops what was playing. Answers with the function to call when this one has stopped. */
export const claimSolePlayback = (stop: () => void) => {
  const stopPrevious = stopCurrent;
  stopCurrent = stop;
  stopPrevious?.();
  return () => {
    if (stopCurrent === stop) stopCurrent = undefined;
  };
};

export const stopPlayback = () => stopCurrent?.();
onSessionReset(stopPlayback);

/** A player that is paused at once, or can't play the file, shows that by itself. */
export const playMedia = (media: HTMLMediaElement) => void media.play().catch(() => undefined);

/** Told from what only fails for now, such as a device without loudspeakers. */
export const isFormatUnknown = (media: HTMLMediaElement | undefined) =>
  media?.error?.code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED;
