/**
 * The flag breathes while somebody is there, and comes to rest after one breath without a sign of
 * them. The mood faces follow the same mark on the screen's root.
 */
import { inActiveDoor } from '#lib/shell/motion/arrival.ts';
import { getBreatheDuration } from '#lib/shell/motion/tokens.ts';
import { isCovered, onCoverChange, pauseWhenCovered } from '#lib/shell/overlay/covers.ts';

const AMBIENT_ACTIVITY_EVENTS = [
  'pointerdown',
  'pointermove',
  'keydown',
  'click',
  'focusin',
  'wheel',
  'scroll',
] as const;
const LISTENING = { capture: true, passive: true };

export const findBreatheAnimations = (root: Element): CSSAnimation[] =>
  [...root.querySelectorAll('[data-flag-sun] i')]
    .flatMap((ring) => ring.getAnimations())
    .filter((animation): animation is CSSAnimation => isBreath(animation));

const isBreath = (animation: Animation) =>
  animation instanceof CSSAnimation && animation.animationName === 'breathe';

/** Every ring ends the breath it is in, so that none stops halfway. */
const endAfterThisBreath = (animation: Animation) => {
  pauseWhenCovered(animation);
  const current = animation.effect?.getComputedTiming().currentIteration ?? 0;
  animation.effect?.updateTiming({ iterations: current + 1 });
};

const delayOf = ({ effect }: Animation) => effect?.getTiming().delay ?? 0;

/** Animations that had ended begin together again, and keep their distance to one another. */
const breatheOn = (animations: readonly Animation[]) => {
  const start = Math.min(...animations.map(delayOf));
  for (const animation of animations) {
    const hasEnded = animation.playState === 'finished';
    animation.effect?.updateTiming({ iterations: Infinity });
    if (hasEnded) animation.currentTime = start;
  }
};

/** An attachment of the Today screen's root, which carries `data-home-ambient`. */
export const pauseAmbientWhenIdle = (root: HTMLElement) => {
  const breath = getBreatheDuration();
  let idleTimer: ReturnType<typeof setTimeout> | undefined;
  let lastActivity = 0;
  let stilled: readonly Animation[] = [];

  const stopTimer = () => {
    clearTimeout(idleTimer);
    idleTimer = undefined;
  };

  const still = () => {
    stopTimer();
    if (root.dataset.homeAmbient === 'still') return;
    root.dataset.homeAmbient = 'still';
    stilled = findBreatheAnimations(root);
    stilled.forEach(endAfterThisBreath);
  };

  const run = () => {
    breatheOn(stilled.filter(({ playState }) => playState !== 'idle'));
    stilled = [];
    if (root.dataset.homeAmbient !== 'running') root.dataset.homeAmbient = 'running';
  };

  const onIdle = () => {
    idleTimer = undefined;
    const remaining = lastActivity + breath - performance.now();
    if (remaining > 0) idleTimer = setTimeout(onIdle, remaining);
    else still();
  };

  const isInSight = () => inActiveDoor(root) && document.visibilityState === 'visible';

  const onActivity = () => {
    if (!isInSight() || isCovered(root)) return;
    lastActivity = performance.now();
    if (idleTimer !== undefined) return;
    run();
    idleTimer = setTimeout(onIdle, breath);
  };

  const check = () => {
    // Whatever covers the screen pauses the animations itself.
    if (isCovered(root)) stopTimer();
    else if (isInSight()) onActivity();
    else still();
  };

  const stopFollowingCovers = onCoverChange(check);
  const doorObserver = new MutationObserver(check);
  const door = root.closest('[data-retained-door]');
  if (door) doorObserver.observe(door, { attributeFilter: ['data-retained-active'] });
  document.addEventListener('visibilitychange', check);
  for (const event of AMBIENT_ACTIVITY_EVENTS) {
    document.addEventListener(event, onActivity, LISTENING);
  }
  check();

  return () => {
    stopTimer();
    stopFollowingCovers();
    doorObserver.disconnect();
    document.removeEventListener('visibilitychange', check);
    for (const event of AMBIENT_ACTIVITY_EVENTS) {
      document.removeEventListener(event, onActivity, LISTENING);
    }
  };
};
