/** Finds room inside the body for the mark of a region that was felt both ways. */
import { bodySpansAt, FIGURE_MID_X } from '../bodyFigure.ts';
import { REGION_PANELS, type FigureBox } from './regionPanels.ts';

/** Two bars, one below the other, in the figure's units. */
export const MIXED_MARK = { width: 3.8, barHeight: 1.4, secondBar: 2.9, height: 4.3 } as const;

const MARGIN = 0.5;
const STEP = 0.25;
/** Steps add up to a little more or less than what they should reach. */
const ROUNDING = 1e-9;
/** Bands that differ by less are as good as each other. */
const SAME_FIT = 0.01;

export interface MarkPlace {
  readonly band: FigureBox;
  /** The top left corner of the first bar. */
  readonly at: { readonly x: number; readonly y: number };
}

interface Extent {
  readonly width: number;
  readonly middle: number;
}

/** The widest stretch of the body inside a band, at a height. */
const extentAt = ({ left, width }: FigureBox, y: number): Extent | undefined =>
  bodySpansAt(y)
    .map(([from, to]) => [Math.max(from, left), Math.min(to, left + width)])
    .filter(([from, to]) => to > from)
    .map(([from, to]) => ({ width: to - from, middle: (from + to) / 2 }))
    .reduce<Extent | undefined>(
      (widest, extent) => (widest && widest.width >= extent.width ? widest : extent),
      undefined,
    );

const heightsBetween = (from: number, to: number) =>
  Array.from(
    { length: Math.floor((to - from + ROUNDING) / STEP) + 1 },
    (_, at) => from + at * STEP,
  );

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

const surveyBand = (band: FigureBox) => {
  const rows = heightsBetween(band.top, band.top + band.height).flatMap((y) => {
    const extent = extentAt(band, y);
    return extent ? [{ y, width: extent.width }] : [];
  });
  const total = sum(rows.map(({ width }) => width));
  return {
    area: total * STEP,
    centre: total > 0 ? sum(rows.map(({ y, width }) => y * width)) / total : band.top,
  };
};

/** How much room a mark has that begins at a height, and where the middle of that room is. */
const fitAt = (band: FigureBox, y: number) => {
  const extents = heightsBetween(y - MARGIN, y + MIXED_MARK.height + MARGIN).map((row) =>
    extentAt(band, row),
  );
  const covered = extents.filter((extent) => extent !== undefined);
  if (covered.length < extents.length) return { room: 0, x: FIGURE_MID_X, y };
  return {
    room: Math.min(...covered.map(({ width }) => width)),
    x: sum(covered.map(({ middle }) => middle)) / covered.length,
    y,
  };
};

/** As near to the middle of the band as the mark fits, else where it has the most room. */
const fitInBand = (band: FigureBox) => {
  const first = band.top + MARGIN;
  const last = band.top + band.height - MIXED_MARK.height - MARGIN;
  const { area, centre } = surveyBand(band);
  const wished = Math.min(last, Math.max(first, centre - MIXED_MARK.height / 2));
  const atWish = fitAt(band, wished);
  if (atWish.room >= MIXED_MARK.width + MARGIN) return { band, area, ...atWish };

  const distance = ({ y }: { y: number }) => Math.abs(y - wished);
  const best = heightsBetween(first, last)
    .map((y) => fitAt(band, y))
    .filter(({ room }) => room > 0)
    .reduce<typeof atWish | undefined>((best, fit) => {
      if (!best || fit.room > best.room + ROUNDING) return fit;
      const isAsGood = fit.room >= best.room - ROUNDING;
      return isAsGood && distance(fit) < distance(best) ? fit : best;
    }, undefined);
  return { band, area, ...(best ?? atWish) };
};

const placeMark = (bands: readonly FigureBox[]): MarkPlace => {
  const { band, x, y } = bands.map(fitInBand).reduce((best, fit) => {
    const gain = fit.room - best.room;
    if (Math.abs(gain) > SAME_FIT) return gain > 0 ? fit : best;
    return fit.area > best.area + ROUNDING ? fit : best;
  });
  return { band, at: { x: x - MIXED_MARK.width / 2, y } };
};

const places = new Map<string, MarkPlace>();

/** Nothing for a region that isn't on the figure. It takes a moment, so only marks that show are placed. */
export const regionMarkAt = (region: string): MarkPlace | undefined => {
  const panel = REGION_PANELS.find((candidate) => candidate.region === region);
  if (panel && !places.has(region)) places.set(region, placeMark(panel.bands));
  return places.get(region);
};
