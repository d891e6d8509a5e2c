/** When the browser brings a page back, its entrances must not play again. */
import { getCrossfadeDuration, getMotionDuration, isMotionReduced } from './tokens.ts';

const LEFT_ALONE = 'dialog, [role="dialog"], [data-sheet], [aria-live]';

export const settleReturningAnimations = (element: Element, done: () => void): (() => void) => {
  const time = (isMotionReduced() ? getCrossfadeDuration() : getMotionDuration('--dur-med')) + 100;
  const end = performance.now() + time;
  let frame = 0;
  const settle = () => {
    for (const animation of element.getAnimations({ subtree: true })) {
      const effect = animation.effect as KeyframeEffect | null;
      const isEntrance =
        animation instanceof CSSAnimation &&
        animation.playState === 'running' &&
        Number.isFinite(Number(effect?.getComputedTiming().endTime)) &&
        effect?.target !== element &&
        !effect?.target?.closest(LEFT_ALONE);
      if (isEntrance) animation.finish();
    }
    if (performance.now() >= end) done();
    else frame = requestAnimationFrame(settle);
  };
  frame = requestAnimationFrame(settle);
  return () => cancelAnimationFrame(frame);
};
