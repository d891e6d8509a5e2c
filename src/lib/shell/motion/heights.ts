/** Blocks that grow into place, and give their place back. */
import { transitionEasing } from './easing.ts';
import { collapsedFirstChildMargin, collapsedMarginAround, inertSurfaceBefore } from './margins.ts';
import { afterMeasuring } from './readsFirst.ts';
import {
  EASE_OUT_CURVE,
  fastDuration,
  getCrossfadeDuration,
  getMotionDuration,
  isMotionReduced,
  NEAR_ZERO_OPACITY,
} from './tokens.ts';
import { AT_ONCE } from './transitions.ts';
import type { TransitionConfig } from 'svelte/transition';

/**
 * Full opacity is reached at 0.35 of the way in: t = 0.07 gives 0.2. An element that leaves runs t
 * from 1 down, so it begins to fade only below 0.35.
 */
const FADE_EDGE_FRACTION = 0.35;

export interface RevealHeightParams {
  readonly skip?: boolean;
  /** Nothing moves below the edge of the window, where nobody sees it. */
  readonly belowFold?: boolean;
  /** Only the part above the edge of the window is animated. */
  readonly onScreen?: boolean;
  readonly crossfade?: boolean;
}

/**
 * Computed values such as "auto" or "normal" parse to NaN and count as 0.
 */
const px = (value: string) => parseFloat(value) || 0;

export const revealHeight = (
  element: Element,
  { skip, belowFold, onScreen, crossfade }: RevealHeightParams = {},
  { fadeEdges = false }: { fadeEdges?: boolean } = {},
): TransitionConfig => {
  const { top } = element.getBoundingClientRect();
  const isBelowFold = belowFold && top >= innerHeight;
  // A crossfade goes on even where motion is reduced.
  if ((isMotionReduced() && !crossfade) || skip || isBelowFold) return AT_ONCE;

  const style = getComputedStyle(element);
  const childMargin = collapsedFirstChildMargin(element, style);
  const collapse = collapsedMarginAround(element);
  // The css below hides overflow, which keeps the first child's margin inside the box. The height
  // gains that margin and the top margin loses it, so the content stays where it was: 100px with a
  // child margin of 16px becomes 116px and -16px.
  const full = px(style.height) + childMargin;
  // With its top at 700 in a window 900 high, a block of 1000px is animated up to 200px. The jump
  // to the full height at t = 1 then happens below the edge.
  const animated = onScreen ? Math.max(0, Math.min(full, innerHeight - top)) : full;
  // The computed rows are track sizes in px; written back, they do not shrink along with the
  // height.
  const rows = style.display.includes('grid')
    ? `grid-template-rows: ${style.gridTemplateRows};`
    : '';
  const borders = px(style.borderTopWidth) + px(style.borderBottomWidth);
  const [paddingTop, paddingBottom] = [px(style.paddingTop), px(style.paddingBottom)];
  const marginTop = px(style.marginTop) - childMargin;
  const marginBottom = px(style.marginBottom);

  const opacity = (t: number) => {
    if (fadeEdges) return `opacity: ${Math.min(1, t / FADE_EDGE_FRACTION)};`;
    return crossfade ? `opacity: ${NEAR_ZERO_OPACITY + (1 - NEAR_ZERO_OPACITY) * t};` : '';
  };
  // Borders do not scale with the height, so they are dropped until t = 1. With fadeEdges they
  // stay, and the bottom margin makes up for their thickness.
  const hidesBorders = (t: number) => (t < 1 && !fadeEdges ? 'border-block-width: 0;' : '');

  return {
    duration: crossfade ? getCrossfadeDuration() : getMotionDuration('--dur-med'),
    easing: transitionEasing,
    // At t = 0 the bottom margin is the collapse alone. Between margins of 16px and 24px that is
    // -16px: the empty box would hold them 40px apart, and this leaves the 24px they take without
    // it.
    css: (t, u) =>
      `overflow: hidden; min-height: 0; ${rows}
      height: ${t === 1 ? full : t * animated}px;
      padding-top: ${t * paddingTop}px; padding-bottom: ${t * paddingBottom}px;
      ${hidesBorders(t)}
      margin-top: ${t * marginTop}px;
      margin-bottom: ${collapse + t * (marginBottom - collapse) - (fadeEdges ? u * borders : 0)}px;
      ${opacity(t)}`,
  };
};

