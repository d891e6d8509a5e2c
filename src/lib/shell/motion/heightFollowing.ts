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

const animatesHeight = (animation: Animation) =>
  animation.playState === 'running' &&
  ((animation.effect as KeyframeEffect | null)?.getKeyframes?.() ?? []).some((frame) =>
    HEIGHT_PROPERTIES.some((property) => property in frame),
  );

/** An attachment. */
export const animateHeightChanges = (element: HTMLElement): (() => void) | undefined => {
  if (isMotionReduced() || typeof ResizeObserver === 'undefined') return undefined;
  rememberScrollPositions();
  let known: number | undefined;
  /** Was hidden in a kept tab: its next change only brings it up to date. */
  let stale = !inActiveDoor(element);
  let running: Animation | undefined;
  let target = 0;
  let pinned: { overflow: string; height: string } | undefined;

  const pin = (height: number) => {
    pinned ??= { overflow: element.style.overflow, height: element.style.height };
    element.style.overflow = 'clip';
    element.style.height = `${height}px`;
  };
  const release = () => {
    if (pinned) Object.assign(element.style, pinned);
    pinned = undefined;
  };
  const stop = () => {
    const animation = running;
    running = undefined;
    animation?.cancel();
    release();
  };
  const naturalHeight = () => {
    const style = getComputedStyle(element);
    const borders = parseFloat(style.borderTopWidth) + parseFloat(style.borderBottomWidth);
    return element.scrollHeight + borders;
  };

  const animate = (from: number, to: number, easing: string) => {
    const [start, end] = [visiblePart(element, from), visiblePart(element, to)];
    const isOutOfSight = to - end > 0.5 && Math.abs(end - start) < 4;
    if (Math.abs(end - start) < 1 || isOutOfSight) {
      release();
      known = to;
      return;
    }
    pin(start);
    target = end;
    known = to;
    const margin = parseFloat(getComputedStyle(element).marginBottom) || 0;
    const collapses = margin > 0 && (from < 1 || to < 1);
    const frame = (height: number, isNothing: boolean) => ({
      height: `${height}px`,
      ...(collapses && { marginTop: `${isNothing ? -margin : 0}px` }),
    });
    const animation = element.animate([frame(start, from < 1), frame(end, to < 1)], {
      duration: arrivalDuration('--dur-med'),
      easing,
      fill: 'both',
    });
    running = animation;
    animation.finished.then(
      () => running === animation && settle(),
      () => undefined,
    );
  };

  const settle = () => {
    const scrolled = scrolledAncestors(element);
    const shown = heightOf(element);
    stop();
    if (!element.isConnected || !inActiveDoor(element)) {
      stale = true;
      return;
    }
    const height = heightOf(element);
    const moved = Math.abs(height - known!) >= 1 || visiblePart(element, height) - target >= 1;
    if (!moved) {
      known = height;
      return;
    }
    pin(shown);
    restoreScroll(scrolled);
    animate(shown, height, SHRINK_EASE_CURVE);
  };

  const follow = () => {
    if (!inActiveDoor(element)) {
      stale = true;
      stop();
      return;
    }
    const insideMoves = element
      .getAnimations({ subtree: true })
      .some(
        (other) => (other.effect as KeyframeEffect)?.target !== element && animatesHeight(other),
      );
    if (insideMoves) {
      stop();
      known = heightOf(element);
      return;
    }
    if (running) {
      const natural = naturalHeight();
      if (natural <= target + 1) return;
      const shown = heightOf(element);
      stop();
      animate(shown, natural, SHRINK_EASE_CURVE);
      return;
    }
    const height = heightOf(element);
    const from = known;
    known = height;
    if (stale || from === undefined || Math.abs(height - from) < 1) {
      stale = false;
      return;
    }
    const clamped = height < from ? clampedScrollAncestors(element) : [];
    if (clamped.length > 0) {
      pin(from);
      restoreScroll(clamped);
    }
    animate(from, height, EASE_OUT_CURVE);
  };

  const observer = new ResizeObserver(follow);
  const measure = () => {
    if (!stale) known = heightOf(element);
    observer.observe(element);
  };
  const frame = requestAnimationFrame(() => setTimeout(measure));
  return () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
    stop();
  };
};

interface HeightAnimation {
  readonly signal?: AbortSignal;
  readonly easing?: string;
}

/** Several may run on one element: its own styles come back after the last. */
const shared = new WeakMap<HTMLElement, { count: number; overflow: string; rows: string }>();

export const animateFromHeight = async (
  element: HTMLElement,
  from: number,
  duration: number,
  { signal, easing = EASE_OUT_CURVE }: HeightAnimation = {},
) => {
  const { overflow, gridTemplateRows: rows } = element.style;
  const record = shared.get(element) ?? { count: 0, overflow, rows };
  shared.set(element, record);
  record.count += 1;
  const to = heightOf(element);
  element.style.gridTemplateRows = getComputedStyle(element).gridTemplateRows;
  element.style.overflow = 'clip';
  const animation = element.animate([{ height: `${from}px` }, { height: `${to}px` }], {
    duration,
    easing,
  });
  const cancel = () => animation.cancel();
  if (signal?.aborted) cancel();
  signal?.addEventListener('abort', cancel);
  await animation.finished.catch(() => undefined);
  signal?.removeEventListener('abort', cancel);
  record.count -= 1;
  if (record.count > 0) return;
  shared.delete(element);
  Object.assign(element.style, { overflow: record.overflow, gridTemplateRows: record.rows });
};

/** For a text that is swapped: call `update` whenever it changes. */
export const animateHeightOnUpdate = (element: HTMLElement) => {
  let height = heightOf(element);
  let running: Animation | undefined;
  return {
    update() {
      const from = running ? heightOf(element) : height;
      queueMicrotask(() => {
        running?.cancel();
        height = heightOf(element);
        if (isMotionReduced() || Math.abs(height - from) < 0.5) return;
        const { overflow } = element.style;
        element.style.overflow = 'clip';
        const animation = element.animate([{ height: `${from}px` }, { height: `${height}px` }], {
          duration: getMotionDuration('--dur-med'),
          easing: EASE_OUT_CURVE,
        });
        running = animation;
        const end = () => {
          element.style.overflow = overflow;
          if (running === animation) running = undefined;
        };
        animation.finished.then(end, end);
      });
    },
  };
};
