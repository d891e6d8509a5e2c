/** Takes the app behind an overlay out of reach and out of attention. */
import { focusablesIn, focusScreenHeading, isFocusable } from './focus.ts';
import { createCover, whenFullyOpaque } from './covers.ts';
import { findScrollRegion } from './scrollRegion.ts';

const APP_ROOT = '[data-app-root]';
const SAVE_BAR = '[data-app-savebar]';
/** Messages lie above every overlay, and may offer to undo what was done in it. */
const TOASTS = '[data-toasts]';

/** How many overlays hold each element. */
const held = new Map<HTMLElement, number>();
let scrollLocks = 0;
let overflowBefore = '';

interface WithdrawOptions {
  /** These stay in reach. */
  readonly keep?: readonly Element[];
  /** False: out of reach, but looking as before. */
  readonly withdraw?: boolean;
  /** The layer that hides the background once it is opaque. */
  readonly scrim?: Element;
}

const hold = (element: HTMLElement) => {
  const count = held.get(element) ?? 0;
  if (count === 0 && element.inert) return false;
  element.inert = true;
  held.set(element, count + 1);
  return true;
};

const letGo = (element: HTMLElement) => {
  const count = (held.get(element) ?? 1) - 1;
  if (count > 0) {
    held.set(element, count);
    return;
  }
  held.delete(element);
  element.inert = false;
  element.classList.remove('is-withdrawn');
};

const lockScrolling = () => {
  const region = findScrollRegion();
  if (!region) return () => {};
  if (scrollLocks === 0) {
    overflowBefore = region.style.overflow;
    // The scrollbar goes; its place stays, so that nothing shifts.
    if (region.offsetWidth > region.clientWidth) region.style.scrollbarGutter = 'stable';
  }
  scrollLocks += 1;
  region.style.overflow = 'hidden';
  return () => {
    scrollLocks -= 1;
    if (scrollLocks > 0) return;
    region.style.overflow = overflowBefore;
    region.style.scrollbarGutter = '';
  };
};

/** Never a message: Enter would undo something else there. */
export const isInReach = (control: HTMLElement) =>
  control.isConnected && isFocusable(control) && !control.closest(`[inert], ${TOASTS}`);

/** One for each overlay, the topmost last. */
let waysBack: (() => void)[] = [];

/**
 * To the focused control, else the next one that is still there, else the nearest before it. If
 * nothing is left of the layer it lay in, the overlay below knows the way on. On another screen, or
 * when nothing had the focus, one starts at the heading.
 */
const rememberFocus = (root: Element | null, overlay: Element) => {
  const focused = document.activeElement as HTMLElement | null;
  const controls = root ? focusablesIn(root).filter(isInReach) : [];
  const index = focused ? controls.indexOf(focused) : -1;
  const candidates =
    index < 0 ? [] : [...controls.slice(index), ...controls.slice(0, index).reverse()];
  const screen = focused?.closest('.screen');
  const below = waysBack.at(-1);
  const goBack = () => {
    const { activeElement } = document;
    const isLost = activeElement === document.body || overlay.contains(activeElement);
    if (!isLost) return;
    const target = candidates.find(isInReach);
    if (screen && !screen.isConnected) focusScreenHeading(findScrollRegion(), false);
    else if (target) target.focus({ preventScroll: true });
    else if (below) below();
    else focusScreenHeading(findScrollRegion(), false);
  };
  waysBack = [...waysBack, goBack];
  return () => {
    waysBack = waysBack.filter((way) => way !== goBack);
    queueMicrotask(goBack);
  };
};

export const withdrawBackground = (
  overlay: Element,
  { keep = [], withdraw = true, scrim = overlay }: WithdrawOptions = {},
) => {
  const root = document.querySelector(APP_ROOT);
  const restoreFocus = rememberFocus(root, overlay);
  const staysInReach = (element: Element) =>
    [overlay, ...keep].some((kept) => element.contains(kept));
  const candidates = root ? [...root.children, ...root.querySelectorAll(SAVE_BAR)] : [];
  const withdrawn = (candidates as HTMLElement[]).filter(
    (element) => !element.matches(TOASTS) && !staysInReach(element) && hold(element),
  );

  const frame = withdraw
    ? requestAnimationFrame(() =>
        withdrawn.forEach((element) => element.classList.add('is-withdrawn')),
      )
    : 0;
  const cover = createCover(withdrawn);
  const stopWaiting = whenFullyOpaque(scrim, () => cover.cover());
  const unlockScrolling = lockScrolling();

  const uncover = () => {
    stopWaiting();
    cover.uncover();
  };
  let released = false;
  const release = () => {
    if (released) return;
    released = true;
    uncover();
    cancelAnimationFrame(frame);
    withdrawn.forEach(letGo);
    unlockScrolling();
    restoreFocus();
  };

  return Object.assign(release, {
    uncover,
    /** The overlay begins to go: the background comes back into view, but not yet into reach. */
    recede() {
      uncover();
      cancelAnimationFrame(frame);
      withdrawn
        .filter((element) => held.get(element) === 1)
        .forEach((element) => element.classList.remove('is-withdrawn'));
    },
  });
};

/** Nothing on the screen may clip an overlay or lie above it, but the app's messages do. */
export const portalToAppRoot = (element: HTMLElement): (() => void) => {
  const root = document.querySelector(APP_ROOT);
  if (!root) return () => {};
  const scrolled = [element, ...element.querySelectorAll('*')]
    .filter(({ scrollTop, scrollLeft }) => scrollTop > 0 || scrollLeft > 0)
    .map((part) => [part, part.scrollTop, part.scrollLeft] as const);
  root.append(element);
  for (const [part, top, left] of scrolled)
    Object.assign(part, { scrollTop: top, scrollLeft: left });
  return () => element.remove();
};
