/** The mark under the active item of a navigation, and how it moves to another one. */
import {
  boxInHost,
  EDGE_MOTION,
  edgeMotionsFor,
  edgeStyles,
  INSTANT_EDGE_MOTION,
  insetsWithin,
  moveDirection,
  sameRect,
  type Box,
  type Direction,
  type EdgeMotion,
} from '../motion/edgeMotions.ts';

export type NavAxis = 'x' | 'y';

export interface PillState {
  readonly box: Box;
  readonly host: Pick<Box, 'w' | 'h'>;
  readonly at: ReturnType<typeof insetsWithin>;
  readonly shown: boolean;
  readonly near: EdgeMotion;
  readonly far: EdgeMotion;
  readonly crossNear: EdgeMotion;
  readonly crossFar: EdgeMotion;
}

const everyEdge = (motion: EdgeMotion) => ({
  near: motion,
  far: motion,
  crossNear: motion,
  crossFar: motion,
});

const NO_BOX = { x: 0, y: 0, w: 0, h: 0 };

export const HIDDEN_PILL: PillState = {
  box: NO_BOX,
  host: NO_BOX,
  at: { left: 0, right: 0, top: 0, bottom: 0 },
  shown: false,
  ...everyEdge(EDGE_MOTION),
};

const ANCHORS = {
  x: { near: 'left bottom', far: 'right bottom' },
  y: { near: 'center top', far: 'center bottom' },
};

interface Placement {
  readonly pill: PillState;
  readonly dir: Direction;
  /** Where the item's own greeting turns about. */
  readonly anchor?: string;
}

/**
 * Turns the current pill and the measured item into the next pill. `dir` stays 0 unless a shown
 * pill moves to another place with `animate` on; that case also brings an `anchor`.
 */
export const nextPillState = (
  pill: PillState,
  item: HTMLElement | undefined,
  hostElement: HTMLElement | undefined,
  axis: NavAxis,
  animate: boolean,
): Placement => {
  // An item without width or height, as under `display: none`, counts as missing. The pill keeps
  // its last box and loses only `shown`; one already hidden comes back as the same object.
  if (!hostElement || !item?.offsetWidth || !item.offsetHeight) {
    return { pill: pill.shown ? { ...pill, shown: false } : pill, dir: 0 };
  }
  const box = boxInHost(item);
  const host = { w: hostElement.clientWidth, h: hostElement.clientHeight };
  const sameHost = host.w === pill.host.w && host.h === pill.host.h;
  // A resized host gets past this even with an equal box, since `at` is worked out from both.
  if (pill.shown && sameHost && sameRect(pill.box, box)) return { pill, dir: 0 };

  const moved = { box, host, at: insetsWithin(box, host), shown: true };
  // The box of a hidden pill is merely where it was last seen, so no edge may travel from there.
  if (!pill.shown) return { pill: { ...moved, ...everyEdge(INSTANT_EDGE_MOTION) }, dir: 0 };
  if (!animate) return { pill: { ...moved, ...everyEdge(EDGE_MOTION) }, dir: 0 };

  const dir = moveDirection(pill.box, box, axis);
  // The other axis gets a direction of its own for the cross edges; it never reaches the returned
  // `dir`.
  const cross = edgeMotionsFor(moveDirection(pill.box, box, axis === 'x' ? 'y' : 'x'));
  // On `x` a `dir` of -1 gives 'left bottom'; any other, 0 included, gives 'right bottom'.
  return {
    pill: { ...moved, ...edgeMotionsFor(dir), crossNear: cross.near, crossFar: cross.far },
    dir,
    anchor: ANCHORS[axis][dir === -1 ? 'near' : 'far'],
  };
};

/**
 * A left inset of 8 becomes `--pill-left: 8px`. `shown` has no part in the string.
 */
export const pillStyle = ({ at, near, far, crossNear, crossFar }: PillState): string =>
  [
    ...Object.entries(at).map(([side, inset]) => `--pill-${side}: ${inset}px`),
    ...edgeStyles({ near, far, 'cross-near': crossNear, 'cross-far': crossFar }),
  ].join('; ');
