/**
 * A tall grid of cells that are all of one size: only those near what can be seen are in the page.
 * Each is put into its own place, so what isn't drawn still has its place, and a jump goes straight to
 * it. The grid gives all rows the same height, with `grid-auto-rows: 1fr`.
 */
import { untrack } from 'svelte';
import { on } from 'svelte/events';
import { holdInPlace } from '#lib/kit/frame/scroll/holdInPlace.ts';

/** How many cells one frame draws: somebody who scrolls on doesn't wait for cells that are gone by then. */
const CELLS_AT_ONCE = 12;

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

/** In a grid that has become narrower, rows that are still too long make columns of their own. */
const countColumns = (style: CSSStyleDeclaration) => {
  const gap = parseFloat(style.columnGap) || 0;
  const room =
    parseFloat(style.width) - parseFloat(style.paddingLeft) - parseFloat(style.paddingRight);
  const column = parseFloat(style.gridTemplateColumns);
  return Math.max(1, Math.floor((room + gap + 0.1) / (column + gap)));
};

interface Options {
  /** Where in the items the one stands that must be in the page, however far away it is. */
  readonly wantedIndex?: () => number | null | undefined;
}

export class NearCells<Item extends { readonly id: string }> {
  /**
   * The last one that had the focus. It stays while other things are looked at, or in front of it:
   * the keyboard and closing sheets go back to it.
   */
  focusedId = $state<string>();

  #columns = $state(1);
  /** The first row that is drawn, and the one after the last. */
  #from = $state(0);
  #to = $state(1);

  readonly #items: () => readonly Item[];
  readonly #wantedIndex: Options['wantedIndex'];
  readonly #indexes = $derived.by(
    () => new Map(this.#items().map(({ id }, index) => [id, index] as const)),
  );

  readonly drawn = $derived.by((): readonly Item[] => {
    const items = this.#items();
    const rows = new Set<number>();
    for (let row = this.#from; row < this.#to; row += 1) rows.add(row);
    // The keyboard comes in at both ends, and goes on from where it is.
    const kept = [0, items.length - 1, this.#wantedIndex?.(), this.#indexes.get(this.focusedId!)];
    for (const index of kept) {
      if (index == null) continue;
      const row = Math.floor(index / this.#columns);
      for (const near of [row - 1, row, row + 1]) rows.add(near);
    }
    return [...rows]
      .filter((row) => row >= 0)
      .sort((a, b) => a - b)
      .flatMap((row) => items.slice(row * this.#columns, (row + 1) * this.#columns));
  });

  constructor(items: () => readonly Item[], { wantedIndex }: Options = {}) {
    this.#items = items;
    this.#wantedIndex = wantedIndex;
  }

  /** For `grid-area`. Where cells share a style text, as those of a row would, Firefox may draw one in another row. */
  placeOf({ id }: Item) {
    const index = this.#indexes.get(id)!;
    return `${Math.floor(index / this.#columns) + 1} / ${(index % this.#columns) + 1}`;
  }

  /** Where a key leads from the one that has the focus: Tab alone would stop at thousands. */
  itemAfter(key: string): Item | undefined {
    const items = this.#items();
    const at = this.#indexes.get(this.focusedId!);
    if (at === undefined) return undefined;
    const indexes: Partial<Record<string, number>> = {
      ArrowLeft: at - 1,
      ArrowRight: at + 1,
      ArrowUp: at - this.#columns,
      ArrowDown: at + this.#columns,
      Home: 0,
      End: items.length - 1,
    };
    return items[indexes[key] ?? -1];
  }

  /** An attachment for the grid. */
  follow = (grid: HTMLElement) => {
    let frame = 0;
    const later = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(look);
    };
    const look = () => {
      if (this.#look(grid)) later();
    };
    const observer = new ResizeObserver(later);
    observer.observe(grid);
    const stops = [
      on(document, 'scroll', later, { capture: true, passive: true }),
      on(window, 'resize', later),
      () => observer.disconnect(),
      () => cancelAnimationFrame(frame),
    ];
    untrack(look);
    return () => stops.forEach((stop) => stop());
  };

  /** After the phone is turned, the same cells stay in sight. */
  #changeColumns(grid: HTMLElement, columns: number) {
    const cells = [...grid.children] as HTMLElement[];
    holdInPlace(cells.find((cell) => cell.getBoundingClientRect().top >= 0));
    this.#from = Math.floor((this.#from * this.#columns) / columns);
    this.#to = Math.ceil((this.#to * this.#columns) / columns);
    this.#columns = columns;
  }

  /** Draws a few of the missing cells; answers whether there are others to come. */
  #look(grid: HTMLElement) {
    const cell = grid.firstElementChild as HTMLElement | null;
    // A kept tab is hidden.
    if (!cell?.offsetHeight) return false;
    const style = getComputedStyle(grid);
    const columns = countColumns(style);
    const height = cell.offsetHeight + (parseFloat(style.rowGap) || 0);
    const { top } = grid.getBoundingClientRect();
    if (top < 0 && columns !== this.#columns) {
      this.#changeColumns(grid, columns);
      return true;
    }
    const rowCount = Math.ceil(this.#items().length / columns);
    const rowAt = (y: number) => clamp(Math.floor((y - top) / height), 0, rowCount);
    const [first, end] = [rowAt(0), rowAt(innerHeight + height)];
    // As much again waits above and below, so that scrolling finds it there.
    const [low, high] = [rowAt(-innerHeight), rowAt(2 * innerHeight)];

    const isJump = this.#from > end || this.#to < first;
    let from = isJump ? first : clamp(this.#from, low, end);
    let to = isJump ? first : clamp(this.#to, from, high);
    for (let cells = 0; cells < CELLS_AT_ONCE; cells += columns) {
      if (to < end) to += 1;
      else if (from > first) from -= 1;
      else if (to < high) to += 1;
      else if (from > low) from -= 1;
    }
    this.#columns = columns;
    this.#from = from;
    this.#to = to;
    return from > low || to < high;
  }
}
