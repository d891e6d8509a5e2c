/** How the app greets somebody for the first time, once the splash has gone. */
import { EASE_OUT_CURVE, getMotionDistance, type DistanceToken } from '#lib/shell/motion/tokens.ts';

const REDUCED_FADE_MS = 200;
const RING_MS = 560;
const RING_STAGGER_MS = 90;
const RING_EASING = 'cubic-bezier(0.2, 0.7, 0.3, 1)';

interface PartTiming {
  readonly delay: number;
  readonly duration: number;
  /**
   * Without a distance the part only fades in where it stands.
   */
  readonly rises?: DistanceToken;
}

const PART_TIMINGS: Readonly<Record<'mark' | 'sign' | 'line' | 'foot', PartTiming>> = {
  mark: { delay: 240, duration: 640, rises: '--motion-distance-md' },
  sign: { delay: 400, duration: 480, rises: '--motion-distance-sm' },
  line: { delay: 560, duration: 480, rises: '--motion-distance-sm' },
  foot: { delay: 780, duration: 500 },
};

/** The innermost ring comes first. */
export const ringDelay = (index: number, count: number) => RING_STAGGER_MS * (count - 1 - index);

/** Each ring grows out of the one inside it, the innermost out of nothing. */
export const ringStartScale = (diameters: readonly number[], index: number) =>
  (diameters[index + 1] ?? 0) / diameters[index];

/** Whoever comes from another screen of the app isn't greeted. */
export const opensWithSplash = (page: Document = document) =>
  !('nav' in page.documentElement.dataset);

/**
 * The callback runs once at most: at once, before this returns, if no splash is showing, or else
 * when the splash attribute changes. The returned function gives up the waiting, and has nothing
 * to do in the first case.
 */
export const whenSplashGone = (page: Document, callback: () => void): (() => void) => {
  const isShowing = () => page.documentElement.dataset.splash === '';
  if (!isShowing()) {
    callback();
    return () => {};
  }
  const observer = new MutationObserver(() => {
    if (isShowing()) return;
    observer.disconnect();
    callback();
  });
  observer.observe(page.documentElement, { attributeFilter: ['data-splash'] });
  return () => observer.disconnect();
};

/**
 * The empty last keyframe lets each element end in its own style. The backwards fill applies the
 * first keyframe during the delay too; without it a part would be visible, vanish when its delay
 * ends and then fade in.
 */
const animate = (element: Element, from: Keyframe, timing: KeyframeAnimationOptions) =>
  element.animate([from, {}], { ...timing, id: 'welcome-opening', fill: 'backwards' });

const animateParts = (root: Element) =>
  Object.entries(PART_TIMINGS).flatMap(([part, { rises, ...timing }]) =>
    [...root.querySelectorAll(`[data-opening="${part}"]`)].map((element) => {
      const translate = rises ? { translate: `0 ${getMotionDistance(rises)}px` } : {};
      return animate(element, { opacity: 0, ...translate }, { ...timing, easing: EASE_OUT_CURVE });
    }),
  );

/**
 * A missing or unreadable size gives NaN, which falls through to the measured width, as does 0.
 */
const diameterOf = (ring: HTMLElement) =>
  parseFloat(ring.style.getPropertyValue('--d')) || ring.offsetWidth;

const growRings = (root: Element) => {
  // The rings have to stand in the document from the outermost to the innermost, since
  // ringStartScale takes the next one as the one inside.
  const rings = [...root.querySelectorAll<HTMLElement>('[data-opening-sun] .sun-ring')];
  const diameters = rings.map(diameterOf);
  return rings.map((ring, index) =>
    animate(
      ring,
      { transform: `scale(${ringStartScale(diameters, index)})` },
      { delay: ringDelay(index, rings.length), duration: RING_MS, easing: RING_EASING },
    ),
  );
};

/** Gives the way to end it early. */
export const playWelcomeOpening = (root: Element, { reduced }: { reduced: boolean }) => {
  const animations = reduced
    ? [animate(root, { opacity: 0 }, { duration: REDUCED_FADE_MS })]
    : animateParts(root);
  // Paused at their start, the parts stay transparent until the splash has gone, instead of
  // playing unseen behind it.
  animations.forEach((animation) => animation.pause());
  const stopWaiting = whenSplashGone(document, () => {
    animations.forEach((animation) => animation.play());
    // The rings are only measured and started now. They join the same array so that ending early
    // cancels them as well.
    if (!reduced) animations.push(...growRings(root));
  });
  return () => {
    // The waiting has to stop first: a splash that went later would play the cancelled animations
    // again.
    stopWaiting();
    animations.forEach((animation) => animation.cancel());
  };
};
