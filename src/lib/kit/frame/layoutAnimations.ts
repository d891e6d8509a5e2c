/**
 * When a grid or list is filtered or sorted anew, its items slide to their new places. Measure
 * before the change, and animate in the frame after it.
 */
import { measureThenMove } from '#lib/shell/motion/readsFirst.ts';
import {
  EASE_OUT_CURVE,
  getCrossfadeDuration,
  getMotionDuration,
  isMotionReduced,
} from '#lib/shell/motion/tokens.ts';
import type { TransitionConfig } from 'svelte/transition';

export interface ItemBox {
  readonly key: string;
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** The way from the new box back to the old one. */
export interface LayoutDelta {
  readonly key: string;
  readonly dx: number;
  readonly dy: number;
  readonly sx: number;
  readonly sy: number;
}

const STILL_PX = 1;
const SAME_SCALE = 0.01;
const SMALL_SCALE = 0.94;

/** `attribute` carries the items' keys, as in "data-photo-key". */
export const measureKeyedBoxes = (
  container: Element | null | undefined,
  attribute: string,
): ItemBox[] =>
  [...(container?.querySelectorAll(`[${attribute}]`) ?? [])].map((element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return { key: element.getAttribute(attribute)!, left, top, width, height };
  });

const isShown = ({ width, height }: ItemBox) => width > 0 && height > 0;

const hasChanged = ({ dx, dy, sx, sy }: LayoutDelta) =>
  [dx, dy].some((move) => Math.abs(move) >= STILL_PX) ||
  [sx, sy].some((scale) => Math.abs(scale - 1) >= SAME_SCALE);

/** Leaves out what stayed in its place, and what is new, gone or hidden. */
export const diffLayouts = (
  before: readonly ItemBox[],
  after: readonly ItemBox[],
): LayoutDelta[] => {
  const oldBoxes = new Map(before.filter(isShown).map((box) => [box.key, box]));
  return after
    .filter(isShown)
    .flatMap((box) => {
      const old = oldBoxes.get(box.key);
      if (!old) return [];
      return {
        key: box.key,
        dx: old.left - box.left,
        dy: old.top - box.top,
        sx: old.width / box.width,
        sy: old.height / box.height,
      };
    })
    .filter(hasChanged);
};

const slideFrom = (element: Element, dx: number, dy: number) =>
  element.animate(
    { transform: [`translate(${dx}px, ${dy}px)`, 'none'] },
    { duration: getMotionDuration('--dur-med'), easing: EASE_OUT_CURVE },
  );

export const animateKeyedMoves = (
  before: readonly ItemBox[],
  container: Element | null | undefined,
  attribute: string,
) => {
  if (!container || isMotionReduced()) return;
  const elements = new Map(
    [...container.querySelectorAll(`[${attribute}]`)].map((element) => [
      element.getAttribute(attribute),
      element,
    ]),
  );
  for (const { key, dx, dy } of diffLayouts(before, measureKeyedBoxes(container, attribute))) {
    const element = elements.get(key);
    if (element) slideFrom(element, dx, dy);
  }
};

// What lies below the list

const FOLLOWERS = '[data-narrow-follow]';

/** Each with its place on the screen. */
export const measureFollowers = (container: Element | null | undefined): Map<Element, number> =>
  new Map(
    [...(container?.querySelectorAll(FOLLOWERS) ?? [])].map((element) => [
      element,
      element.getBoundingClientRect().top,
    ]),
  );

export const animateFollowers = (before: ReadonlyMap<Element, number>) => {
  const windowHeight = globalThis.innerHeight;
  if (isMotionReduced() || !windowHeight) return;
  measureThenMove(
    [...before].filter(([element]) => element.isConnected),
    ([element]) => element.getBoundingClientRect().top,
    ([element, oldTop], top) => {
      const staysOutOfSight = oldTop >= windowHeight && top >= windowHeight;
      // From the window's edge, not from far below it.
      const shift = Math.min(oldTop, windowHeight) - top;
      if (!staysOutOfSight && Math.abs(shift) >= STILL_PX) slideFrom(element, 0, shift);
    },
  );
};

// Items that come and go

/** The others take its place at once. */
export const fadeOutInPlace = (
  element: HTMLElement,
  { opacityOnly = false, when = true }: { opacityOnly?: boolean; when?: boolean } = {},
): TransitionConfig => {
  if (!when) return { duration: 0 };
  const { offsetTop, offsetLeft, offsetWidth, offsetHeight } = element;
  // In a grid, its place counts from the corner of the whole.
  const place = `position: absolute; grid-area: auto; top: ${offsetTop}px; left: ${offsetLeft}px;
    width: ${offsetWidth}px; height: ${offsetHeight}px; margin: 0; pointer-events: none`;
  const scale = (t: number) =>
    opacityOnly ? '' : `; scale: ${SMALL_SCALE + (1 - SMALL_SCALE) * t}`;
  return {
    duration: opacityOnly ? getCrossfadeDuration() : getMotionDuration('--dur-fast'),
    css: (t) => `${place}; opacity: ${t}${scale(t)}`,
  };
};

export const popIn = (
  _element: Element,
  { when = false }: { when?: boolean } = {},
): TransitionConfig => ({
  duration: when ? getMotionDuration('--dur-fast') : 0,
  css: (t) => `opacity: ${t}; scale: ${SMALL_SCALE + (1 - SMALL_SCALE) * t}`,
});
