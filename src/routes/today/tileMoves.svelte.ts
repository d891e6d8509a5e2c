/** A folded tile that takes the place of one that goes comes there from the fold, in one move. */
import { untrack } from 'svelte';
import type { DoorActivity } from '#lib/data/live/hiddenReads.ts';
import { noteLiveTileMove } from '#lib/shell/motion/listItems.ts';

interface Drawing {
  readonly keys: readonly string[];
  /** With the folded tiles. */
  readonly total: number;
}

const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();

export const followTileMoves = (isActive: DoorActivity, draw: () => Drawing) => {
  let before: Drawing | undefined;
  // Before the tiles are drawn anew: the one that goes still stands in its place.
  $effect.pre(() => {
    const now = isActive() ? draw() : undefined;
    const gone = before?.keys.find((key) => !now?.keys.includes(key));
    const isHandover =
      before && now && gone && now.total <= before.total && now.keys.length === before.keys.length;
    if (isHandover) {
      untrack(() =>
        noteLiveTileMove({
          slot: boxOf(`[data-live-tile="${gone}"]`),
          from: boxOf('[data-home-tiles-fold]'),
        }),
      );
    }
    before = now;
  });
};
