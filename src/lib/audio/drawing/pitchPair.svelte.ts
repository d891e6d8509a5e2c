/** Two takes whose pitch is drawn against each other; when others are chosen, one turns into the next. */
import { onDestroy, untrack } from 'svelte';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { transitionEasing } from '#lib/shell/motion/easing.ts';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';
import type { DensityBin } from './pitchDensity.ts';

export interface PairSide {
  readonly density: readonly DensityBin[];
  readonly medianHz: number;
}

export interface PitchPair {
  readonly earlier: PairSide;
  readonly later: PairSide;
}

const between = (from: number, to: number, progress: number) => from + (to - from) * progress;

const sideBetween = (from: PairSide, to: PairSide, progress: number): PairSide => ({
  density: to.density.map(({ hz, weight }, bin) => ({
    hz: between(from.density[bin].hz, hz, progress),
    weight: between(from.density[bin].weight, weight, progress),
  })),
  medianHz: between(from.medianHz, to.medianHz, progress),
});

const canTurnInto = (from: PitchPair, to: PitchPair) =>
  from.earlier.density.length === to.earlier.density.length &&
  from.later.density.length === to.later.density.length;

/** To be made inside a component. */
export const morphPair = (readTarget: () => PitchPair | undefined) => {
  let target = untrack(readTarget);
  let shown = $state.raw(target);
  let frame = 0;

  const turnInto = (from: PitchPair, to: PitchPair, duration: number) => {
    const beganAt = performance.now();
    const step = () => {
      const progress = Math.min(1, (performance.now() - beganAt) / duration);
      const eased = transitionEasing(progress);
      shown = {
        earlier: sideBetween(from.earlier, to.earlier, eased),
        later: sideBetween(from.later, to.later, eased),
      };
      if (progress < 1) frame = requestAnimationFrame(step);
    };
    step();
  };

  // Before the page is drawn: a pair never shows on the axis of another.
  $effect.pre(() => {
    const next = readTarget();
    if (structurallyEqual(next, target)) return;
    target = next;
    cancelAnimationFrame(frame);
    const duration = getMotionDuration('--dur-slow');
    untrack(() => {
      if (shown && next && duration > 0 && canTurnInto(shown, next)) {
        turnInto(shown, next, duration);
      } else shown = next;
    });
  });
  onDestroy(() => cancelAnimationFrame(frame));

  return {
    get shown() {
      return shown;
    },
  };
};
