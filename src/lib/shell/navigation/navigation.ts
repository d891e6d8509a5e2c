/** Steps through the app: how deep the person is, and how each screen goes back. */
import { goto } from '$app/navigation';
import { closeOverlayViaHistory, keepOverlayMark } from '../overlay/overlayHistory.ts';
import { keepScrollForNextNavigation } from '../pageMemory/scrollMemory.ts';

/** What the router tells of a navigation. */
export interface NavigationStep {
  readonly type: string;
  readonly delta?: number;
  readonly from?: { readonly url: URL } | null;
  readonly to?: { readonly url: URL } | null;
}

/** How many screens of this app lie behind the current one. */
let depth = 0;
let replacementPending = false;
let justArrived = false;

export const navigationDepth = () => depth;

export const isSameUrlNavigation = ({ type, from, to }: NavigationStep) =>
  (type === 'link' || type === 'form') && !!from && !!to && from.url.href === to.url.href;

export const nextHistoryDepth = (step: NavigationStep): number => {
  if (step.type === 'enter') return 0;
  if (step.type === 'popstate') return Math.max(0, depth + (step.delta ?? 0));
  return replacementPending || isSameUrlNavigation(step) ? depth : depth + 1;
};

export const recordNavigationDepth = (step: NavigationStep) => {
  depth = nextHistoryDepth(step);
  replacementPending = false;
};

/** Told of each navigation before its screen opens. */
export const noteArrival = ({ type }: NavigationStep) => {
  justArrived = type !== 'popstate';
};

/** Whether a tap has led to the screen that opens now, and not a lock, a reload or the way back. */
export const takeArrival = () => {
  const arrived = justArrived;
  justArrived = false;
  return arrived;
};

interface ReplaceOptions {
  readonly noScroll?: boolean;
  readonly keepFocus?: boolean;
}

/** Puts another screen in the place of this one. */
export const replaceRoute = async (url: string, options: ReplaceOptions = {}) => {
  replacementPending = true;
  const { noScroll = false, keepFocus = false } = options;
  if (noScroll) keepScrollForNextNavigation(url);
  try {
    await goto(url, { replace: true, reset: !noScroll && !keepFocus });
    keepOverlayMark();
  } finally {
    // A refused navigation is never recorded; the next one must count again.
    replacementPending = false;
  }
};

/** `path` is where to go when this screen was the first of the app. */
export const navigateBackOr = (path: string) => {
  if (depth > 0) closeOverlayViaHistory();
  else void replaceRoute(path);
};

const nextFrame = () => new Promise(requestAnimationFrame);

export const navigateBackAndSettle = async (path: string) => {
  if (depth === 0) return replaceRoute(path);
  const { href } = location;
  closeOverlayViaHistory();
  for (let frame = 0; frame < 90 && location.href === href; frame += 1) await nextFrame();
  await nextFrame();
  await nextFrame();
};

/** Only such a click opens a screen here; the others open a new tab or a menu. */
export const isPlainClick = ({ button, metaKey, ctrlKey, shiftKey, altKey }: MouseEvent) =>
  button === 0 && !metaKey && !ctrlKey && !shiftKey && !altKey;
