/**
 * A browser may hide the page while the person chooses a file or takes a photo for it, or proves to
 * the device who they are. That is an errand for the app, not a leave.
 */

const errands = new Set<object>();

export const isOnErrand = () => errands.size > 0;

/** Until the answered function is called. */
export const beginErrand = () => {
  const errand = {};
  errands.add(errand);
  return () => void errands.delete(errand);
};
