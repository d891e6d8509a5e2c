/**
 * A browser may hide the page while the person chooses a file, takes a photo, or proves to the device who
 * they are. They haven't left the app then, so the journal stays open.
 */

const errands = new Set<object>();

export const isOnErrand = () => errands.size > 0;

/** The errand lasts until the answered function is called. */
export const beginErrand = () => {
  const errand = {};
  errands.add(errand);
  return () => void errands.delete(errand);
};
