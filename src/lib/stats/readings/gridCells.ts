/**
 * The cells of a grid know their column and whether others lie above them, so that rules are drawn
 * only between them. When a cell comes or goes, the others travel to their new places.
 */
import { pageJustChanged } from '#lib/shell/motion/arrival.ts';
import { directed } from '#lib/shell/motion/directed.ts';
import { leaveFlow, returnToFlow } from '#lib/shell/motion/listItems.ts';
import { EASE_OUT_CURVE, getMotionDuration, isMotionReduced } from '#lib/shell/motion/tokens.ts';
import { AT_ONCE, fadeTransition } from '#lib/shell/motion/transitions.ts';

const TRAVEL = 'cell-travel';
const RULE = 'cell-rule';
const LEAVING = 'data-leaving';
const STILL_PX = 1;

interface Place {
  readonly left: number;
  readonly top: number;
}

export const placeGridCells = (count: number, columns: number) => {
  const width = Math.max(1, columns);
  return Array.from({ length: count }, (_, index) => ({
    col: index % width,
    below: index >= width,
  }));
};

/** Where the layout last put each cell, whatever moves it on the screen. */
const places = new WeakMap<Element, Place>();

const layoutPlace = ({ offsetLeft, offsetTop }: HTMLElement): Place => ({
  left: offsetLeft,
  top: offsetTop,
});

/** Where it is seen, measured like its place in the layout. */
const seenPlace = (cell: HTMLElement): Place => {
  const grid = cell.parentElement!;
  const [own, around] = [cell.getBoundingClientRect(), grid.getBoundingClientRect()];
  return {
    left: own.left - around.left - grid.clientLeft,
    top: own.top - around.top - grid.clientTop,
  };
};

const cancelMotion = (cell: Element, ...names: readonly string[]) =>
  cell
    .getAnimations()
    .filter(({ id }) => names.includes(id))
    .forEach((animation) => animation.cancel());

/** A cell that goes fades where it is seen, while the others close up behind it. */
export const fadeGridCell = directed(
  (cell: HTMLElement, { skip }: { readonly skip?: boolean }) =>
    (leaving, change) => {
      if (!leaving) returnToFlow(cell);
      if (skip || isMotionReduced() || pageJustChanged()) return AT_ONCE;
      if (leaving && cell.parentElement) {
        const { left, top } = seenPlace(cell);
        const { offsetWidth, offsetHeight } = cell;
        change(() => {
          cancelMotion(cell, TRAVEL);
          leaveFlow(cell, {
            position: 'absolute',
            left: `${left}px`,
            top: `${top}px`,
            width: `${offsetWidth}px`,
            height: `${offsetHeight}px`,
            margin: '0',
            'pointer-events': 'none',
          });
        });
      }
      return fadeTransition(getMotionDuration('--dur-med'));
    },
);

const readRules = (cell: Element) => {
  const { paddingLeft, paddingRight, borderLeftColor, borderTopColor } = getComputedStyle(cell);
  return { paddingLeft, paddingRight, borderLeftColor, borderTopColor };
};

const countColumns = (grid: Element) => {
  const { gridTemplateColumns } = getComputedStyle(grid);
  return gridTemplateColumns === 'none' ? 1 : gridTemplateColumns.trim().split(/\s+/).length;
};

const arrangeCells = (grid: HTMLElement) => {
  const cells = [...grid.children].filter(
    (child): child is HTMLElement => child instanceof HTMLElement && !child.hasAttribute(LEAVING),
  );
  const columns = countColumns(grid);
  const isAnimated = !isMotionReduced() && !pageJustChanged();
  const timing = { duration: getMotionDuration('--dur-med'), easing: EASE_OUT_CURVE };

  const changed = placeGridCells(cells.length, columns)
    .map(({ col, below }, index) => ({ cell: cells[index], col: String(col), below }))
    .filter(({ cell, col, below }) => {
      const { dataset } = cell;
      return dataset.col !== col || (dataset.below !== undefined) !== below;
    })
    .map((change) => {
      const wasPlaced = change.cell.dataset.col !== undefined;
      return { ...change, rules: isAnimated && wasPlaced ? readRules(change.cell) : undefined };
    });

  grid.dataset.cols = String(columns);
  for (const { cell, col, below } of changed) {
    cancelMotion(cell, RULE);
    cell.dataset.col = col;
    cell.toggleAttribute('data-below', below);
  }

  const redrawn = changed.flatMap(({ cell, rules }) =>
    rules ? [{ cell, frames: [rules, readRules(cell)] }] : [],
  );
  const moved = cells.flatMap((cell) => {
    const [before, now] = [places.get(cell), layoutPlace(cell)];
    places.set(cell, now);
    if (!before || !isAnimated) return [];
    const [dx, dy] = [before.left - now.left, before.top - now.top];
    if (Math.abs(dx) < STILL_PX && Math.abs(dy) < STILL_PX) return [];
    // On its way already, it goes on from where it is seen.
    const seen = seenPlace(cell);
    return [{ cell, x: dx + seen.left - now.left, y: dy + seen.top - now.top }];
  });

  for (const { cell, frames } of redrawn) cell.animate(frames, { ...timing, id: RULE });
  for (const { cell, x, y } of moved) {
    cancelMotion(cell, TRAVEL);
    cell.animate({ transform: [`translate(${x}px, ${y}px)`, 'none'] }, { ...timing, id: TRAVEL });
  }
};

/** An attachment for the grid, which must be positioned. */
export const animateGridCells =
  (enabled = true) =>
  (grid: HTMLElement): (() => void) | undefined => {
    if (!enabled) return undefined;
    const arrange = () => arrangeCells(grid);
    // While it rested, the cells may have changed: what was known of them is no place to come from.
    for (const cell of grid.children) places.delete(cell);
    arrange();

    const resizes = new ResizeObserver(arrange);
    resizes.observe(grid);
    const changes = new MutationObserver((records) => {
      const concernsCells = records.some(
        ({ type, target }) => type === 'attributes' || target === grid,
      );
      if (concernsCells) arrange();
    });
    changes.observe(grid, { childList: true, subtree: true, attributeFilter: [LEAVING] });

    return () => {
      resizes.disconnect();
      changes.disconnect();
      for (const cell of grid.children) cancelMotion(cell, TRAVEL, RULE);
    };
  };
