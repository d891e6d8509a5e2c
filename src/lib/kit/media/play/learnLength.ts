/**
 * Recordings made in a browser may not say how long they are, and then can't be sought through. The
 * browser learns it when it is sent to their far end.
 */

const FAR_END_SECONDS = 1e101;

/**
 * `onAway` is told true while the element is at its far end and false once it is back, or needn't go:
 * what it shows meanwhile is not for the person. Answers with a function that stops waiting.
 */
export const learnLength = (media: HTMLMediaElement, onAway: (isAway: boolean) => void) => {
  const waiting = new AbortController();
  const next = (event: string, step: () => void) =>
    media.addEventListener(event, step, { signal: waiting.signal, once: true });

  const goToEnd = () => {
    if (media.duration !== Infinity || !media.paused) return;
    // There is no way to its far end: it can only be played.
    if (media.seekable.length === 0) return onAway(false);
    onAway(true);
    next('seeked', goBack);
    media.currentTime = FAR_END_SECONDS;
  };
  const goBack = () => {
    next('seeked', () => onAway(false));
    media.currentTime = 0;
  };
  if (media.readyState >= media.HAVE_METADATA) goToEnd();
  else next('loadedmetadata', goToEnd);
  return () => waiting.abort();
};
