import { motionTransition } from '#lib/shell/motion/transitions.ts';

const FROM_SCALE = 0.6;

/** For the mark on a chosen photo, as it comes and goes. */
export const checkMarkIn = (_mark: Element) =>
  motionTransition((t) => `scale: ${FROM_SCALE + (1 - FROM_SCALE) * t}`, undefined, {
    duration: '--dur-fast',
  });
