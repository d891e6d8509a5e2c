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
  if (isMotionReduced() || typeof ResizeObserver === 'undefined') return undefined;
  rememberScrollPositions();
  /** What it was, or is on its way to. */
  let known: number | undefined;
  /** It was hidden in a kept tab: its next change only brings it up to date. */
  let stale = false;
  let running: { readonly animation: Animation; readonly target: number } | undefined;

  const stop = () => {
    const animation = running?.animation;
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
    running = { animation, target: end };
    animation.finished.then(
      () => running?.animation === animation && settle(end),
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
    if (natural <= target + 1) return;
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

  const follow = () => {
    if (!inActiveDoor(element)) {
      stale = true;
      stop();
    } else if (isMovedFromInside()) {
      stop();
      known = heightOf(element);
    } else if (running) {
      growOn(running.target);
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

  const observer = new ResizeObserver(follow);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const begin = () => {
    if (inActiveDoor(element)) known = heightOf(element);
    else stale = true;
    observer.observe(element);
  };
  const frame = requestAnimationFrame(() => (timer = setTimeout(begin)));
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
  const cancel = () => animation.cancel();
  if (signal?.aborted) cancel();
  signal?.addEventListener('abort', cancel);
  await animation.finished.catch(() => undefined);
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
