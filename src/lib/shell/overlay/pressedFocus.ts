/**
 * A button that rests while its press takes effect loses the keyboard's focus, and so does one that
 * goes with what it did. The keyboard then goes on from the button, or from the nearest control.
 */
import { on } from 'svelte/events';
import { focusablesIn, moveFocusTo } from './focus.ts';
import { isInReach } from './withdrawal.ts';

const SURROUNDINGS = '[data-app-savebar], [data-sheet], .screen, .gate';

/** `onEnd`: there is nothing left to keep. */
const watch = (button: HTMLElement, onEnd: () => void) => {
  const surroundings = button.closest(SURROUNDINGS);
  const controls = surroundings ? focusablesIn(surroundings) : [];
  const index = controls.indexOf(button);
  const nearest = [...controls.slice(index), ...controls.slice(0, index).reverse()];

  let frame = 0;
  /** Whoever knows a better place has taken the focus there by then. */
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
  /** Also forgets it: what it knows of a screen must not outlast a lock. */
  const stop = () => {
    stopWatching?.();
    stopWatching = undefined;
  };
  /**
   * Keys don't count their clicks. A screen reader's press has a counted one, but no pointer goes down
   * before it (Firefox), or its way down isn't counted (Chromium).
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
