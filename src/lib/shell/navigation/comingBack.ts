/**
 * After a lock or a reload, a screen first has to read what was unsaved in it. Until then it can't ask
 * before it is left, so code that leads the person elsewhere by itself waits for that.
 */

const CHECK_MS = 50;
/** Something that can't be read must not keep them here. */
const LIMIT_MS = 3000;

const coming = new Set<object>();

/** Until the answered function is called. */
export const beginComingBack = () => {
  const work = {};
  coming.add(work);
  return () => void coming.delete(work);
};

export const whenAllIsBack = async () => {
  const limit = performance.now() + LIMIT_MS;
  // Unsaved text that has been read may open a sheet, which reads in its turn.
  for (let calmChecks = 0; calmChecks < 2 && performance.now() < limit; calmChecks += 1) {
    await new Promise((resolve) => setTimeout(resolve, CHECK_MS));
    if (coming.size > 0) calmChecks = -1;
  }
};

let isLeading = false;

/** Whether a tapped notification leads on: an entry that is half written then waits, as through a lock. */
export const isLedOn = () => isLeading;

/** `go` answers once the next screen is there. */
export const leadOn = async (go: () => unknown) => {
  isLeading = true;
  try {
    await go();
  } finally {
    isLeading = false;
  }
};
