/** How long the bars of a list are. */
import { sharePercent } from './chartSeries.ts';

export interface BarRow {
  readonly key: string;
  readonly name: string;
  /** As it is written at the end of the line. */
  readonly value: string;
  readonly note?: string;
  readonly amount: number;
  /** Given for differences, whose bars grow from the middle: to the left for less. */
  readonly isLess?: boolean;
}

/** `leader`: against the largest amount. `track`: amounts are shares of 1. */
export type BarMeasure = 'leader' | 'track';

/** Per cent: a bar that is shorter can't be told from none. */
const MIN_LEADER_SHARE = 8;

export const computeBarShares = (rows: readonly BarRow[], measure: BarMeasure = 'leader') => {
  const largest = Math.max(0, ...rows.map(({ amount }) => amount));
  return rows.map((row) => {
    if (measure === 'track') {
      return { ...row, share: sharePercent(row.amount, 1), isLeader: false };
    }
    const share = sharePercent(row.amount, largest);
    return {
      ...row,
      share: share > 0 ? Math.max(MIN_LEADER_SHARE, share) : 0,
      isLeader: largest > 0 && row.amount === largest,
    };
  });
};
