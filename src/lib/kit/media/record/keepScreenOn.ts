/**
 * Whoever speaks doesn't touch the screen. A phone that goes dark after half a minute takes away the
 * words that are read out, and may lock the journal in the midst of them.
 */

/** Answers with the function that lets it go dark again. */
export const keepScreenOn = () => {
  const { wakeLock } = navigator as Partial<Navigator>;
  const held = wakeLock?.request('screen').catch(() => undefined);
  return () => void held?.then((lock) => lock?.release());
};
