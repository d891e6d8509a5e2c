/** What arrives with a screen ends together with the screen's own arrival. */
import { fastDuration, getMotionDuration, type DurationToken } from './tokens.ts';

/** Keeps a selector away from what lies in a tab that is only kept for later. */
export const OUTSIDE_INACTIVE_DOOR = ':not([data-retained-door]:not([data-retained-active]) *)';

export const inActiveDoor = (element: Element) =>
  element.closest('[data-retained-door]')?.hasAttribute('data-retained-active') ?? true;

let arrivalEnd: number | undefined;

export const startArrival = () => {
  arrivalEnd = performance.now() + getMotionDuration('--dur-slow');
};
export const endArrival = () => {
  arrivalEnd = undefined;
};

const timeLeft = () => (arrivalEnd === undefined ? Infinity : arrivalEnd - performance.now());

export const arrivalNearlyOver = () => arrivalEnd !== undefined && timeLeft() < fastDuration();

export const arrivalDuration = (token: DurationToken) => {
  const duration = getMotionDuration(token);
  return arrivalEnd === undefined
    ? duration
    : Math.min(duration, Math.max(fastDuration(), timeLeft()));
};

/** Speeds up what would end late, but never so much that it lasts less than a fast move. */
export const fitAnimationsToDeadline = (animations: readonly Animation[], deadline: number) => {
  const fast = fastDuration() || 1;
  const time = Math.max(fast, deadline - performance.now());
  for (const animation of animations) {
    const timing = animation.effect?.getComputedTiming();
    const end = Number(timing?.endTime);
    if (!timing || !Number.isFinite(end) || animation.playState === 'finished') continue;
    const current = Number(animation.currentTime ?? 0);
    const remaining = end - current;
    const fastest = Math.max(1, Number(timing.duration) / fast);
    const rate = Math.max(animation.playbackRate, Math.min(remaining / time, fastest));
    animation.playbackRate = rate;
    const excess = remaining - time * rate;
    const delayAhead = Number(timing.delay) - current;
    if (delayAhead > 0 && excess > 0)
      animation.currentTime = current + Math.min(delayAhead, excess);
  }
};

export const fitAnimationsToArrival = (element: Element) => {
  if (arrivalEnd === undefined) return;
  fitAnimationsToDeadline(element.getAnimations({ subtree: true }), arrivalEnd);
};

const isOver = ({ playState }: Animation) => playState === 'finished' || playState === 'idle';

/** Starts entrance animations again, two frames later, unless their tab has gone by then. */
export const replayAnimations = (
  element: Element,
  animations: readonly Animation[],
  { fitArrival = false } = {},
) => {
  const deadline = fitArrival ? arrivalEnd : undefined;
  for (const animation of animations) {
    animation.pause();
    animation.currentTime = 0;
  }
  const play = () => {
    if (!element.isConnected || !inActiveDoor(element)) {
      animations.forEach((animation) => animation.cancel());
      return;
    }
    if (deadline !== undefined) fitAnimationsToDeadline(animations, deadline);
    animations.filter((animation) => !isOver(animation)).forEach((animation) => animation.play());
  };
  requestAnimationFrame(() => requestAnimationFrame(play));
};

let pageChangedAt = globalThis.performance?.now() ?? 0;

export const markPageChange = (time = performance.now()) => {
  pageChangedAt = time;
};
export const clearPageChangeMark = () => {
  pageChangedAt = -Infinity;
};

/** The lists of a new screen don't grow in one by one. */
export const pageJustChanged = () =>
  performance.now() - pageChangedAt < getMotionDuration('--dur-med');
