/** Rows, chips and tiles of a list that come, go and change places. */
import { inActiveDoor, pageJustChanged } from './arrival.ts';
import { directed } from './directed.ts';
import { transitionEasing } from './easing.ts';
import { revealHeight, slideDownReveal, type RevealHeightParams } from './heights.ts';
import { EASE_OUT_CURVE, fastDuration, getMotionDuration, isMotionReduced } from './tokens.ts';
import { AT_ONCE, fadeTransition } from './transitions.ts';
import type { TransitionConfig } from 'svelte/transition';

/** Taller ones grow instead of sliding down. */
const MAX_CLIP_REVEAL_HEIGHT = 400;
const TILE_FADE_START = 0.35;
const TILE_MOVE_WINDOW_MS = 50;
const STILL_PX = 1;

interface TileMove {
  /** Where the tile is now, and where it was. */
  readonly slot?: DOMRect;
  readonly from?: DOMRect;
}

let lastMove: TileMove = {};
let movedAt = -Infinity;

/** The tile of what is going on now changes its place; the list shows it as one move. */
export const noteLiveTileMove = (move: TileMove, time = performance.now()) => {
  lastMove = move;
  movedAt = time;
};
export const tileMoveRecent = () => performance.now() - movedAt < TILE_MOVE_WINDOW_MS;

const verticalOverlap = (a: DOMRect, b: DOMRect) =>
  Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);

export const overlapsSlot = (element: Element, slot: DOMRect | undefined) => {
  if (!slot) return false;
  const box = element.getBoundingClientRect();
  return verticalOverlap(box, slot) > Math.min(box.height, slot.height) / 2;
};

export const tileMoveIn = (element: Element, from: DOMRect | undefined): TransitionConfig => {
  const box = element.getBoundingClientRect();
  const dx = from ? from.left - box.left : 0;
  const dy = from ? from.top - box.top : 0;
  const moves = Math.abs(dx) >= STILL_PX || Math.abs(dy) >= STILL_PX;
  return {
    duration: getMotionDuration('--dur-slow'),
    easing: transitionEasing,
    css: (t, u) => `opacity: ${t};${moves ? ` translate: ${u * dx}px ${u * dy}px` : ''}`,
  };
};

const pinnedAt = ({ top, left, width, height }: DOMRect) => ({
  position: 'fixed',
  top: `${top}px`,
  left: `${left}px`,
  width: `${width}px`,
  height: `${height}px`,
  margin: '0',
  'z-index': '2',
  'pointer-events': 'none',
});

/** Fades where it stood, out of everybody's way. */
export const ghostFade = (place: DOMRect): TransitionConfig => {
  const pinned = Object.entries(pinnedAt(place)).map((declaration) => declaration.join(': '));
  const fade = fadeTransition(getMotionDuration('--dur-slow'));
  return { ...fade, css: (t, u) => [...pinned, fade.css!(t, u)].join('; ') };
};

const ownStyles = new WeakMap<HTMLElement, string>();

/** An element that leaves gives its place away at once, and is marked until it has gone. */
export const leaveFlow = (element: HTMLElement, styles: Readonly<Record<string, string>>) => {
  if (!ownStyles.has(element)) ownStyles.set(element, element.style.cssText);
  for (const [property, value] of Object.entries(styles))
    element.style.setProperty(property, value);
  element.dataset.leaving = '';
};

/** The element was sent away, and is wanted again before it has gone. */
export const returnToFlow = (element: HTMLElement) => {
  const own = ownStyles.get(element);
  if (own === undefined) return;
  element.style.cssText = own;
  ownStyles.delete(element);
  delete element.dataset.leaving;
};

/** Old shapes of items that have changed theirs. */
const clones = new WeakSet<Element>();

const siblingsOf = (element: Element) =>
  [...(element.parentElement?.children ?? [])].filter(
    (child): child is HTMLElement =>
      child !== element && child instanceof HTMLElement && !clones.has(child),
  );

const isInFlow = (element: Element) => !/absolute|fixed/.test(getComputedStyle(element).position);

const sharesRowWithSibling = (element: Element) => {
  const box = element.getBoundingClientRect();
  return (
    box.height > 0 &&
    siblingsOf(element).some(
      (sibling) =>
        isInFlow(sibling) && verticalOverlap(box, sibling.getBoundingClientRect()) > box.height / 2,
    )
  );
};

