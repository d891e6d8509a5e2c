/** Finds room for the labels of points, clear of everything that is drawn and of each other. */

export interface Spot {
  readonly px: number;
  readonly py: number;
}

export interface Segment {
  readonly from: Spot;
  readonly to: Spot;
}

/** A line, or a point as a line without a length, with how far its ink reaches. */
export interface Ink extends Segment {
  readonly reach: number;
}

export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface LabelSize {
  readonly width: number;
  readonly ascent: number;
  readonly descent: number;
}

export interface PlacedLabel {
  /**
   * The edge that the anchor names: the left one for "start", the right one for "end".
   */
  readonly x: number;
  /** Of the baseline. */
  readonly y: number;
  readonly anchor: 'start' | 'end';
}

const LABEL_OFFSET_X = 6;
const LABEL_OFFSET_Y = 2;
const LABEL_CLEARANCE = 2;

const cornersOf = ({ left, top, right, bottom }: Box): Spot[] =>
  [left, right].flatMap((px) => [top, bottom].map((py) => ({ px, py })));

/**
 * Zero inside the box or on its edge. Beside it, only the axis on which the point lies outside
 * counts; off a corner, both do.
 */
const pointToBox = ({ px, py }: Spot, { left, top, right, bottom }: Box) =>
  Math.hypot(Math.max(left - px, 0, px - right), Math.max(top - py, 0, py - bottom));

const pointToSegment = ({ px, py }: Spot, { from, to }: Segment) => {
  const [dx, dy] = [to.px - from.px, to.py - from.py];
  // Where the nearest place lies along the line, 0 at its start and 1 at its end. A segment
  // without length would divide by zero, so it divides by 1 and yields 0.
  const along = ((px - from.px) * dx + (py - from.py) * dy) / (dx * dx + dy * dy || 1);
  const share = Math.min(1, Math.max(0, along));
  return Math.hypot(px - from.px - share * dx, py - from.py - share * dy);
};

/**
 * Each corner gets the sign of the side of the line it lies on. Only if all four agree does the
 * line miss the box; otherwise the extents decide whether the segment itself reaches it. For a
 * single point all signs are 0, so the extents alone tell whether it lies in the box.
 */
const crosses = ({ from, to }: Segment, box: Box) => {
  const sides = cornersOf(box).map(({ px, py }) =>
    Math.sign((to.px - from.px) * (py - from.py) - (to.py - from.py) * (px - from.px)),
  );
  return (
    Math.abs(sides.reduce((sum, side) => sum + side)) < sides.length &&
    Math.min(from.px, to.px) <= box.right &&
    Math.max(from.px, to.px) >= box.left &&
    Math.min(from.py, to.py) <= box.bottom &&
    Math.max(from.py, to.py) >= box.top
  );
};

/**
 * Once they don't cross, the shortest way starts at an end of the segment or at a corner of the
 * box, so these six distances are enough.
 */
export const distanceSegmentToBox = (segment: Segment, box: Box): number =>
  crosses(segment, box)
    ? 0
    : Math.min(
        ...[segment.from, segment.to].map((end) => pointToBox(end, box)),
        ...cornersOf(box).map((corner) => pointToSegment(corner, segment)),
      );

/**
 * Boxes closer than the clearance count as overlapping, even if they don't touch.
 */
const overlap = (a: Box, b: Box) =>
  a.left < b.right + LABEL_CLEARANCE &&
  b.left < a.right + LABEL_CLEARANCE &&
  a.top < b.bottom + LABEL_CLEARANCE &&
  b.top < a.bottom + LABEL_CLEARANCE;

/** To the right before the left, above before below. */
const boxesAround = ({ px, py }: Spot, { width, ascent, descent }: LabelSize) => {
  const height = ascent + descent;
  return [py - LABEL_OFFSET_Y - height, py + LABEL_OFFSET_Y].flatMap((top) =>
    (['start', 'end'] as const).map((anchor) => {
      // For "end" the box is shifted by its own width, so its right edge stays 6 from the point.
      const left = anchor === 'start' ? px + LABEL_OFFSET_X : px - LABEL_OFFSET_X - width;
      return { anchor, box: { left, top, right: left + width, bottom: top + height } };
    }),
  );
};

interface Surroundings<Point> {
  /** The side of the square that all labels stay in. */
  readonly side: number;
  /** Labelled points lie at least this far apart. */
  readonly minGap: number;
  readonly ink: readonly Ink[];
  readonly keepOut: Box;
  readonly measure: (point: Point) => LabelSize;
}

type Labelled = Spot & { readonly weight: number; readonly slot: number };

/** By the points' slots. The heaviest choose first; who finds no room goes without. */
export const placePointLabels = <Point extends Labelled>(
  points: readonly Point[],
  { side, minGap, ink, keepOut, measure }: Surroundings<Point>,
): Map<number, PlacedLabel> => {
  const labels = new Map<number, PlacedLabel>();
  const labelled: Spot[] = [];
  // Starting with the kept-out box lets one overlap test cover it and the labels placed later.
  const taken = [keepOut];
  // The ink must include the points' own dots if labels are to stay off them; nothing here adds
  // them. A dot with a reach of 4 needs 6 of distance, which the sideways offset just gives.
  const isFree = (box: Box) =>
    Math.min(box.left, box.top) >= 0 &&
    Math.max(box.right, box.bottom) <= side &&
    !taken.some((other) => overlap(box, other)) &&
    ink.every((drawn) => distanceSegmentToBox(drawn, box) >= drawn.reach + LABEL_CLEARANCE);

  // Sorts a copy, as the points are read-only. Equal weights keep their input order.
  for (const point of points.toSorted((one, other) => other.weight - one.weight)) {
    const isNear = ({ px, py }: Spot) => Math.hypot(px - point.px, py - point.py) < minGap;
    // Only points that got a label hold others off, so one that found no room leaves its
    // neighbours free to try.
    if (labelled.some(isNear)) continue;
    const size = measure(point);
    const found = boxesAround(point, size).find(({ box }) => isFree(box));
    if (!found) continue;
    const { anchor, box } = found;
    labelled.push(point);
    taken.push(box);
    // Slots must be unique among the points, or a later label replaces an earlier one while the
    // earlier box still takes up room.
    labels.set(point.slot, {
      x: anchor === 'start' ? box.left : box.right,
      y: box.top + size.ascent,
      anchor,
    });
  }
  return labels;
};
