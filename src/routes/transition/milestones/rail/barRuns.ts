import { BAND_WIDTH } from './railPlacing.ts';
import type { WritingBar } from './railWriting.ts';

/** In px, from the rail's left edge. */
export const LINE_X = 24;
const BAND_GAP = 1;
/** Enough to be few, and short enough to grow one after the other. */
const BARS_IN_RUN = 12;

/** Neighbours of one colour, drawn as one shape. */
export interface BarRun {
  readonly era: number | undefined;
  readonly y: number;
  readonly path: string;
}

export const drawBarRuns = (bars: readonly WritingBar[]): BarRun[] => {
  const runs: WritingBar[][] = [];
  for (const bar of bars) {
    const run = runs.at(-1);
    if (run && run[0].era === bar.era && run.length < BARS_IN_RUN) run.push(bar);
    else runs.push([bar]);
  }
  return runs.map((run) => {
    const [{ era, y }] = run;
    const x = era === undefined ? LINE_X : LINE_X + BAND_WIDTH / 2 + BAND_GAP;
    return { era, y, path: run.map((bar) => `M${x} ${bar.y}h${bar.length}`).join('') };
  });
};
