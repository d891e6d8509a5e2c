/**
 * First all reads of the page, then all writes. A read after a write has the browser lay the page
 * out once more: a list that measures and moves its items one by one pays that for each of them.
 */

/** Measures every item before the first of them is moved. */
export const measureThenMove = <Item, Measure>(
  items: Iterable<Item>,
  measure: (item: Item) => Measure,
  move: (item: Item, measured: Measure) => void,
) => {
  const measured = Array.from(items, (item) => [item, measure(item)] as const);
  for (const [item, found] of measured) move(item, found);
};

let changes: (() => void)[] = [];

/** Transitions that begin together are asked one after the other: the change waits for the last. */
export const afterMeasuring = (change: () => void) => {
  if (changes.push(change) > 1) return;
  queueMicrotask(() => {
    const due = changes;
    changes = [];
    for (const apply of due) apply();
  });
};
