/** The body seen from the front, as the body map and the choice of an injection site draw it. */
import {
  edgeBelow,
  endOfEdge,
  makeEdge,
  mirrorEdge,
  pathBetween,
  startOfEdge,
  xOfEdgeAt,
  type Edge,
  type Point,
} from './figureEdges.ts';

/** The box that the figure is drawn in. All heights and places are in its units, from the top left. */
export const FIGURE_SIZE = { width: 100, height: 176 } as const;

/** The figure is the same on both sides of this line. */
export const FIGURE_MID_X = FIGURE_SIZE.width / 2;

export const FIGURE_LANDMARKS = {
  crown: 8,
  chin: 32,
  collar: 40,
  crotch: 96,
  sole: 174,
  fingertip: 114.4,
} as const;

const { crown, collar, crotch, sole, fingertip } = FIGURE_LANDMARKS;

// The edges on the right of the drawing; those on the left mirror them.

const SHOULDER: Point = [74.6, 44.4];
const ARMPIT_HEIGHT = 48;

/** Above the armpit it lies inside the body. */
const torsoSide = makeEdge([67.8, collar], [[67.75, 58, 67.1, 78, 66.8, crotch]]);
const torsoBelowArmpit = edgeBelow(torsoSide, ARMPIT_HEIGHT);
const [armpit] = torsoBelowArmpit;

const headToArmpit = makeEdge(
  [FIGURE_MID_X, crown],
  [
    [55.6, 8, 59.6, 12.6, 59.6, 20.5],
    [59.6, 24.8, 59, 27.4, 57.2, 29.4],
    [55, 31.6, 54.8, 32.2, 54.8, 34],
    [54.8, 35.6, 55, 37.2, 55.2, 39],
    [61.8, 40.2, 68.8, 41.4, ...SHOULDER],
    [72.6, 45.6, 70.2, 47.4, ...armpit],
  ],
);
const bodySide: Edge = [...headToArmpit, ...torsoBelowArmpit.slice(1)];

const armOutside = makeEdge(SHOULDER, [
  [77.5, 46, 78.7, 50.5, 78.7, 55],
  [78.7, 63, 78.1, 72, 77.7, 80],
  [77.3, 88, 77.1, 95, 76.7, 101],
  [78.3, 104.5, 77.9, 111, 75.9, fingertip],
]);
const armInside = makeEdge(SHOULDER, [
  [70.6, 45.2, 69.7, 47.2, 70.2, 48],
  [70.6, 54, 72, 60, 72.3, 66],
  [72.6, 74, 72.9, 84, 73.1, 92],
  [73.3, 96, 73.5, 99, 73.5, 101],
  [71.9, 104.5, 72.7, 111.5, 74.1, fingertip],
]);

const legOutside = makeEdge(endOfEdge(torsoSide), [
  [66.2, 108, 64.6, 120, 63.4, 128],
  [62.6, 134, 62.2, 142, 61.6, 148],
  [61, 156, 59.4, 165.5, 58.8, 169],
  [59.2, 172, 60.4, 173.4, 61.4, sole],
]);
const legInside = makeEdge(
  [FIGURE_MID_X, crotch],
  [
    [52.2, 106, 53.8, 116, 54.4, 126],
    [55, 134, 55.4, 142, 55.4, 150],
    [55.4, 158, 55.3, 165, 55.2, 169],
    [55.15, 172, 55.1, 173.4, 55, sole],
  ],
);

/** A closed piece of the figure; its edges start and end at the same heights. */
interface Part {
  readonly left: Edge;
  readonly right: Edge;
}

const mirrored = (edge: Edge) => mirrorEdge(edge, FIGURE_MID_X);
const twin = ({ left, right }: Part): Part => ({ left: mirrored(right), right: mirrored(left) });

const body: Part = { left: mirrored(bodySide), right: bodySide };
const arm: Part = { left: armInside, right: armOutside };
const leg: Part = { left: legInside, right: legOutside };
const parts = [body, arm, twin(arm), leg, twin(leg)];

/** All parts wind the same way, so that none cuts a hole where they overlap. */
export const FIGURE_OUTLINE_PATH = parts
  .map(({ left, right }) => pathBetween(right, left))
  .join('');

export type Span = [left: number, right: number];

/** The body map asks for the same heights over and over while it fits its regions. */
const knownSpans = new Map<number, readonly Span[]>();

/** The stretches that the figure covers at a height, from left to right. */
export const bodySpansAt = (y: number): Span[] => {
  let spans = knownSpans.get(y);
  if (!spans) knownSpans.set(y, (spans = findSpans(y)));
  return spans.map(([left, right]) => [left, right]);
};

const findSpans = (y: number) => {
  const covered = parts
    .filter(({ right }) => startOfEdge(right)[1] <= y && y <= endOfEdge(right)[1])
    .map(({ left, right }): Span => [xOfEdgeAt(left, y), xOfEdgeAt(right, y)])
    .sort(([a], [b]) => a - b);

  const spans: Span[] = [];
  for (const [left, right] of covered) {
    const previous = spans.at(-1);
    if (previous && left <= previous[1]) previous[1] = Math.max(previous[1], right);
    else spans.push([left, right]);
  }
  return spans;
};
