/** Blocks whose content changes size follow their new height smoothly. */
import { arrivalDuration, inActiveDoor } from './arrival.ts';
import {
  clampedScrollAncestors,
  rememberScrollPositions,
  restoreScroll,
  scrolledAncestors,
} from './scrollKeeping.ts';
import { EASE_OUT_CURVE, getMotionDuration, isMotionReduced, SHRINK_EASE_CURVE } from './tokens.ts';

const heightOf = (element: Element) => element.getBoundingClientRect().height;

/** Changes below the edge of the window are nobody's business. */
const visiblePart = (element: Element, height: number) =>
  Math.min(height, Math.max(0, innerHeight - element.getBoundingClientRect().top));

const HEIGHT_PROPERTIES = ['height', 'marginTop', 'marginBottom'];

const animatesHeight = ({ playState, effect }: Animation) =>
  playState === 'running' &&
  (effect as KeyframeEffect)
    .getKeyframes()
    .some((frame) => HEIGHT_PROPERTIES.some((property) => property in frame));

/** An attachment: the element's height follows its content. */
export const animateHeightChanges = (element: HTMLElement): (() => void) | undefined => {
  if (isMotionReduced()) return undefined;
  rememberScrollPositions();
  /** The last height, or the one that the element is on its way to. */
  let known: number | undefined;
  /** The element was hidden in a kept tab: its next change only brings it up to date. */
  let stale = false;
  let running: Animation | undefined;

  const stop = () => {
    const animation = running;
    running = undefined;
    animation?.cancel();
  };

  const animate = (from: number, to: number, easing: string) => {
    known = to;
    const [start, end] = [visiblePart(element, from), visiblePart(element, to)];
    const isOutOfSight = to - end > 0.5 && Math.abs(end - start) < 4;
    if (Math.abs(end - start) < 1 || isOutOfSight) return;
    const margin = parseFloat(getComputedStyle(element).marginBottom) || 0;
    const appears = margin > 0 && (from < 1 || to < 1);
    const frame = (height: number, isNothing: boolean) => ({
      height: `${height}px`,
      overflow: 'clip',
      ...(appears && { marginTop: `${isNothing ? -margin : 0}px` }),
    });
    const animation = element.animate([frame(start, from < 1), frame(end, to < 1)], {
      duration: arrivalDuration('--dur-med'),
      easing,
      fill: 'both',
    });
    running = animation;
    animation.finished.then(
      () => running === animation && settle(end),
      () => undefined,
    );
  };

  /** The lists around stay where they are scrolled, though the browser has just moved them. */
  const animateInPlace = (
    scrolled: ReturnType<typeof scrolledAncestors>,
    ...[from, to, easing]: Parameters<typeof animate>
  ) => {
    const held = { height: `${from}px`, overflow: 'clip' };
    const hold = scrolled.length > 0 ? element.animate([held, held], { fill: 'both' }) : undefined;
    restoreScroll(scrolled);
    animate(from, to, easing);
    hold?.cancel();
  };

  /** The content may have changed again on the way. */
  const settle = (target: number) => {
    const scrolled = scrolledAncestors(element);
    const shown = heightOf(element);
    stop();
    if (!element.isConnected || !inActiveDoor(element)) {
      stale = true;
      return;
    }
    const height = heightOf(element);
    const moved = Math.abs(height - known!) >= 1 || visiblePart(element, height) - target >= 1;
    known = height;
    if (!moved) return;
    animateInPlace(scrolled, shown, height, SHRINK_EASE_CURVE);
  };

  const growOn = (target: number) => {
    const style = getComputedStyle(element);
    const borders = parseFloat(style.borderTopWidth) + parseFloat(style.borderBottomWidth);
    const natural = element.scrollHeight + borders;
    // A shrinking block is as high as it is shown, whatever its content does.
    const overflows = element.scrollHeight > element.clientHeight;
    if (!overflows || natural <= target + 1) return;
    const shown = heightOf(element);
    stop();
    animate(shown, natural, SHRINK_EASE_CURVE);
  };

  const isMovedFromInside = () =>
    element
      .getAnimations({ subtree: true })
      .some(
        (other) => (other.effect as KeyframeEffect).target !== element && animatesHeight(other),
      );

  /** Observed anew in the next frame: what changes its size while it is told counts as an error. */
  const onResize = () => {
    const height = heightOf(element);
    follow();
    if (heightOf(element) === height) return;
    observer.unobserve(element);
    frame = requestAnimationFrame(() => observer.observe(element));
  };

  const follow = () => {
    if (!inActiveDoor(element)) {
      stale = true;
      stop();
    } else if (isMovedFromInside()) {
      stop();
      known = heightOf(element);
    } else if (running) {
      growOn(known!);
    } else {
      followTo(heightOf(element));
    }
  };

  const followTo = (height: number) => {
    const from = known;
    known = height;
    const isNews = !stale && from !== undefined && Math.abs(height - from) >= 1;
    stale = false;
    if (!isNews) return;
    const clamped = height < from ? clampedScrollAncestors(element) : [];
    animateInPlace(clamped, from, height, EASE_OUT_CURVE);
  };

  const observer = new ResizeObserver(onResize);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const begin = () => {
    if (inActiveDoor(element)) known = heightOf(element);
    else stale = true;
    observer.observe(element);
  };
  let frame = requestAnimationFrame(() => (timer = setTimeout(begin)));
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    observer.disconnect();
    stop();
  };
};

interface HeightAnimation {
  readonly signal?: AbortSignal;
  readonly easing?: string;
}

/** Settles when the movement has ended, or was cut short. */
export const animateFromHeight = async (
  element: HTMLElement,
  from: number,
  duration: number,
  { signal, easing = EASE_OUT_CURVE }: HeightAnimation = {},
) => {
  const held = {
    overflow: 'clip',
    gridTemplateRows: getComputedStyle(element).gridTemplateRows,
  };
  const animation = element.animate(
    [
      { ...held, height: `${from}px` },
      { ...held, height: `${heightOf(element)}px` },
    ],
    { duration, easing },
  );
  const ended = animation.finished.catch(() => undefined);
  const cancel = () => animation.cancel();
  if (signal?.aborted) cancel();
  signal?.addEventListener('abort', cancel);
  await ended;
  signal?.removeEventListener('abort', cancel);
};

/** For a text that is swapped: call `update` whenever it changes. */
export const animateHeightOnUpdate = (element: HTMLElement) => {
  let height = heightOf(element);
  let running: AbortController | undefined;
  return {
    update() {
      const from = running ? heightOf(element) : height;
      queueMicrotask(() => {
        running?.abort();
        height = heightOf(element);
        if (isMotionReduced() || Math.abs(height - from) < 0.5) return;
        const run = new AbortController();
        running = run;
        const { signal } = run;
        void animateFromHeight(element, from, getMotionDuration('--dur-med'), { signal }).then(
          () => {
            if (running === run) running = undefined;
          },
        );
      });
    },
  };
};
