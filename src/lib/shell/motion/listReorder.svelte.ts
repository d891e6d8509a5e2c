/** Rows that change their order glide to their new places. */
import { tick, untrack } from 'svelte';
import { isMotionReduced } from './tokens.ts';

export interface ReorderPosition {
  readonly key: string;
  readonly top: number;
  readonly left: number;
}

type KeyOf = (element: HTMLElement) => string;

export const measureReorderPositions = (
  elements: Iterable<HTMLElement>,
  keyOf: KeyOf,
): ReorderPosition[] =>
  Array.from(elements, (element) => {
    const { top, left } = element.getBoundingClientRect();
    return { key: keyOf(element), top, left };
  });

/** Shows each row where it was, then lets it go: its own `translate` transition takes it home. */
export const playReorderFlip = (
  elements: Iterable<HTMLElement>,
  keyOf: KeyOf,
  recorded: readonly ReorderPosition[],
) => {
  if (isMotionReduced()) return;
  const rows = [...elements];
  const transitions = rows.map((row) => row.style.transition);
  for (const row of rows) {
    row.style.transition = 'none';
    row.style.translate = '';
  }
  const before = new Map(recorded.map((position) => [position.key, position]));
  const moves = measureReorderPositions(rows, keyOf).map(({ key, top, left }) => {
    const old = before.get(key);
    return old && `${old.left - left}px ${old.top - top}px`;
  });
  rows.forEach((row, index) => {
    if (moves[index]) row.style.translate = moves[index];
  });
  requestAnimationFrame(() => {
    // Read once, so that the start is drawn before the way home begins.
    rows[0]?.getBoundingClientRect();
    rows.forEach((row, index) => {
      row.style.transition = transitions[index];
      row.style.translate = '';
    });
  });
};

/** For a component's setup: `track` reads whatever changes the order. */
export const animateListReorder = (
  elements: () => Iterable<HTMLElement>,
  keyOf: KeyOf,
  track: () => unknown,
) => {
  $effect.pre(() => {
    track();
    const before = untrack(() => measureReorderPositions(elements(), keyOf));
    if (before.length > 0) void tick().then(() => playReorderFlip(elements(), keyOf, before));
  });
};
