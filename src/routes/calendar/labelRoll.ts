/** The name of a month rolls away, and the next one follows it from the other side. */
import type { Directed } from '#lib/shell/motion/directed.ts';
import { transitionEasing } from '#lib/shell/motion/easing.ts';
import { fastDuration, getMotionDuration, isMotionReduced } from '#lib/shell/motion/tokens.ts';
import { reducedMotionFade } from '#lib/shell/motion/transitions.ts';
import type { TransitionConfig } from 'svelte/transition';

interface Roll {
  /** Forward in time, or back. */
  readonly step: 1 | -1;
  readonly instant: boolean;
}

export const labelRoll = (
  _label: Element,
  { step, instant }: Roll,
  { direction }: Directed = {},
): TransitionConfig => {
  if (instant) return { duration: 0 };
  if (isMotionReduced()) return reducedMotionFade();
  const leaving = direction === 'out';
  const way = leaving ? step : -step;
  return {
    duration: leaving ? fastDuration() : getMotionDuration('--dur-med'),
    delay: leaving ? 0 : fastDuration(),
    easing: transitionEasing,
    css: (t, u) => `opacity: ${t}; translate: 0 ${way * u * 100}%`,
  };
};
