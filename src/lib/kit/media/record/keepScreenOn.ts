/**
 * Keeps the screen on while somebody speaks, since they don't touch it then. A phone that goes dark after
 * half a minute would hide the words that are read out, and might lock the journal in the midst of them.
 */

/** Answers with a function that lets the screen go dark again. */
export const keepScreenOn = () => {
  const { wakeLock } = navigator as Partial<Navigator>;
  const held = wakeLock?.request('screen').catch(() => undefined);
  return () => void held?.then((lock) => lock?.release());
};
