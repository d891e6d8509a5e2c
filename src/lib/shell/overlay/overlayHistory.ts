/**
 * While something lies over the screen, the browser's Back closes it and stays on the screen. For
 * that the history gets one entry of its own, which goes again when the overlay goes.
 */
import { isNative } from '#lib/native/platform.ts';

const OVERLAY_KEY = 'tavelind:overlay';
/** Here the router keeps the number of each of its own entries. */
const ROUTER_KEY = 'sveltekit:metadata';
const BACK_GUARD_MS = 500;
const SKIP_MS = 1000;
const RETRY_MS = 50;

interface OverlayEntry {
  readonly id: number;
  pushed: boolean;
  closed: boolean;
  /** Its last holder has let go; a new one may take it over. */
  idle: boolean;
  index?: unknown;
  href?: string;
  cleanup?: ReturnType<typeof setTimeout>;
}

interface Operation {
  readonly kind: 'push' | 'back';
  readonly entry: OverlayEntry;
}

type HistoryState = Record<string, unknown> | null;
const historyState = () => history.state as HistoryState;
const routerIndex = () =>
  (historyState()?.[ROUTER_KEY] as { historyIndex?: number } | undefined)?.historyIndex;

let ids = 0;
let current: OverlayEntry | undefined;
let holders = 0;
let queue: Operation[] = [];
let skipNextPop = false;
let backInFlight = false;
let guard: ReturnType<typeof setTimeout> | undefined;
let addressToRestore: string | undefined;
let listening = false;

let isNavigating = () => false;
let dismissTop = () => false;

/** The router tells whether it is under way; the focus traps close the topmost overlay. */
export const connectOverlayHistory = (connection: {
  isNavigating?: () => boolean;
  dismissTop?: () => boolean;
}) => {
  isNavigating = connection.isNavigating ?? isNavigating;
  dismissTop = connection.dismissTop ?? dismissTop;
};

export const pushOverlayHistoryEntry = (): (() => void) => {
  if (isNative()) return () => {};
  if (!listening) addEventListener('popstate', onOverlayPopState);
  listening = true;
  holders += 1;
  if (holders === 1) holdEntry();
  let released = false;
  return () => {
    if (released) return;
    released = true;
    holders -= 1;
    if (holders === 0 && current) releaseOverlayEntry(current);
  };
};

const holdEntry = () => {
  if (current?.idle && !current.closed && routerIndex() === current.index) {
    clearTimeout(current.cleanup);
    current.idle = false;
    return;
  }
  clearTimeout(current?.cleanup);
  ids += 1;
  current = { id: ids, pushed: false, closed: false, idle: false };
  enqueue('push', current);
};

const enqueue = (kind: Operation['kind'], entry: OverlayEntry) => {
  queue.push({ kind, entry });
  processQueue();
};

const processQueue = () => {
  while (!backInFlight && queue.length > 0) {
    const [{ kind, entry }, ...rest] = queue;
    queue = rest;
    if (kind === 'push') pushEntry(entry);
    else stepOff(entry);
  }
};

const pushEntry = (entry: OverlayEntry) => {
  if (entry.closed) return;
  entry.index = routerIndex();
  entry.href = location.href;
  history.pushState({ ...historyState(), [OVERLAY_KEY]: entry.id }, '', location.href);
  entry.pushed = true;
};

/** Only while the person is still on the screen that the overlay lay over. */
const stepOff = (entry: OverlayEntry) => {
  if (!entry.pushed || routerIndex() !== entry.index) return;
  if (location.href !== entry.href) addressToRestore = location.href;
  startBack();
};

const startBack = () => {
  backInFlight = true;
  guard = setTimeout(finishBack, BACK_GUARD_MS);
  history.back();
};

const finishBack = () => {
  clearTimeout(guard);
  backInFlight = false;
  if (addressToRestore) history.replaceState(history.state, '', addressToRestore);
  addressToRestore = undefined;
  processQueue();
};

const releaseOverlayEntry = (entry: OverlayEntry, delay = 0) => {
  entry.idle = true;
  entry.cleanup = setTimeout(() => {
    if (current !== entry) return;
    if (isNavigating()) return releaseOverlayEntry(entry, RETRY_MS);
    entry.closed = true;
    current = undefined;
    enqueue('back', entry);
  }, delay);
};

const onOverlayPopState = ({ state }: PopStateEvent) => {
  const overlay = (state as HistoryState)?.[OVERLAY_KEY];
  if (skipNextPop) {
    skipNextPop = false;
  } else if (backInFlight) {
    finishBack();
  } else if (!current || current.closed) {
    if (overlay !== undefined) dropStrayEntry();
  } else if (overlay !== current.id) {
    backPressed(current);
  }
};

const backPressed = (entry: OverlayEntry) => {
  if (entry.idle) {
    clearTimeout(entry.cleanup);
    current = undefined;
    return;
  }
  pushEntry(entry);
  dismissTop();
};

/** Forward led into the entry of an overlay that has long gone. */
const dropStrayEntry = (delay = 0) => {
  setTimeout(() => {
    if (isNavigating()) return dropStrayEntry(RETRY_MS);
    if (!current && !backInFlight && historyState()?.[OVERLAY_KEY] !== undefined) startBack();
  }, delay);
};

/** Leaves the screen together with what lies over it. */
export const closeOverlayViaHistory = () => {
  if (!current?.pushed) {
    history.back();
    return;
  }
  clearTimeout(current.cleanup);
  current.closed = true;
  current = undefined;
  skipNextPop = true;
  setTimeout(() => (skipNextPop = false), SKIP_MS);
  history.go(-2);
};
