/** Nobody sees what moves behind something opaque: endless animations rest there. */

interface Cover {
  readonly behind: readonly Element[];
  covered: boolean;
  readonly paused: Set<Animation>;
}

const covers = new Set<Cover>();
const listeners = new Set<() => void>();
const exempt = new WeakSet<Animation>();
const marked = new WeakSet<Animation>();

export const exemptFromCoverPause = (animation: Animation) => void exempt.add(animation);
/** Also a finite animation then waits until it can be seen. */
export const pauseWhenCovered = (animation: Animation) => void marked.add(animation);

export const onCoverChange = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

const tellListeners = () => listeners.forEach((listener) => listener());
const coveredOnes = () => [...covers].filter(({ covered }) => covered);

const liesBehind = ({ behind }: Cover, element: Element) =>
  behind.some((withdrawn) => withdrawn.contains(element));

export const isCovered = (element: Element) =>
  coveredOnes().some((cover) => liesBehind(cover, element));

const targetOf = ({ effect }: Animation) => (effect as KeyframeEffect | null)?.target;

const pauseBehind = (cover: Cover) => {
  for (const animation of document.getAnimations()) {
    const target = targetOf(animation);
    const isEndless = animation.effect?.getTiming().iterations === Infinity;
    const rests =
      animation.playState === 'running' &&
      !exempt.has(animation) &&
      (isEndless || marked.has(animation)) &&
      target &&
      liesBehind(cover, target);
    if (!rests) continue;
    animation.pause();
    cover.paused.add(animation);
  }
};

const onAnimationStart = () => coveredOnes().forEach(pauseBehind);

export const createCover = (behind: readonly Element[]) => {
  const cover: Cover = { behind, covered: false, paused: new Set() };
  covers.add(cover);
  return {
    cover() {
      if (cover.covered || !covers.has(cover)) return;
      if (coveredOnes().length === 0) {
        document.addEventListener('animationstart', onAnimationStart, true);
      }
      cover.covered = true;
      pauseBehind(cover);
      tellListeners();
    },
    uncover() {
      covers.delete(cover);
      if (!cover.covered) return;
      for (const animation of cover.paused) {
        if (animation.playState !== 'paused') continue;
        const target = targetOf(animation);
        const other = target && coveredOnes().find((open) => liesBehind(open, target));
        if (other) other.paused.add(animation);
        else animation.play();
      }
      if (coveredOnes().length === 0) {
        document.removeEventListener('animationstart', onAnimationStart, true);
      }
      tellListeners();
    },
  };
};

export const whenFullyOpaque = (element: Element, callback: () => void): (() => void) => {
  let opaqueFrames = 0;
  let frame = 0;
  const test = () => {
    const rests = element
      .getAnimations()
      .every(({ playState, pending }) => playState !== 'running' && !pending);
    const isOpaque = Number(getComputedStyle(element).opacity) >= 0.999 && rests;
    opaqueFrames = isOpaque ? opaqueFrames + 1 : 0;
    if (opaqueFrames >= 2) callback();
    else frame = requestAnimationFrame(test);
  };
  frame = requestAnimationFrame(test);
  return () => cancelAnimationFrame(frame);
};
