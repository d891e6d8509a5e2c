/** Which two scales are set against each other, and where their entries lie between the ends. */
import { normalizeInRange, type ValueRange } from '#lib/data/rules/scaleLevels.ts';
import type { PairedReading, ScalePair } from '#lib/data/insight/scaleStats.ts';

/** The scale that runs across, and the one that runs up. */
export interface PlanePair {
  readonly x: string;
  readonly y: string;
}

export const NO_PAIR: PlanePair = { x: '', y: '' };

/** Both places are shares of the scale, from 0 to 1. */
export interface PlanePoint extends Omit<PairedReading, 'x' | 'y'> {
  readonly x: number;
  readonly y: number;
}

const followedPairs = (pairs: readonly ScalePair[], active: readonly string[]) =>
  pairs.filter(({ a, b, count }) => count > 0 && active.includes(a) && active.includes(b));

/** The scales that were set together with another one; with a key, with that one. */
export const pairableScales = (
  pairs: readonly ScalePair[],
  active: readonly string[],
  key?: string,
): string[] => {
  const paired = followedPairs(pairs, active)
    .map(({ a, b }) => [a, b])
    .filter((pair) => key === undefined || pair.includes(key))
    .flat();
  return active.filter((scale) => scale !== key && paired.includes(scale));
};

/** What was chosen, as far as these days know it, or else the pair that was set most often. */
export const choosePlanePair = (
  pairs: readonly ScalePair[],
  active: readonly string[],
  chosen: PlanePair,
): PlanePair | undefined => {
  const partners = pairableScales(pairs, active, chosen.x);
  if (partners.includes(chosen.y)) return chosen;
  if (partners.length > 0) return { x: chosen.x, y: partners[0] };

  const [most] = followedPairs(pairs, active).sort((one, other) => other.count - one.count);
  if (!most) return undefined;
  const [x, y] = active.filter((scale) => scale === most.a || scale === most.b);
  return { x, y };
};

export const normalizeReadings = (
  readings: readonly PairedReading[],
  across: ValueRange,
  up: ValueRange,
): PlanePoint[] =>
  readings.map((reading) => ({
    ...reading,
    x: normalizeInRange(reading.x, across),
    y: normalizeInRange(reading.y, up),
  }));
