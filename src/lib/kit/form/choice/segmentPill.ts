/** The mark under the chosen segment: it stretches towards the next one and draws in behind it. */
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
  type EdgeMotion,
} from '#lib/shell/motion/edgeMotions.ts';

export interface SegmentPill {
  readonly box: Box;
  readonly left: number;
  readonly right: number;
  readonly near: EdgeMotion;
  readonly far: EdgeMotion;
}

/**
 * Keeps no state of its own: the caller passes the last result back as `pill`, and its box tells
 * which way the mark travels. Without one there is nothing to travel from, so the mark is placed
 * at once.
 */
export const placePill = (
  pill: SegmentPill | undefined,
  segment: HTMLElement,
  row: HTMLElement,
  instant: boolean,
): SegmentPill => {
  const box = boxInHost(segment);
  const { left, right } = insetsWithin(box, { w: row.clientWidth, h: row.clientHeight });
  if (!pill || instant) {
    return { box, left, right, near: INSTANT_EDGE_MOTION, far: INSTANT_EDGE_MOTION };
  }
  // The segment stayed where it was, so the motions remain, but the insets are taken anew because
  // the row may have changed its size.
  if (sameRect(pill.box, box)) return { ...pill, left, right };
  const { near = EDGE_MOTION, far = EDGE_MOTION } = edgeMotionsFor(
    moveDirection(pill.box, box, 'x'),
  );
  return { box, left, right, near, far };
};

export const pillStyle = ({ left, right, near, far }: SegmentPill) =>
  [`--pill-left: ${left}px`, `--pill-right: ${right}px`, ...edgeStyles({ near, far })].join('; ');
