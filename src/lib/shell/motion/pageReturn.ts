/** When the browser brings a page back, its entrances must not play again. */
import { getCrossfadeDuration, getMotionDuration, isMotionReduced } from './tokens.ts';

const LEFT_ALONE = 'dialog, [role="dialog"], [data-sheet], [aria-live]';

const isEntrance = (animation: Animation) =>
  animation instanceof CSSAnimation &&
  animation.playState === 'running' &&
  Number.isFinite(Number(animation.effect?.getComputedTiming().endTime));

/** Endless animations, such as breathing, go on. */
export const finishEntrances = (element: Element) => {
  for (const animation of element.getAnimations({ subtree: true })) {
    if (isEntrance(animation)) animation.finish();
  }
};

export const settleReturningAnimations = (element: Element, done: () => void): (() => void) => {
  const time = (isMotionReduced() ? getCrossfadeDuration() : getMotionDuration('--dur-med')) + 100;
  const end = performance.now() + time;
  let frame = 0;
  const settle = () => {
    for (const animation of element.getAnimations({ subtree: true })) {
      const { target } = animation.effect as KeyframeEffect;
      const isLeftAlone = target === element || target?.closest(LEFT_ALONE);
      if (isEntrance(animation) && !isLeftAlone) animation.finish();
    }
    if (performance.now() >= end) done();
    else frame = requestAnimationFrame(settle);
  };
  frame = requestAnimationFrame(settle);
  return () => cancelAnimationFrame(frame);
};
