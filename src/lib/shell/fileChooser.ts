/**
 * A phone's browser hides the page while the person chooses a file or takes a photo for it. That is
 * an errand for the app, not a leave.
 */

const choosing = new Set<object>();

export const isChoosingFile = () => choosing.size > 0;

/** Until the answered function is called. */
export const beginChoosingFile = () => {
  const errand = {};
  choosing.add(errand);
  return () => void choosing.delete(errand);
};
