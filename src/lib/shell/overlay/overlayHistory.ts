/**
 * While something lies over the screen, the browser's Back closes it and stays on the screen. For
 * that the history gets one entry of its own, which goes again when the overlay goes.
 */
import { navigating, page } from '$app/state';
import { isNative } from '#lib/native/platform.ts';

const OVERLAY_KEY = 'tavelind:overlay';
/** Here the router numbers its entries. A copy has the same number, so it takes no notice of it. */
const ROUTER_KEY = 'sveltekit:metadata';
const BACK_GUARD_MS = 500;
const SKIP_MS = 1000;
const RETRY_MS = 50;

interface OverlayEntry {
  readonly id: number;
  readonly dismissTop: () => void;
  pushed: boolean;
  closed: boolean;
  /** No overlay holds the entry any more; a new one may take it over. */
  idle: boolean;
  /** The router's number of the screen below. */
  index?: number;
  cleanup?: ReturnType<typeof setTimeout>;
}

interface Operation {
  readonly kind: 'push' | 'back';
  readonly entry: OverlayEntry;
}

/** On its way. The screen's address may have been replaced while the overlay lay over it. */
interface StepBack {
  readonly guard: ReturnType<typeof setTimeout>;
  readonly index?: number;
  readonly address: string;
  /** Opens the screen that somebody has tapped meanwhile. */
  openNext?: () => void;
}

type HistoryState = Record<string, unknown> | null;
const overlayOf = (state: unknown) => (state as HistoryState)?.[OVERLAY_KEY];
/** The router's number of the current screen; a reload and a lock keep it. */
export const routerIndex = () => {
  const metadata = (history.state as HistoryState)?.[ROUTER_KEY];
  return (metadata as { historyIndex?: number } | undefined)?.historyIndex;
};
/** Where the person is. The entry below an overlay may still have the address of before. */
const routerAddress = () => (page.url.origin === location.origin ? page.url.href : location.href);
const isNavigating = () => navigating.to !== null;

let ids = 0;
let current: OverlayEntry | undefined;
let holders = 0;
let queue: Operation[] = [];
let skipNextPop = false;
let back: StepBack | undefined;

/** Several overlays share one entry: Back calls `dismissTop`, and the entry stands until all are gone. */
export const pushOverlayHistoryEntry = (dismissTop: () => void): (() => void) => {
  if (isNative()) return () => {};
  holders += 1;
  holdEntry(dismissTop);
  let released = false;
  return () => {
    if (released) return;
    released = true;
    holders -= 1;
    if (holders === 0 && current) releaseEntry(current);
  };
};

const holdEntry = (dismissTop: () => void) => {
  clearTimeout(current?.cleanup);
  // An overlay of the screen before may not have gone yet: its entry lies below another screen.
  if (current && (!current.pushed || current.index === routerIndex())) {
    current.idle = false;
    return;
  }
  ids += 1;
  current = { id: ids, dismissTop, pushed: false, closed: false, idle: false };
  enqueue('push', current);
};

const enqueue = (kind: Operation['kind'], entry: OverlayEntry) => {
  queue.push({ kind, entry });
  processQueue();
};

const processQueue = () => {
  while (!back && queue.length > 0) {
    const [{ kind, entry }, ...rest] = queue;
    queue = rest;
    if (kind === 'push') pushEntry(entry);
    else if (entry.pushed && entry.index === routerIndex()) stepBack();
  }
};

const pushEntry = (entry: OverlayEntry) => {
  if (entry.closed) return;
  entry.index = routerIndex();
  // A step back may have led into the entry of an overlay that has long gone: it serves again.
  markEntry(overlayOf(history.state) === undefined ? 'pushState' : 'replaceState', entry.id);
  entry.pushed = true;
};

const markEntry = (change: 'pushState' | 'replaceState', id: number) => {
  const state = { ...(history.state as HistoryState), [OVERLAY_KEY]: id };
  // The router's own pushState would give the entry a number.
  History.prototype[change].call(history, state, '', routerAddress());
};

/** With the address, the router has replaced the mark: without it, a step back or forward would end in the entry. */
export const keepOverlayMark = () => {
  if (current?.pushed && current.index === routerIndex()) markEntry('replaceState', current.id);
};

const stepBack = () => {
  const guard = setTimeout(finishBack, BACK_GUARD_MS);
  back = { guard, index: routerIndex(), address: routerAddress() };
  history.back();
};

/** The step would lead away from the next screen again. Answers whether that has to wait for it. */
export const waitForStepBack = (openNext: () => void): boolean => {
  if (back) back.openNext = openNext;
  return back !== undefined;
};

const finishBack = () => {
  const { guard, index, address, openNext } = back!;
  clearTimeout(guard);
  back = undefined;
  if (routerIndex() === index && location.href !== address) {
    History.prototype.replaceState.call(history, history.state, '', address);
  }
  processQueue();
  // The router has to hear of this step first.
  if (openNext) setTimeout(openNext);
};

const releaseEntry = (entry: OverlayEntry, delay = 0) => {
  entry.idle = true;
  entry.cleanup = setTimeout(() => {
    if (current !== entry) return;
    if (isNavigating()) return releaseEntry(entry, RETRY_MS);
    entry.closed = true;
    current = undefined;
    enqueue('back', entry);
  }, delay);
};

const onPopState = ({ state }: PopStateEvent) => {
  const overlay = overlayOf(state);
  if (skipNextPop) skipNextPop = false;
  else if (back) finishBack();
  else if (!current) {
    if (overlay !== undefined) dropStrayEntry();
  } else if (overlay !== current.id) leaveEntry(current);
};

const leaveEntry = (entry: OverlayEntry) => {
  const leftScreen = entry.index !== routerIndex();
  if (entry.idle || leftScreen) {
    clearTimeout(entry.cleanup);
    current = undefined;
    return;
  }
  pushEntry(entry);
  entry.dismissTop();
};

/** Back or Forward led into the entry of an overlay that has long gone. */
const dropStrayEntry = (delay = 0) => {
  setTimeout(() => {
    if (isNavigating()) return dropStrayEntry(RETRY_MS);
    // The screen has refused to be left, and the router goes forward to it again: Firefox takes a moment.
    const isRefused = routerAddress() !== location.href;
    if (isRefused && delay < BACK_GUARD_MS) return dropStrayEntry(BACK_GUARD_MS);
    if (!current && !back && overlayOf(history.state) !== undefined) stepBack();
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

if (typeof window !== 'undefined' && !isNative()) {
  addEventListener('popstate', onPopState);
  // The page was loaded again while something lay over the screen.
  if (overlayOf(history.state) !== undefined) stepBack();
}
