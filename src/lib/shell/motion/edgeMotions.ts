/** A mark that slides to another item stretches towards it: its front edge runs ahead. */

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export interface EdgeMotion {
  readonly dur: string;
  readonly ease: string;
  readonly delay: string;
}

export const EDGE_MOTION: EdgeMotion = {
  dur: 'var(--dur-med)',
  ease: 'var(--ease-out-soft)',
  delay: '0ms',
};
/**
 * Starts a step later and takes the slow duration, so the mark is stretched while the front edge
 * is already ahead.
 */
export const TRAILING_EDGE_MOTION: EdgeMotion = {
  dur: 'var(--dur-slow)',
  ease: 'var(--ease-in-out)',
  delay: 'var(--stagger-step)',
};
export const INSTANT_EDGE_MOTION: EdgeMotion = { dur: '0ms', ease: 'linear', delay: '0ms' };

/** Where an item stands in its row. */
export const boxInHost = (item: HTMLElement): Box => ({
  x: item.offsetLeft,
  y: item.offsetTop,
  w: item.offsetWidth,
  h: item.offsetHeight,
});

/** The style of a mark that each of its edges follows in its own way. */
export const edgeStyles = (edges: Readonly<Record<string, EdgeMotion>>) =>
  Object.entries(edges).flatMap(([edge, { dur, ease, delay }]) => [
    `--pill-${edge}-dur: ${dur}`,
    `--pill-${edge}-ease: ${ease}`,
    `--pill-${edge}-delay: ${delay}`,
  ]);

/**
 * Differences below half a pixel count as standing still; exactly 0.5 counts as a move.
 */
const TOLERANCE_PX = 0.5;

export const sameRect = (a: Box, b: Box) =>
  (['x', 'y', 'w', 'h'] as const).every((side) => Math.abs(a[side] - b[side]) < TOLERANCE_PX);

/**
 * All four are distances inwards from the host's sides, as CSS `right` and `bottom` are: a box at
 * x 10, 50 wide, in a host of 200 has a right inset of 140.
 */
export const insetsWithin = ({ x, y, w, h }: Box, host: Pick<Box, 'w' | 'h'>) => ({
  left: x,
  right: host.w - (x + w),
  top: y,
  bottom: host.h - (y + h),
});

export type Direction = -1 | 0 | 1;

/**
 * 1 is towards larger coordinates, right or down, and -1 is left or up.
 */
export const moveDirection = (from: Box, to: Box, axis: 'x' | 'y'): Direction => {
  const distance = to[axis] - from[axis];
  if (Math.abs(distance) < TOLERANCE_PX) return 0;
  return distance > 0 ? 1 : -1;
};

/**
 * `near` is the left or top edge, `far` the right or bottom one. The edge on the side that is left
 * behind trails; with direction 0 neither does.
 */
export const edgeMotionsFor = (direction: Direction) => ({
  near: direction === 1 ? TRAILING_EDGE_MOTION : EDGE_MOTION,
  far: direction === -1 ? TRAILING_EDGE_MOTION : EDGE_MOTION,
});

/**
 * The axes are judged separately, so a diagonal move has one trailing edge on each.
 */
export const edgeMotionsBetween = (from: Box, to: Box) => {
  const { near: left, far: right } = edgeMotionsFor(moveDirection(from, to, 'x'));
  const { near: top, far: bottom } = edgeMotionsFor(moveDirection(from, to, 'y'));
  return { left, right, top, bottom };
};
