/** How panes, sheets, status lines and swapped labels enter and leave. */
import { isNative } from '#lib/native/platform.ts';
import { directed, type Directed } from './directed.ts';
import { sheetSlideEasing, transitionEasing, type Easing } from './easing.ts';
import {
  fastDuration,
  getCrossfadeDuration,
  getMotionDistance,
  getMotionDuration,
  isMotionReduced,
  NEAR_ZERO_OPACITY,
  type DurationToken,
} from './tokens.ts';
import type { TransitionConfig } from 'svelte/transition';

type Css = (t: number, u: number) => string;

/** Items that leave a list are removed together, so one without a movement must hide at once. */
export const AT_ONCE: TransitionConfig = { duration: 0, css: () => 'display: none' };

export const fadeTransition = (duration: number, floor = 0): TransitionConfig => ({
  duration,
  easing: transitionEasing,
  css: (t) => `opacity: ${floor + (1 - floor) * t}`,
});

export const reducedMotionFade = () => fadeTransition(getCrossfadeDuration());

interface MotionOptions {
  readonly duration?: DurationToken;
  readonly easing?: Easing;
}

export const motionTransition = (
  css: Css,
  direction: Directed['direction'],
  { duration, easing = transitionEasing }: MotionOptions = {},
): TransitionConfig => {
  if (isMotionReduced()) return reducedMotionFade();
  const token = duration ?? (direction === 'out' ? '--dur-fast' : '--dur-med');
  return { duration: getMotionDuration(token), easing, css };
};

/** Panes that replace each other sideways. */
export const slideHorizontal = (
  _element: Element,
  { back = false }: { back?: boolean } = {},
  { direction }: Directed = {},
) => {
  const side = (back ? -1 : 1) * (direction === 'out' ? -1 : 1);
  const distance = side * getMotionDistance('--motion-distance-md');
  return motionTransition((t, u) => `opacity: ${t}; translate: ${distance * u}px 0`, direction);
};

/** The parts of a coloured field: the old one goes before the new one comes. */
export const fieldPartTransition = (
  element: Element,
  { printed = false }: { printed?: boolean } = {},
  { direction }: Directed = {},
): TransitionConfig => {
  if (isMotionReduced()) return reducedMotionFade();
  const leaving = direction === 'out';
  const interrupted = element.getAnimations().length > 0;
  const style = leaving || interrupted ? getComputedStyle(element) : undefined;
  const start = style ? Number(style.opacity) : 0;
  const offset = printed && style ? new DOMMatrixReadOnly(style.transform).m42 : 0;

  const opacity = (t: number) => {
    const shown = Math.min(1, 2 * t);
    if (leaving) return shown * start;
    return interrupted ? start + (1 - start) * shown : shown;
  };
  const place = (t: number, u: number) => {
    const travel = 'var(--part-travel, 12px)';
    if (leaving) return `calc(${offset * t}px + ${travel} * ${u})`;
    return interrupted ? `${offset * u}px` : `calc(${travel} * ${-u})`;
  };
  return {
    duration: fastDuration(),
    delay: leaving || interrupted ? 0 : Math.round(fastDuration() / 2),
    easing: (t) => t,
    css: (t, u) =>
      `opacity: ${opacity(t)};${printed ? ` transform: translateY(${place(t, u)})` : ''}`,
  };
};

/** A phone's shell needs a moment to be ready for a large moving surface. */
export const sheetEntryDelay = () => (isNative() ? Math.round(fastDuration() / 2) : 0);

/** As far as it takes to be out of sight. */
export const sheetTravelDistance = (element: Element) => {
  const { top, bottom, height } = element.getBoundingClientRect();
  const scrim = element.closest('[data-sheet-scrim]')?.getBoundingClientRect();
  const windowBottom = globalThis.innerHeight ?? 0;
  return Math.max(height, (scrim?.bottom ?? bottom) - top, windowBottom ? windowBottom - top : 0);
};

export const sheetRise = directed((element: Element) => {
  const travel = sheetTravelDistance(element);
  return (closes) => {
    const motion = motionTransition((_, u) => `translate: 0 ${travel * u}px`, undefined, {
      duration: '--dur-slow',
      easing: sheetSlideEasing(travel, { closes }),
    });
    return closes ? motion : { ...motion, delay: sheetEntryDelay() };
  };
});

export const sheetTintFade = (
  _element: Element,
  _parameters?: unknown,
  { direction }: Directed = {},
) => motionTransition((t) => `opacity: ${t}`, direction, { duration: '--dur-slow' });

const fastOrCrossfade = () => (isMotionReduced() ? getCrossfadeDuration() : fastDuration());

export const statusRise = (_element: Element): TransitionConfig => {
  const fade = fadeTransition(fastOrCrossfade(), NEAR_ZERO_OPACITY);
  if (isMotionReduced()) return fade;
  const distance = getMotionDistance('--motion-distance-xs');
  return { ...fade, css: (t, u) => `${fade.css!(t, u)}; translate: 0 ${u * distance}px` };
};

export const quickFadeOut = (_element: Element) => fadeTransition(fastOrCrossfade());
export const swapFadeIn = (_element: Element) =>
  fadeTransition(fastOrCrossfade(), NEAR_ZERO_OPACITY);

/** A drawing or a chart that is wiped into view from its start. */
export const wipeReveal = (
  _element: Element,
  { authored = false }: { authored?: boolean } = {},
): TransitionConfig => {
  if (isMotionReduced()) return { duration: 0 };
  const duration = getMotionDuration(authored ? '--dur-authored' : '--dur-slow');
  if (!clipPathSupported()) return fadeTransition(duration);
  return {
    duration,
    easing: transitionEasing,
    css: (_, u) => `clip-path: inset(0 ${Math.round(u * 10_000) / 100}% 0 0)`,
  };
};

export const clipPathSupported = () =>
  typeof CSS === 'undefined' || CSS.supports('clip-path', 'inset(0 100% 0 0)');
