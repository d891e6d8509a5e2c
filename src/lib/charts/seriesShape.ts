/** A row of values as a line and the area below it. */

/** One for each place of the plot; null where there is none. */
export type Values = readonly (number | null)[];

export interface Dot {
  readonly x: number;
  readonly y: number;
}

export interface PlotBox {
  readonly width: number;
  readonly height: number;
  readonly min: number;
  readonly max: number;
}

export interface SeriesShape {
  /** Paths of SVG. */
  readonly line: string;
  readonly fill: string;
  readonly dots: readonly (Dot | null)[];
  readonly last: Dot | null;
}

/** Draws a straight line over each gap; before the first value and after the last there is none. */
export const bridgeGaps = (values: Values): Values =>
  values.map((value, index) => {
    if (value !== null) return value;
    const before = values.findLastIndex((other, at) => at < index && other !== null);
    const after = values.findIndex((other, at) => at > index && other !== null);
    if (before < 0 || after < 0) return null;
    const [from, to] = [values[before]!, values[after]!];
    return from + ((to - from) * (index - before)) / (after - before);
  });

/** Places are evenly spaced; what lies beyond the scale is drawn at its edge. */
export const buildSeriesShape = (values: Values, box: PlotBox, smooth: boolean): SeriesShape => {
  const dots = values.map((value, index) =>
    value === null ? null : { x: xOfPlace(index, values.length, box), y: yOfValue(value, box) },
  );
  const runs = splitRuns(dots);
  const lines = runs.map((run) => (smooth ? curveThrough(run) : straightThrough(run)));
  const floors = runs.map((run) => `V${box.height}H${run[0].x}Z`);
  return {
    line: lines.join(''),
    fill: lines.map((line, index) => line + floors[index]).join(''),
    dots,
    last: dots.findLast((dot) => dot !== null) ?? null,
  };
};

const thousandths = (value: number) => Math.round(value * 1000) / 1000;

const xOfPlace = (index: number, count: number, { width }: PlotBox) =>
  thousandths(count === 1 ? width / 2 : (width * index) / (count - 1));

const yOfValue = (value: number, { height, min, max }: PlotBox) => {
  if (max === min) return height;
  const shown = Math.min(max, Math.max(min, value));
  return thousandths(height - ((shown - min) / (max - min)) * height);
};

const splitRuns = (dots: readonly (Dot | null)[]) => {
  const runs: Dot[][] = [];
  dots.forEach((dot, index) => {
    if (!dot) return;
    if (index > 0 && dots[index - 1]) runs.at(-1)!.push(dot);
    else runs.push([dot]);
  });
  return runs;
};

const point = ({ x, y }: Dot) => `${x} ${y}`;

const straightThrough = (run: readonly Dot[]) => `M${run.map(point).join('L')}`;

/**
 * Through every dot, and never higher or lower than the dots on both sides: a curve must not show a
 * better or worse day than there was.
 */
const curveThrough = (run: readonly Dot[]) => {
  const slopes = slopesAt(run);
  const pieces = run.slice(1).map((to, index) => {
    const from = run[index];
    const third = (to.x - from.x) / 3;
    const leaving = { x: from.x + third, y: from.y + third * slopes[index] };
    const arriving = { x: to.x - third, y: to.y - third * slopes[index + 1] };
    const bends = [leaving, arriving].map(({ x, y }) => ({ x: thousandths(x), y: thousandths(y) }));
    return `C${[...bends, to].map(point).join(' ')}`;
  });
  return `M${point(run[0])}${pieces.join('')}`;
};

const slopesAt = (run: readonly Dot[]) => {
  const rises = run.slice(1).map(({ x, y }, index) => (y - run[index].y) / (x - run[index].x));
  return run.map((_, index) => {
    const [before, after] = [rises[index - 1] ?? rises[index], rises[index] ?? rises[index - 1]];
    // The harmonic mean stays below twice the flatter side; a turn is level.
    return before * after > 0 ? (2 * before * after) / (before + after) : 0;
  });
};