export const hasSiblingBelowMiddle = (element: Element) => {
  const { top, height } = element.getBoundingClientRect();
  const middle = top + height / 2;
  return (
    height > 0 &&
    siblingsOf(element).some((sibling) => sibling.getBoundingClientRect().top > middle)
  );
};

interface ListItemParams extends RevealHeightParams {
  /** Delay in ms of the entrance. */
  readonly after?: number;
}

/** For rows, chips and tiles: each finds its own way in and out. */
export const transitionListItem = directed(
  (element: HTMLElement, params: ListItemParams) => (leaving, change) => {
    if (!leaving) returnToFlow(element);
    if (isMotionReduced() || params.skip) return AT_ONCE;
    if (pageJustChanged() && !takeExitMark(element, leaving)) return AT_ONCE;
    // The item fades in together with the whole list, and takes its room at once.
    if (!leaving && element.closest('[data-gate-revealing]')) return AT_ONCE;
    if (!leaving) change(() => element.style.setProperty('--tile-index', '0'));

    if (element.hasAttribute('data-live-tile') && tileMoveRecent()) {
      if (leaving) return lastMove.slot ? ghostFade(lastMove.slot) : AT_ONCE;
      if (overlapsSlot(element, lastMove.slot)) return tileMoveIn(element, lastMove.from);
    }
    if (!sharesRowWithSibling(element)) return transitionRow(element, params, leaving);
    return hasSiblingBelowMiddle(element)
      ? fadeAmongOthers(element, leaving)
      : collapseSideways(element);
  },
);

/** Right after a change of screen only what the person sent away is seen to go. */
const takeExitMark = (element: Element, leaving: boolean) => {
  const isMarked = leaving && element.hasAttribute('data-intentional-tile-exit');
  if (isMarked) element.removeAttribute('data-intentional-tile-exit');
  return isMarked;
};

const transitionRow = (element: Element, params: ListItemParams, leaving: boolean) => {
  const { height } = element.getBoundingClientRect();
  if (!leaving && height <= MAX_CLIP_REVEAL_HEIGHT) return slideDownReveal(element, params);
  const reveal = revealHeight(element, params, { fadeEdges: leaving });
  return reveal.duration ? { ...reveal, duration: getMotionDuration('--dur-slow') } : reveal;
};

const collapseSideways = (element: Element): TransitionConfig => {
  const { width, height } = element.getBoundingClientRect();
  const style = getComputedStyle(element);
  const [left, right] = [parseFloat(style.paddingLeft), parseFloat(style.paddingRight)];
  const parent = element.parentElement;
  const gap = parent ? parseFloat(getComputedStyle(parent).columnGap) || 0 : 0;
  const opacity = (t: number) => Math.max(0, (t - TILE_FADE_START) / (1 - TILE_FADE_START));
  return {
    duration: getMotionDuration('--dur-slow'),
    easing: transitionEasing,
    css: (t, u) =>
      `overflow: hidden; min-width: 0; height: ${height}px; flex-basis: ${t * width}px;
      opacity: ${opacity(t)}; padding-inline: ${t * left}px ${t * right}px;
      ${t < 1 ? 'border-inline-width: 0;' : ''} margin-inline-start: ${-u * gap}px`,
  };
};

/** In a row that wraps, the others make room for the element, or close the gap that it leaves. */
const fadeAmongOthers = (element: HTMLElement, leaving: boolean): TransitionConfig => {
  const duration = getMotionDuration('--dur-slow');
  const place = element.getBoundingClientRect();
  slideSiblings(element, leaving, duration);
  // At once: the others set off from where they stood with it.
  if (leaving) leaveFlow(element, pinnedAt(place));
  return fadeTransition(duration);
};

