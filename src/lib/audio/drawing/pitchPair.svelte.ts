/** Two takes whose pitch is drawn against each other; when others are chosen, one turns into the next. */
import { morph } from '#lib/charts/morph.svelte.ts';
import type { DensityBin } from './pitchDensity.ts';

/**
 * Bins are matched by their index when one side turns into another, so their order matters.
 */
export interface PairSide {
  readonly density: readonly DensityBin[];
  readonly medianHz: number;
}

export interface PitchPair {
  readonly earlier: PairSide;
  readonly later: PairSide;
}

const between = (from: number, to: number, progress: number) => from + (to - from) * progress;

/**
 * Pitches move along with the weights, since two pairs may be drawn on different axes. Needs as
 * many bins in `from` as in `to`: a missing one would throw.
 */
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

/**
 * Gives no steps in between when either pair is missing or the numbers of bins differ, as
 * sideBetween couldn't match them.
 */
export const morphPair = (readTarget: () => PitchPair | undefined) =>
  morph(readTarget, (from, to) =>
    from && to && canTurnInto(from, to)
      ? (progress) => ({
          earlier: sideBetween(from.earlier, to.earlier, progress),
          later: sideBetween(from.later, to.later, progress),
        })
      : undefined,
  );
