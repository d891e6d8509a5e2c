/** Keeps the keyboard inside the topmost overlay; Escape and Back close that one first. */
import { cycleFocusWithin, isFocusable } from './focus.ts';
import { pushOverlayHistoryEntry } from './overlayHistory.ts';

type Dismiss = () => void;

interface NestedRegion {
  readonly region: Element;
  readonly dismiss: Dismiss;
}

interface FocusTrap {
  readonly container: Element;
  readonly dismiss?: Dismiss;
  regions: Element[];
  nested: NestedRegion[];
}

let traps: FocusTrap[] = [];

export const hasFocusTrap = () => traps.length > 0;

export const dismissTopFocusTrap = (): boolean => {
  const top = traps.at(-1);
  if (!top) return false;
  (top.nested.at(-1)?.dismiss ?? top.dismiss)?.();
  return true;
};

const onKey = (event: KeyboardEvent) => {
  const top = traps.at(-1);
  if (!top) return;
  if (event.key === 'Escape') {
    event.preventDefault();
    event.stopImmediatePropagation();
    dismissTopFocusTrap();
  } else if (event.key === 'Tab' && !top.container.matches('[inert]')) {
    // One that is closing holds nobody back.
    cycleFocusWithin(top.regions, event);
  }
};

const once = (release: () => void) => {
  let released = false;
  return () => {
    if (!released) release();
    released = true;
  };
};

interface TrapOptions {
  /** Whether Back closes it, too. */
  readonly entry?: boolean;
  readonly dismiss?: Dismiss;
}

export const trapFocus = (container: Element, { entry = true, dismiss }: TrapOptions = {}) => {
  const releaseEntry = entry ? pushOverlayHistoryEntry(dismissTopFocusTrap) : undefined;
  const trap: FocusTrap = { container, dismiss, regions: [container], nested: [] };
  if (traps.length === 0) addEventListener('keydown', onKey, true);
  traps = [...traps, trap];
  return once(() => {
    releaseEntry?.();
    traps = traps.filter((open) => open !== trap);
    if (traps.length === 0) removeEventListener('keydown', onKey, true);
  });
};

interface NestedOptions {
  readonly restoreFocus?: HTMLElement | null;
  readonly dismiss?: Dismiss;
}

/** For a picker inside a sheet: `element` tells which overlay it belongs to. */
export const trapNestedFocus = (
  element: Element,
  region: Element,
  { restoreFocus, dismiss }: NestedOptions = {},
) => {
  const close = () => {
    if (restoreFocus?.isConnected && isFocusable(restoreFocus)) restoreFocus.focus();
    dismiss?.();
  };
  const outer = traps.findLast(({ container }) => container.contains(element));
  if (!outer) return trapFocus(region, { dismiss: close });
  const nested = { region, dismiss: close };
  outer.regions = [...outer.regions, region];
  outer.nested = [...outer.nested, nested];
  const releaseEntry = pushOverlayHistoryEntry(dismissTopFocusTrap);
  return once(() => {
    releaseEntry();
    outer.regions = outer.regions.filter((known) => known !== region);
    outer.nested = outer.nested.filter((known) => known !== nested);
  });
};
