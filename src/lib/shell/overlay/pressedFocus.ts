/**
 * A button that rests while its press takes effect loses the keyboard's focus, and so does one that
 * goes with what it did. The keyboard then goes on from the button, or from the nearest control.
 */
import { on } from 'svelte/events';
import { focusablesIn, moveFocusTo } from './focus.ts';
import { isInReach } from './withdrawal.ts';

const SURROUNDINGS = '[data-app-savebar], [data-sheet], .screen, .gate';

/** `onEnd` is called when there is no focus left to keep. */
const watch = (button: HTMLElement, onEnd: () => void) => {
  const surroundings = button.closest(SURROUNDINGS);
  const controls = surroundings ? focusablesIn(surroundings) : [];
  const index = controls.indexOf(button);
  const nearest = [...controls.slice(index), ...controls.slice(0, index).reverse()];

  let frame = 0;
  /** Two frames later: code that knows a better place has moved the focus there by then. */
  const later = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => (frame = requestAnimationFrame(look)));
  };
  const observer = new MutationObserver(later);
  const look = () => {
    const { activeElement } = document;
    if (activeElement === button) return;
    if (activeElement !== document.body || !surroundings?.isConnected) return onEnd();
    const isResting = button.isConnected && button.matches(':disabled');
    if (!isResting) moveFocusTo(nearest.find(isInReach), {});
  };
  observer.observe(document.body, {
    subtree: true,
    childList: true,
    attributeFilter: ['disabled'],
  });
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
};

export const keepPressedFocus = (page: Document) => {
  let stopWatching: (() => void) | undefined;
  /** Also drops what `watch` holds of a screen: it must not outlast a lock. */
  const stop = () => {
    stopWatching?.();
    stopWatching = undefined;
  };
  /**
   * Whether the last press was made by hand, and not by keys or a screen reader. Clicks by keys have the
   * count 0. A screen reader's click has a higher count, but either no pointer goes down before it (seen in
   * Firefox, December 2026), or its way down has the count 0 (seen in Chromium, December 2026).
   */
  let isByHand = false;
  const stops = [
    on(
      page,
      'click',
      ({ detail, target }) => {
        const counts = detail === 0 || !isByHand;
        isByHand = false;
        const button = counts && (target as Element).closest<HTMLElement>('button');
        if (!button || button !== page.activeElement) return;
        stop();
        stopWatching = watch(button, stop);
      },
      { capture: true },
    ),
    on(
      page,
      'pointerdown',
      () => {
        isByHand = true;
        stop();
      },
      { capture: true },
    ),
    on(page, 'mousedown', ({ detail }) => (isByHand &&= detail > 0), { capture: true }),
    on(page, 'keydown', ({ key }) => key === 'Tab' && stop(), { capture: true }),
  ];
  return () => [...stops, stop].forEach((end) => end());
};
