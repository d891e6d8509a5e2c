/** Two benchmarks are chosen from the list to be compared. All works on ids, so that others may go. */
type Listed = readonly { readonly id: string }[];

/** In the order of the list, without what has gone from it. */
export const orderSelection = (selection: readonly string[], list: Listed): string[] =>
  list.flatMap(({ id }) => (selection.includes(id) ? [id] : []));

/** Their places in the list. */
export interface SelectedPair {
  readonly left: number;
  readonly right: number;
}

export const findSelectedPair = (
  selection: readonly string[],
  list: Listed,
): SelectedPair | undefined => {
  const places = list.flatMap(({ id }, place) => (selection.includes(id) ? [place] : []));
  return places.length === 2 ? { left: places[0], right: places[1] } : undefined;
};

/** A third one takes the place of the earlier of the two. */
export const toggleSelection = (
  selection: readonly string[],
  id: string,
  list: Listed,
): string[] => {
  const selected = orderSelection(selection, list);
  if (selected.includes(id)) return selected.filter((other) => other !== id);
  return orderSelection([...selected.slice(-1), id], list);
};

export type PairSideName = keyof SelectedPair;

/** The two never meet or change sides. */
export const canStep = (
  { left, right }: SelectedPair,
  side: PairSideName,
  step: 1 | -1,
  list: Listed,
): boolean => {
  const to = (side === 'left' ? left : right) + step;
  return side === 'left' ? to >= 0 && to < right : to > left && to < list.length;
};

export const stepSelectedPair = (
  selection: readonly string[],
  side: PairSideName,
  step: 1 | -1,
  list: Listed,
): string[] => {
  const pair = findSelectedPair(selection, list);
  if (!pair || !canStep(pair, side, step, list)) return orderSelection(selection, list);
  const moved = { ...pair, [side]: pair[side] + step };
  return [list[moved.left].id, list[moved.right].id];
};
