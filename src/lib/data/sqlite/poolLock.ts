/**
 * Lets one page at a time take the journal's files. Two that start at the same moment would each get
 * some of them, and neither could open the journal.
 */

/** A page that is just closing lets go within this time. */
const LONGEST_WAIT_MS = 2000;

type Release = () => void;

export const takePool = (directory: string): Promise<Release> =>
  new Promise((taken, refused) => {
    const signal = AbortSignal.timeout(LONGEST_WAIT_MS);
    const hold = () => new Promise<void>((release) => taken(release));
    navigator.locks.request(`tavelind-${directory}`, { signal }, hold).catch((error: unknown) => {
      // Named as the browser's own refusal of a file in use, but not worth another try.
      const inUse = 'another page has the journal open';
      refused(signal.aborted ? new DOMException(inUse, 'NoModificationAllowedError') : error);
    });
  });
