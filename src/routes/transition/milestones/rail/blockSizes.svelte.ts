/** How tall the texts of the rail are, measured all together before any of them moves. */
import type { BlockSize } from './railPlacing.ts';

const sizeOf = (block: Element): BlockSize => {
  const { top, height } = block.getBoundingClientRect();
  const line = block.querySelector('[data-rail-line]')!;
  const lineHeight = parseFloat(getComputedStyle(line).lineHeight);
  return { lead: line.getBoundingClientRect().top - top + lineHeight / 2, height };
};

/** Each block carries its item's id as `data-rail-item`. */
export const createBlockSizes = () => {
  let sizes = $state.raw<ReadonlyMap<string, BlockSize>>(new Map());
  let fresh: Element[] = [];

  const measure = (blocks: readonly Element[]) => {
    const changed = blocks
      .filter(({ isConnected }) => isConnected)
      .map((block) => [(block as HTMLElement).dataset.railItem!, sizeOf(block)] as const)
      .filter(([id, { lead, height }]) => {
        const known = sizes.get(id);
        return known?.lead !== lead || known.height !== height;
      });
    if (changed.length > 0) sizes = new Map([...sizes, ...changed]);
  };
  const observer = new ResizeObserver((changes) => measure(changes.map(({ target }) => target)));

  return {
    get all() {
      return sizes;
    },
    /** An attachment for each block. */
    follow(block: Element) {
      fresh.push(block);
      observer.observe(block);
      return () => observer.unobserve(block);
    },
    /** Right after new ones have come, so that nobody sees them out of place. */
    measureFresh() {
      const blocks = fresh;
      fresh = [];
      measure(blocks);
    },
  };
};
