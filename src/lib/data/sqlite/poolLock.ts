/**
 * Lets one page at a time take the journal's files. Two that start at the same moment would each get
 * some of them, and neither could open the journal.
 */

/** A page that is just closing mostly lets go within this time. */
const CLOSING_MS = 2000;
/**
 * When a page closes, its worker may go on for a few seconds (December 2026). Nobody waits longer than this:
 * the person may already begin to write in a journal that then doesn't open.
 */
const LONGEST_WAIT_MS = 10_000;

const QUESTION = 'is anybody here?';
const ANSWER = 'yes';

type Release = () => void;

/**
 * A page that was reloaded or closed may hold the files for a while, and is no page that anybody could
 * close: only one that is still there answers.
 */
export const takePool = (directory: string): Promise<Release> =>
  new Promise((taken, refused) => {
    const name = `tavelind-${directory}`;
    const others = new BroadcastChannel(name);
    const waiting = new AbortController();
    const { signal } = waiting;
    const giveUp = () => waiting.abort();
    others.onmessage = ({ data }) => data === ANSWER && giveUp();
    // Again and again: of two that wait for a third, one is there once the other has the files.
    const asking = setInterval(() => others.postMessage(QUESTION), CLOSING_MS);
    const patience = setTimeout(giveUp, LONGEST_WAIT_MS);
    const stopAsking = () => {
      clearInterval(asking);
      clearTimeout(patience);
    };

    const hold = () => {
      stopAsking();
      others.onmessage = ({ data }) => data === QUESTION && others.postMessage(ANSWER);
      return new Promise<void>((release) => taken(release)).finally(() => others.close());
    };
    navigator.locks.request(name, { signal }, hold).catch((error: unknown) => {
      stopAsking();
      others.close();
      // Named as the browser's own refusal of a file in use, but not worth another try.
      const inUse = 'another page has the journal open';
      refused(signal.aborted ? new DOMException(inUse, 'NoModificationAllowedError') : error);
    });
  });
