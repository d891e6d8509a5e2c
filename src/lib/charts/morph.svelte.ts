/** Lets what a drawing shows turn into something else, instead of jumping. */
import { onDestroy, untrack } from 'svelte';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { transitionEasing } from '#lib/shell/motion/easing.ts';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';

/**
 * To be made inside a component. `prepare` begins with what is shown now, also in the middle of another
 * change, and gives what to show from then (0) until the end (1); nothing where that must jump.
 */
export const morph = <Value>(
  readTarget: () => Value,
  prepare: (shown: Value, next: Value) => ((progress: number) => Value) | undefined,
) => {
  let target = untrack(readTarget);
  let shown = $state.raw(target);
  let moving = $state(false);
  let frame = 0;

  const play = (at: (progress: number) => Value, duration: number) => {
    const beganAt = performance.now();
    const step = () => {
      const progress = Math.min(1, (performance.now() - beganAt) / duration);
      shown = at(transitionEasing(progress));
      moving = progress < 1;
      if (moving) frame = requestAnimationFrame(step);
    };
    step();
  };

  // Before the page is drawn: what is shown and the axis beside it always belong together.
  $effect.pre(() => {
    const next = readTarget();
    if (structurallyEqual(next, target)) return;
    target = next;
    cancelAnimationFrame(frame);
    const duration = getMotionDuration('--dur-slow');
    untrack(() => {
      const at = duration > 0 ? prepare(shown, next) : undefined;
      if (at) return play(at, duration);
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
