/**
 * The journal, as screens know it: `journal.<area>.<method>()` and the live reads. It stands for
 * the journal of the current session, whether or not that is open yet.
 *
 * A call goes through `journal/` like this: `sessionGate.ts` lets it wait until the journal is open,
 * `classifiedJournal.ts` announces what it has written, as `repositoryContract.ts` classifies it, and
 * `journalRegistry.ts` holds the area that does the work. `undoableCapture.ts` makes a delete that can be
 * taken back.
 */
import { announceTablesWritten } from './live/announcements.svelte.ts';
import { classifyJournal, JOURNAL_COMMANDS } from './journal/classifiedJournal.ts';
import { publishJournal } from './live/currentJournal.svelte.ts';
import { clearLiveCache } from './live/liveCache.ts';
import { isClassifiedWrite } from './journal/repositoryContract.ts';
import { SessionGate } from './journal/sessionGate.ts';
import type { Journal, JournalRegistry } from './journal/journalRegistry.ts';

export { batchWrites, onTablesWritten } from './live/announcements.svelte.ts';
export { NOTHING_WRITTEN } from './tables/areaTable.ts';
export { liveAnswer } from './live/liveAnswer.ts';
export {
  liveList,
  liveListIn,
  liveQuery,
  liveQueryWatchingOnly,
  liveQueryWhen,
  onFirstResult,
  type LiveList,
  type LiveValue,
} from './live/liveQuery.svelte.ts';
export type { Journal } from './journal/journalRegistry.ts';
export { ChangedSinceError } from './journal/classifiedJournal.ts';
export { isWritePending, onWritePendingChange, whenWritesSettle } from './sqlite/writeActivity.ts';

const gate = new SessionGate<Journal>();
let attached: Journal | undefined;

export const attachJournal = (registry: JournalRegistry): Journal => {
  clearLiveCache();
  attached = classifyJournal(registry, announceTablesWritten);
  return attached;
};

export const journalIsOpen = () => {
  if (!attached) throw new Error('the journal was reported open before it was attached');
  publishJournal(attached);
  gate.open(attached);
};

/** Completes when no call on the journal is still running. */
export const journalIsClosing = async () => {
  publishJournal(undefined);
  attached = undefined;
  await gate.close();
};

/** When the app locks: from now on writes fail, and reads wait for the next session. `journalIsClosing` follows. */
export const journalSessionEnded = () => {
  publishJournal(undefined);
  gate.end();
};

type Callable = Record<string, (...parameters: unknown[]) => Promise<unknown>>;

const makeAreaProxy = (area: string) =>
  new Proxy({} as Callable, {
    get:
      (_, method: string) =>
      (...parameters: unknown[]) =>
        gate.run(
          (open) => (open as unknown as Record<string, Callable>)[area][method](...parameters),
          {
            // A save can outlast a lock: then the end of its draft waits for the next session.
            command: isClassifiedWrite(area, method) && method !== 'endDraft',
          },
        ),
  });

const areaProxies = new Map<string, Callable>();

const reachArea = (area: string) => {
  const proxy = areaProxies.get(area) ?? makeAreaProxy(area);
  areaProxies.set(area, proxy);
  return proxy;
};

const reachCommand =
  (name: string) =>
  (...parameters: unknown[]) =>
    gate.run((open) => (open as unknown as Callable)[name](...parameters), { command: true });

const isCommand = (name: string) => (JOURNAL_COMMANDS as readonly string[]).includes(name);

export const journal = new Proxy({} as Journal, {
  get: (_, name) => {
    if (typeof name !== 'string') return undefined;
    return isCommand(name) ? reachCommand(name) : reachArea(name);
  },
});
