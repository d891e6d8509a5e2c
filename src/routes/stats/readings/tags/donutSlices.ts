/** The slices of a ring, the largest first; what is beyond the limit goes together into the last. */
import { sharePercent } from '#lib/charts/chartSeries.ts';

export interface DonutPart {
  readonly key: string;
  readonly name: string;
  readonly amount: number;
}

export interface DonutSlice extends DonutPart {
  /** In per cent. */
  readonly share: number;
  readonly isRest: boolean;
}

const DONUT_MAX_PARTS = 5;
/** Taken off the end of each slice, in the units of the drawing. */
const DONUT_ARC_GAP = 2;
/** A short slice keeps this much, or all that it has. */
const DONUT_MIN_ARC = 3;

const sumAmounts = (parts: readonly DonutPart[]) =>
  parts.reduce((sum, { amount }) => sum + amount, 0);

export const buildDonutSlices = (
  parts: readonly DonutPart[],
  restName: string,
  limit = DONUT_MAX_PARTS,
): DonutSlice[] => {
  const sorted = parts.filter(({ amount }) => amount > 0).sort((a, b) => b.amount - a.amount);
  const total = sumAmounts(sorted);
  const toSlice = (part: DonutPart, isRest: boolean) => ({
    ...part,
    share: sharePercent(part.amount, total),
    isRest,
  });
  if (sorted.length <= limit) return sorted.map((part) => toSlice(part, false));
  const rest = { key: 'rest', name: restName, amount: sumAmounts(sorted.slice(limit - 1)) };
  return [...sorted.slice(0, limit - 1).map((part) => toSlice(part, false)), toSlice(rest, true)];
};

export interface DonutArc {
  readonly length: number;
  /** Of the circle. */
  readonly rest: number;
  readonly offset: number;
}

export const layoutDonutArcs = (shares: readonly number[], circle: number): DonutArc[] => {
  const isSingle = shares.filter((share) => share > 0).length === 1;
  let run = 0;
  return shares.map((share) => {
    const whole = (share / 100) * circle;
    const cut = Math.max(whole - DONUT_ARC_GAP, Math.min(whole, DONUT_MIN_ARC));
    const length = isSingle ? whole : cut;
    const arc = { length, rest: circle - length, offset: 0 - run };
    run += whole;
    return arc;
  });
};

/** What rounds to nothing is still something. */
export const formatShare = (share: number): string =>
  share > 0 && share < 1 ? '<1%' : `${Math.round(share)}%`;
