/** The curves that a drawn figure is cut from. Each runs down the page and never turns back up. */
export type Point = readonly [x: number, y: number];

/** Its start, then for each cubic curve two control points and the end. */
export type Edge = readonly Point[];

/** Both control points and the end of a curve. */
type Curve = readonly [x1: number, y1: number, x2: number, y2: number, x: number, y: number];

/** Closer than any screen can show. */
const HALVINGS = 40;

export const makeEdge = (start: Point, curves: readonly Curve[]): Edge => [
  start,
  ...curves.flatMap(([x1, y1, x2, y2, x, y]): Point[] => [
    [x1, y1],
    [x2, y2],
    [x, y],
  ]),
];

export const startOfEdge = (edge: Edge) => edge[0];
export const endOfEdge = (edge: Edge) => edge[edge.length - 1];

/** Where the edge is at a height; above and below it, where it starts and ends. */
export const xOfEdgeAt = (edge: Edge, y: number): number => {
  if (y <= startOfEdge(edge)[1]) return startOfEdge(edge)[0];
  if (y >= endOfEdge(edge)[1]) return endOfEdge(edge)[0];
  const { curve, t } = findCrossing(edge, y);
  return cubicAt(curve, 0, t);
};

/** The part of the edge below a height that it passes. */
export const edgeBelow = (edge: Edge, y: number): Edge => {
  const { index, curve, t } = findCrossing(edge, y);
  const between = (a: Point, b: Point): Point => [
    a[0] + (b[0] - a[0]) * t,
    a[1] + (b[1] - a[1]) * t,
  ];
  const [from, c1, c2, to] = curve;
  const middle = between(c1, c2);
  const second = between(c2, to);
  const bend = between(middle, second);
  const split = between(between(between(from, c1), middle), bend);
  return [split, bend, second, ...edge.slice(index + 3)];
};

export const mirrorEdge = (edge: Edge, axis: number): Edge =>
  edge.map(([x, y]) => [2 * axis - x, y]);

/** The shape between two edges, as SVG draws it: down the first and back up the second. */
export const pathBetween = (down: Edge, up: Edge): string =>
  `M${drawEdge(down)}L${drawEdge(up.toReversed())}Z`;

const findCrossing = (edge: Edge, y: number) => {
  let index = 0;
  while (edge[index + 3][1] < y) index += 3;
  const curve = edge.slice(index, index + 4);

  let [above, below] = [0, 1];
  for (let halving = 0; halving < HALVINGS; halving++) {
    const middle = (above + below) / 2;
    if (cubicAt(curve, 1, middle) < y) above = middle;
    else below = middle;
  }
  return { index, curve, t: (above + below) / 2 };
};

const cubicAt = ([from, c1, c2, to]: Edge, axis: 0 | 1, t: number) => {
  const u = 1 - t;
  return (
    from[axis] * u ** 3 + 3 * c1[axis] * t * u ** 2 + 3 * c2[axis] * t ** 2 * u + to[axis] * t ** 3
  );
};

const drawEdge = ([start, ...rest]: Edge) =>
  rest.reduce(
    (path, point, index) => `${path}${index % 3 === 0 ? 'C' : ' '}${drawPoint(point)}`,
    drawPoint(start),
  );

const drawPoint = (point: Point) => point.map((value) => Math.round(value * 1000) / 1000).join(' ');
