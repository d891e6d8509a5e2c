/** Where the keyboard's focus goes when screens change or things disappear. */
import { inActiveDoor, OUTSIDE_INACTIVE_DOOR } from '../motion/arrival.ts';
import { SCROLL_REGION } from './scrollRegion.ts';

const FOCUSABLE_SELECTOR =
  'a[href], button:not([disabled]), input:not([disabled]):not([type="hidden"]), select:not([disabled]), textarea:not([disabled]), [contenteditable="true"], [tabindex]:not([tabindex="-1"])';

export const isFocusable = (element: HTMLElement) =>
  element.tabIndex >= 0 &&
  element.getAttribute('aria-disabled') !== 'true' &&
  !element.closest('[hidden], [aria-hidden="true"]') &&
  element.getClientRects().length > 0;

export const focusablesIn = (container: Element) =>
  [...container.querySelectorAll<HTMLElement>(FOCUSABLE_SELECTOR)].filter(isFocusable);

export const firstFocusableIn = (container: Element): HTMLElement | undefined =>
  focusablesIn(container)[0];

/** Also takes headings, which a person can't reach by themselves. */
export const moveFocusTo = (
  element: HTMLElement | null | undefined,
  options: FocusOptions = { preventScroll: true },
) => {
  if (!element?.isConnected || !inActiveDoor(element) || element.closest('[inert], [hidden]')) {
    return;
  }
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) element.tabIndex = -1;
  if (element.matches(`h1, h2, h3, ${SCROLL_REGION}`)) element.dataset.arrivalFocus = '';
  element.focus(options);
};

export const focusScreenHeading = (region: HTMLElement | null, hasOpenTrap: boolean) => {
  const { activeElement } = document;
  const restsInside =
    activeElement !== null &&
    activeElement !== document.body &&
    region?.contains(activeElement) &&
    inActiveDoor(activeElement);
  if (!region || hasOpenTrap || restsInside) return;
  moveFocusTo(region.querySelector<HTMLElement>(`h1${OUTSIDE_INACTIVE_DOOR}`) ?? region);
};

/** Call it before an element goes, and the result once it has gone. */
export const prepareFocusAfterRemoval = (element: HTMLElement, selector: string) => {
  const container = element.closest(`.screen, .gate, ${SCROLL_REGION}`);
  const items = [...(container?.querySelectorAll<HTMLElement>(selector) ?? [])];
  const own = items.findIndex((item) => item.contains(element));
  const next = own < 0 ? undefined : items[own + 1];
  const heading = [...(container?.querySelectorAll<HTMLElement>('h1, h2') ?? [])].findLast(
    (candidate) => candidate.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  const hadFocus = document.activeElement === element;
  return () => {
    const { activeElement } = document;
    const isLost = activeElement === document.body || activeElement === element;
    if (hadFocus && isLost) moveFocusTo(next?.isConnected ? next : heading);
  };
};

/**
 * For a form that rests while it saves, and whose controls give way to others: the keyboard goes on
 * where it was, or close by.
 */
export const keepFocusInside = (form: HTMLElement) => {
  let place: { control: HTMLElement; group: HTMLElement; index: number } | undefined;
  let hasRested = false;
  const remember = (event: FocusEvent) => {
    const control = event.target as HTMLElement;
    const group = control.closest<HTMLElement>('[role="group"]') ?? form;
    place = { control, group, index: focusablesIn(group).indexOf(control) };
  };
  /** When several forms rest together, the keyboard goes back to the form it was in. */
  const forget = ({ relatedTarget }: FocusEvent) => {
    const next = relatedTarget as Node | null;
    if (next && !form.contains(next) && !next.contains(form)) place = undefined;
  };
  const bringBack = () => {
    if (form.matches(':disabled')) {
      hasRested = true;
      return;
    }
    const { activeElement } = document;
    // A sheet that has only just opened takes the focus itself while its form rests.
    const isLost = activeElement === document.body || (hasRested && activeElement?.contains(form));
    hasRested = false;
    if (!place || !isLost) return;
    const { control, group, index } = place;
    const left = focusablesIn(group);
    const nearest = left.at(Math.min(index, left.length - 1));
    moveFocusTo(left.includes(control) ? control : (nearest ?? group));
  };
  const observer = new MutationObserver(() => requestAnimationFrame(bringBack));
  observer.observe(form, { subtree: true, childList: true, attributeFilter: ['disabled'] });
  form.addEventListener('focusin', remember);
  form.addEventListener('focusout', forget);
  return () => {
    observer.disconnect();
    form.removeEventListener('focusin', remember);
    form.removeEventListener('focusout', forget);
  };
};

/** Keeps Tab inside the regions. */
export const cycleFocusWithin = (regions: readonly Element[], event: KeyboardEvent) => {
  const controls = regions.flatMap(focusablesIn);
  // Text without any control is scrolled by keys from where the focus is.
  if (controls.length === 0) return event.preventDefault();
  const [first, last] = [controls[0], controls.at(-1)!];
  const focused = document.activeElement as HTMLElement | null;
  const isListed = focused !== null && controls.includes(focused);
  const leaves = focused === (event.shiftKey ? first : last);
  if (isListed && !leaves) return;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
};
