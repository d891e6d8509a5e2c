/** Lets the series of a chart turn into others, instead of jumping. */
import { onDestroy, untrack } from 'svelte';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { transitionEasing } from '#lib/shell/motion/easing.ts';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';
import type { Values } from './seriesShape.ts';

/** The same course, told by another number of values. */
export const resampleSeries = (values: Values, count: number): number[] => {
  const known = values.flatMap((y, x) => (y === null ? [] : [{ x, y }]));
  if (known.length === 0) return [];
  const [first, last] = [known[0], known.at(-1)!];
  return Array.from({ length: count }, (_, place) => {
    const x = count > 1 ? first.x + ((last.x - first.x) * place) / (count - 1) : last.x;
    const after = known.findIndex((point) => point.x >= x);
    if (after < 0 || first === last) return last.y;
    if (after === 0) return first.y;
    const [from, to] = [known[after - 1], known[after]];
    return from.y + ((to.y - from.y) * (x - from.x)) / (to.x - from.x);
  });
};

export const lerpSeries = (from: Values, to: Values, progress: number): Values =>
  from.length !== to.length
    ? to
    : to.map((target, index) => {
        const start = from[index];
        return target === null || start === null ? target : start + (target - start) * progress;
      });

/** To be made inside a component. */
export const morphSeries = (readTargets: () => readonly Values[]) => {
  let targets = untrack(readTargets);
  let shown = $state.raw(targets);
  let moving = $state(false);
  let frame = 0;

  /** Begins with what is shown now, also in the middle of another change. */
  const moveTo = (next: readonly Values[], duration: number) => {
    const starts = next.map((values, index) =>
      shown[index] ? resampleSeries(shown[index], values.length) : values,
    );
    const beganAt = performance.now();
    const step = () => {
      const progress = Math.min(1, (performance.now() - beganAt) / duration);
      const eased = transitionEasing(progress);
      shown = next.map((values, index) => lerpSeries(starts[index], values, eased));
      moving = progress < 1;
      if (moving) frame = requestAnimationFrame(step);
    };
    step();
  };

  // Before the page is drawn: the points and what is drawn of them always belong together.
  $effect.pre(() => {
    const next = readTargets();
    if (structurallyEqual(next, targets)) return;
    targets = next;
    cancelAnimationFrame(frame);
    const duration = getMotionDuration('--dur-slow');
    untrack(() => {
      if (duration > 0) return moveTo(next, duration);
      shown = next;
      moving = false;
    });
  });
  onDestroy(() => cancelAnimationFrame(frame));

  return {
    get shown() {
      return shown;
    },
    get moving() {
      return moving;
    },
  };
};
