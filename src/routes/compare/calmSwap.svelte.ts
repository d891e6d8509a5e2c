/**
 * Where figures roll and bars slide, each part finds its own way to a new result. With motion
 * reduced the whole fades over to it instead.
 */
import { untrack } from 'svelte';
import {
  getCrossfadeDuration,
  isMotionReduced,
  NEAR_ZERO_OPACITY,
} from '#lib/shell/motion/tokens.ts';

export const createCalmSwap = <Value>(
  readNext: () => Value,
  element: () => HTMLElement | undefined,
) => {
  let held = $state.raw<{ readonly value: Value }>();
  let fade: Animation | undefined;
  let last = untrack(readNext);

  const animate = (target: HTMLElement, opacity: number[]) => {
    const half = getCrossfadeDuration() / 2;
    fade = target.animate({ opacity }, { duration: half, fill: 'forwards' });
    return fade.finished;
  };
  const run = async (target: HTMLElement) => {
    try {
      await animate(target, [1, NEAR_ZERO_OPACITY]);
      held = undefined;
      const faded = fade;
      await animate(target, [NEAR_ZERO_OPACITY, 1]);
      faded?.cancel();
    } catch {
      // Interrupted: the new result shows at once.
    }
    fade?.cancel();
    fade = undefined;
    held = undefined;
  };

  $effect.pre(() => {
    const next = readNext();
    if (next === last) return;
    const previous = last;
    last = next;
    const target = untrack(element);
    if (!target || fade || !isMotionReduced()) return;
    held = { value: previous };
    void run(target);
  });
  $effect(() => () => fade?.cancel());

  return {
    get shown() {
      return held ? held.value : readNext();
    },
  };
};
