/** The finer words of an opened family come and go in its tray. */
import { transitionEasing } from '#lib/shell/motion/easing.ts';
import {
  fastDuration,
  getCrossfadeDuration,
  getMotionDistance,
  isMotionReduced,
} from '#lib/shell/motion/tokens.ts';
import { AT_ONCE, fadeTransition } from '#lib/shell/motion/transitions.ts';
import type { TransitionConfig } from 'svelte/transition';

export const fadeFromTray = (_words: Element) => fadeTransition(getCrossfadeDuration());

/** `switched`: they wait until those of another family have faded. Then only the tray's height moves. */
export const riseIntoTray = (
  _words: Element,
  { switched }: { switched: boolean },
): TransitionConfig => {
  if (switched) {
    const delay = getCrossfadeDuration();
    return { ...fadeTransition(delay), delay };
  }
  if (isMotionReduced()) return AT_ONCE;
  const distance = getMotionDistance('--motion-distance-sm');
  return {
    duration: fastDuration(),
    easing: transitionEasing,
    css: (t, u) => `opacity: ${t}; translate: 0 ${u * distance}px`,
  };
};
