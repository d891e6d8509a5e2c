/** Rows, chips and tiles of a list that come, go and change places. */
import { inActiveDoor, pageJustChanged } from './arrival.ts';
import { transitionEasing } from './easing.ts';
import { revealHeight, slideDownReveal, type RevealHeightParams } from './heights.ts';
import { EASE_OUT_CURVE, fastDuration, getMotionDuration, isMotionReduced } from './tokens.ts';
import type { TransitionConfig } from 'svelte/transition';

/** Taller ones grow instead of sliding down. */
const MAX_CLIP_REVEAL_HEIGHT = 400;
const TILE_FADE_START = 0.35;
const TILE_MOVE_WINDOW_MS = 50;
const STILL_PX = 1;

const NOTHING: TransitionConfig = { duration: 0 };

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

/** Fades where it stood, out of everybody's way. */
export const ghostFade = ({ top, left, width, height }: DOMRect): TransitionConfig => ({
  duration: getMotionDuration('--dur-slow'),
  easing: transitionEasing,
  css: (t) =>
    `position: fixed; top: ${top}px; left: ${left}px; width: ${width}px; height: ${height}px;
    margin: 0; z-index: 2; pointer-events: none; opacity: ${t}`,
});

const siblingsOf = (element: Element) =>
  [...(element.parentElement?.children ?? [])].filter(
    (child): child is HTMLElement => child !== element && child instanceof HTMLElement,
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

interface Directed {
  readonly direction?: 'in' | 'out' | 'both';
}

type Later = (options?: Directed) => TransitionConfig;

export function transitionListItem(
  element: Element,
  params: ListItemParams | undefined,
  options: { readonly direction: 'both' },
): Later;
export function transitionListItem(
  element: Element,
  params?: ListItemParams,
  options?: Directed,
): TransitionConfig;
export function transitionListItem(
  element: Element,
  params: ListItemParams = {},
  { direction }: Directed = {},
): TransitionConfig | Later {
  if (direction === 'both') {
    return (later = {}) =>
      transitionListItem(element, params, { direction: later.direction === 'out' ? 'out' : 'in' });
  }
  const leaving = direction === 'out';
  if (isMotionReduced() || params.skip) return NOTHING;
  if (pageJustChanged() && !takeExitMark(element, leaving)) return NOTHING;
  if (!leaving) (element as HTMLElement).style.setProperty('--tile-index', '0');

  if (element.hasAttribute('data-live-tile') && tileMoveRecent()) {
    if (leaving) return lastMove.slot ? ghostFade(lastMove.slot) : NOTHING;
    if (overlapsSlot(element, lastMove.slot)) return tileMoveIn(element, lastMove.from);
  }
  if (!sharesRowWithSibling(element)) return transitionRow(element, params, leaving);
  if (hasSiblingBelowMiddle(element)) {
    const fade = ghostFade(element.getBoundingClientRect());
    slideSiblingsIntoGap(element as HTMLElement, fade.duration!);
    return fade;
  }
  return collapseSideways(element);
}

/** Right after a change of screen only what the person sent away is seen to go. */
const takeExitMark = (element: Element, leaving: boolean) => {
  const isMarked = leaving && element.hasAttribute('data-intentional-tile-exit');
  if (isMarked) element.removeAttribute('data-intentional-tile-exit');
  return isMarked;
};

const transitionRow = (element: Element, params: ListItemParams, leaving: boolean) => {
  const { height } = element.getBoundingClientRect();
  if (!leaving && height <= MAX_CLIP_REVEAL_HEIGHT) return slideDownReveal(element, params.after);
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

/** The others close the gap that the element leaves in a row that wraps. */
export const slideSiblingsIntoGap = (element: HTMLElement, duration: number) => {
  const parent = element.parentElement;
  if (!parent) return;
  const siblings = siblingsOf(element);
  const measure = () => siblings.map((sibling) => sibling.getBoundingClientRect());
  const before = measure();
  const heightBefore = parent.getBoundingClientRect().height;
  const display = element.style.display;
  element.style.display = 'none';
  const after = measure();
  const heightAfter = parent.getBoundingClientRect().height;
  element.style.display = display;

  const timing = { duration, easing: EASE_OUT_CURVE };
  siblings.forEach((sibling, index) => {
    const [from, to] = [before[index], after[index]];
    const resized =
      Math.abs(from.width - to.width) >= STILL_PX || Math.abs(from.height - to.height) >= STILL_PX;
    const [dx, dy] = [from.left - to.left, from.top - to.top];
    if (resized && duration > 0) morphSiblingClone(sibling, from, to, parent, timing);
    else if (Math.abs(dx) >= STILL_PX || Math.abs(dy) >= STILL_PX) {
      sibling.animate(
        [{ transform: `translate(${dx}px, ${dy}px)` }, { transform: 'none' }],
        timing,
      );
    }
  });
  if (heightBefore - heightAfter >= STILL_PX) {
    const margin = parseFloat(getComputedStyle(parent).marginBottom) || 0;
    const larger = margin + heightBefore - heightAfter;
    parent.animate([{ marginBottom: `${larger}px` }, { marginBottom: `${margin}px` }], timing);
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
  const origin = parent.getBoundingClientRect();
  const boxAt = ({ top, left, width, height }: DOMRect) => ({
    top: `${top - origin.top}px`,
    left: `${left - origin.left}px`,
    width: `${width}px`,
    height: `${height}px`,
  });
  const { position: parentPosition } = parent.style;
  const { position, zIndex } = sibling.style;
  if (getComputedStyle(parent).position === 'static') parent.style.position = 'relative';
  if (getComputedStyle(sibling).position === 'static') sibling.style.position = 'relative';
  sibling.style.zIndex = '2';

  const clone = bareClone(sibling);
  Object.assign(clone.style, boxAt(from), {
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
  sibling.animate([{ opacity: 0 }, { opacity: 0, offset: HANDOVER }, { opacity: 1 }], {
    duration: timing.duration,
  });
  const restore = () => {
    clone.remove();
    parent.style.position = parentPosition;
    Object.assign(sibling.style, { position, zIndex });
  };
  move.finished.then(restore, restore);
};

/** Its successor takes its place while it fades. */
export function fadeOutOfFlow(
  element: HTMLElement,
  params: { readonly instant?: boolean } | undefined,
  options: { readonly direction: 'both' },
): Later;
export function fadeOutOfFlow(
  element: HTMLElement,
  params?: { readonly instant?: boolean },
  options?: Directed,
): TransitionConfig;
export function fadeOutOfFlow(
  element: HTMLElement,
  params: { readonly instant?: boolean } = {},
  { direction }: Directed = {},
): TransitionConfig | Later {
  if (direction === 'both') {
    return (later = {}) =>
      fadeOutOfFlow(element, params, { direction: later.direction === 'out' ? 'out' : 'in' });
  }
  if (direction === 'out') {
    Object.assign(element.style, {
      width: `${element.getBoundingClientRect().width}px`,
      position: 'absolute',
      zIndex: '-1',
      pointerEvents: 'none',
    });
    element.dataset.leaving = '';
  }
  const instant = params.instant || !inActiveDoor(element);
  return {
    duration: instant ? 0 : fastDuration(),
    easing: transitionEasing,
    css: (t) => `opacity: ${t}`,
  };
}
