/**
 * While the whole page is animated as one picture, taps meet the picture and not what it shows.
 * The last of them is made again once the page is back.
 */

/** A finger is never quite still: up to here it taps, beyond it drags. */
const TAP_SLOP_PX = 10;

const TAP_TARGETS = [
  ...['button', 'a[href]', 'input', 'select', 'textarea', 'summary', 'label'],
  ...['button', 'radio', 'switch', 'tab', 'checkbox', 'menuitem', 'option'].map(
    (role) => `[role='${role}']`,
  ),
].join();

export interface Place {
  readonly x: number;
  readonly y: number;
}

export const isDragged = (from: Place, { x, y }: Place) =>
  Math.hypot(x - from.x, y - from.y) > TAP_SLOP_PX;

const tapAt = ({ x, y }: Place) => {
  const element = document.elementFromPoint(x, y);
  const control = element?.closest<HTMLElement>(TAP_TARGETS);
  if (control) {
    control.focus({ preventScroll: true });
    control.click();
  } else {
    const place = { clientX: x, clientY: y, view: window };
    element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...place }));
  }
};

/**
 * Call it as the animation begins, and `finish` when it has ended. `takeTap` hears of each tap at once;
 * one that it has dealt with is not made again.
 */
export const replayTapAfterGesture = (takeTap: (place: Place) => boolean = () => false) => {
  const address = location.href;
  const listeners = new AbortController();
  let down: PointerEvent | undefined;
  let lastTap: Place | undefined;
  let finishing = false;

  const complete = () => {
    listeners.abort();
    if (lastTap && location.href === address) tapAt(lastTap);
  };
  const lift = () => {
    down = undefined;
    if (finishing) complete();
  };
  const listen = (type: 'down' | 'move' | 'up' | 'cancel', hear: (event: PointerEvent) => void) =>
    document.addEventListener(`pointer${type}`, hear, { capture: true, signal: listeners.signal });

  listen('down', (event) => {
    // What meets a part of the page has come through, and needs no second time.
    if (event.isPrimary && event.target === document.documentElement) down = event;
  });
  listen('move', (event) => {
    if (down?.pointerId === event.pointerId && isDragged(down, event)) lift();
  });
  listen('up', (event) => {
    if (down?.pointerId !== event.pointerId) return;
    if (!isDragged(down, event)) {
      const place = { x: event.x, y: event.y };
      lastTap = takeTap(place) ? undefined : place;
    }
    lift();
  });
  listen('cancel', lift);

  return {
    finish() {
      if (finishing) return;
      finishing = true;
      if (!down) complete();
    },
  };
};