const slideSiblings = (element: HTMLElement, leaving: boolean, duration: number) => {
  const parent = element.parentElement!;
  const siblings = siblingsOf(element);
  const measure = () => ({
    boxes: siblings.map((sibling) => sibling.getBoundingClientRect()),
    height: parent.getBoundingClientRect().height,
  });
  const present = measure();
  const { display } = element.style;
  element.style.display = 'none';
  const absent = measure();
  element.style.display = display;
  const [before, after] = leaving ? [present, absent] : [absent, present];

  const timing = { duration, easing: EASE_OUT_CURVE };
  siblings.forEach((sibling, index) => {
    const [from, to] = [before.boxes[index], after.boxes[index]];
    const resized =
      Math.abs(from.width - to.width) >= STILL_PX || Math.abs(from.height - to.height) >= STILL_PX;
    const [dx, dy] = [from.left - to.left, from.top - to.top];
    if (resized) morphSiblingClone(sibling, from, to, parent, timing);
    else if (Math.abs(dx) >= STILL_PX || Math.abs(dy) >= STILL_PX) {
      sibling.animate(
        { transform: [`translate(${dx}px, ${dy}px)`, 'none'] },
        // Another one may leave at the same time.
        { ...timing, composite: 'add' },
      );
    }
  });
  const change = before.height - after.height;
  if (Math.abs(change) >= STILL_PX) {
    parent.animate({ marginBottom: [`${change}px`, '0px'] }, { ...timing, composite: 'add' });
  }
};

/** The old shape moves over, and the new one appears in its place. */
const HANDOVER = 0.6;

const bareClone = (element: HTMLElement) => {
  const clone = element.cloneNode(true) as HTMLElement;
  for (const part of [clone, ...clone.querySelectorAll<HTMLElement>('*')]) {
    for (const { name } of [...part.attributes]) {
      if (name.startsWith('data-') || name === 'id' || name === 'href') part.removeAttribute(name);
    }
  }
  clone.setAttribute('aria-hidden', 'true');
  clone.inert = true;
  return clone;
};

const morphSiblingClone = (
  sibling: HTMLElement,
  from: DOMRect,
  to: DOMRect,
  parent: HTMLElement,
  timing: KeyframeAnimationOptions,
) => {
  const { duration } = timing;
  const origin = parent.getBoundingClientRect();
  const boxAt = ({ top, left, width, height }: DOMRect) => ({
    top: `${top - origin.top - parent.clientTop}px`,
    left: `${left - origin.left - parent.clientLeft}px`,
    width: `${width}px`,
    height: `${height}px`,
  });
  const positioned = (element: Element) => {
    const { position } = getComputedStyle(element);
    return position === 'static' ? 'relative' : position;
  };
  const held = { position: positioned(parent) };
  parent.animate([held, held], { duration });

  const clone = bareClone(sibling);
  clones.add(clone);
  Object.assign(clone.style, {
    position: 'absolute',
    margin: '0',
    minHeight: '0',
    pointerEvents: 'none',
    zIndex: '1',
    animation: 'none',
    transition: 'none',
  });
  parent.append(clone);
  const move = clone.animate([boxAt(from), { ...boxAt(to), offset: HANDOVER }, boxAt(to)], {
    ...timing,
    fill: 'forwards',
  });
  const hidden = { position: positioned(sibling), zIndex: '2', opacity: 0 };
  sibling.animate([hidden, { ...hidden, offset: HANDOVER }, { ...hidden, opacity: 1 }], {
    duration,
  });
  const remove = () => clone.remove();
  move.finished.then(remove, remove);
};

/** An `out:` alone is told of its first leaving only: when it comes back, or goes again, "inert" says so. */
const followInert = (element: HTMLElement, leave: () => void) => {
  const follow = () => {
    if (!element.inert) returnToFlow(element);
    else if (!ownStyles.has(element)) leave();
  };
  new MutationObserver(follow).observe(element, { attributeFilter: ['inert'] });
};

/** Its successor takes its place while it fades. */
export const fadeOutOfFlow = directed(
  (element: HTMLElement, { instant }: { readonly instant?: boolean }) =>
    (leaving, change) => {
      // Not even measured: the browser would have to lay out the whole new screen in the middle of drawing
      // it.
      if (instant) return AT_ONCE;
      if (leaving) {
        const width = `${element.getBoundingClientRect().width}px`;
        // The element is inert already; "pointer-events" would have everything in it styled once more.
        const leave = () => leaveFlow(element, { width, position: 'absolute', 'z-index': '-1' });
        change(leave);
        followInert(element, leave);
      } else returnToFlow(element);
      return fadeTransition(inActiveDoor(element) ? fastDuration() : 0);
    },
);