export const heightCrossfade = (element: Element) => revealHeight(element, { crossfade: true });

export const revealWidth = (
  element: Element,
  { instant = false }: { instant?: boolean } = {},
): TransitionConfig => {
  if (instant || isMotionReduced()) return AT_ONCE;
  const { width } = element.getBoundingClientRect();
  const parent = element.parentElement;
  const gap = element.previousElementSibling && parent ? px(getComputedStyle(parent).columnGap) : 0;
  return {
    duration: fastDuration(),
    easing: transitionEasing,
    // The negative margin takes back the gap before the element: with a width of 100px and a gap
    // of 8px, t = 0.25 gives 25px and -6px.
    css: (t, u) =>
      `overflow: hidden; white-space: nowrap; opacity: ${t}; min-width: 0;
      max-width: ${t * width}px; width: ${t * width}px; margin-inline-start: ${-u * gap}px`,
  };
};

export const slideDownReveal = (
  element: Element,
  { after = 0 }: { after?: number } = {},
): TransitionConfig => {
  if (isMotionReduced()) return AT_ONCE;
  const style = getComputedStyle(element);
  const { height } = element.getBoundingClientRect();
  // An element that replaces an inert surface starts from the top margin of that surface.
  const marginTop = px(getComputedStyle(inertSurfaceBefore(element) ?? element).marginTop);
  const marginBottom = px(style.marginBottom);
  const collapse = collapsedMarginAround(element);
  const timing = { delay: after, duration: getMotionDuration('--dur-slow') };
  compensateRowGap(element, timing);
  return {
    ...timing,
    easing: transitionEasing,
    // The margin pulls the element up by as much as is clipped off its top, so the visible edge
    // stays put. With a height of 100px and a margin of 10px, t = 0.25 clips 75px and sets -65px.
    css: (t, u) =>
      `clip-path: inset(${u * height}px 0 0 0); margin-top: ${marginTop - u * height}px;
      margin-bottom: ${collapse + t * (marginBottom - collapse)}px`,
  };
};

/** A new child adds a gap at once: the space below its parent gives it little by little. */
const compensateRowGap = (element: Element, timing: KeyframeAnimationOptions) => {
  const parent = element.parentElement;
  if (!parent || parent.childElementCount < 2) return;
  const style = getComputedStyle(parent);
  const gap = px(style.rowGap);
  if (!/flex|grid/.test(style.display) || gap <= 0) return;
  // "add" puts the negative margin on top of the parent's own, and "backwards" holds it through
  // the delay, when the gap is there already.
  afterMeasuring(() =>
    parent.animate(
      { marginBottom: [`${-gap}px`, '0px'] },
      { ...timing, easing: EASE_OUT_CURVE, fill: 'backwards', composite: 'add' },
    ),
  );
};

export const revealHeightSliding = (
  element: Element,
  { skip, duration }: { skip?: boolean; duration?: number } = {},
): TransitionConfig => {
  if (skip || isMotionReduced()) return AT_ONCE;
  const style = getComputedStyle(element);
  // Computed style is read by these names, but css text needs hyphens: paddingTop becomes
  // padding-top.
  const sides = ['height', 'paddingTop', 'paddingBottom', 'marginTop', 'marginBottom'] as const;
  const sizes = sides.map((side) => [kebab(side), px(style[side])] as const);
  return {
    duration: duration ?? getMotionDuration('--dur-slow'),
    easing: transitionEasing,
    css: (t, u) =>
      `overflow: hidden; min-height: 0; opacity: ${t}; translate: 0 ${-10 * u}px;
      ${sizes.map(([side, size]) => `${side}: ${t * size}px`).join(';')}`,
  };
};

const kebab = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
