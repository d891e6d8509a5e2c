/** What an area chart is given, and the small reckonings of its frame. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { BrandRole } from '#lib/theme/brandRoles.ts';
import type { Dot, Values } from './seriesShape.ts';

export interface AreaPoint {
  readonly x: EpochDay;
  /** Null where nothing was recorded. */
  readonly y: number | null;
}

export type FormatValue = (value: number) => string;

/** A second series over the first, with as many values as there are points. */
export interface ChartOverlay {
  readonly values: Values;
  readonly min: number;
  readonly max: number;
  readonly name: string;
  readonly formatValue: FormatValue;
  /** Both series are measured on the scale beside the plot. */
  readonly sharedScale?: boolean;
  readonly role: BrandRole;
}

/** Rings around some of the points. */
export interface ChartHighlight {
  readonly at: readonly boolean[];
  readonly role: BrandRole;
}

/** The place that the pointer or the keyboard is on. */
export interface ScrubState {
  readonly index: number;
  readonly x: number;
  readonly dot: Dot | null;
  readonly overlayDot: Dot | null;
}

export const CHART_PLOT_HEIGHT = 132;
/** Room for the rings at the edges, in px. */
export const PLOT_INSET = 7;

/** The middle one stays blank where rounding would repeat another. */
export const buildScaleLabels = (min: number, max: number, format: FormatValue) => {
  const [low, middle, high] = [min, min + (max - min) / 2, max].map(format);
  return { max: high, mid: middle === low || middle === high ? undefined : middle, min: low };
};

/** The place nearest to a pointer, whose x is measured from the edge of the plot box. */
export const scrubIndexAt = (x: number, width: number, count: number) =>
  Math.min(count - 1, Math.max(0, Math.round((x / width) * Math.max(1, count - 1))));

/** Keeps the readout away from what it reads. */
export const placeReadout = (
  { x, y }: Dot,
  { width, height }: { readonly width: number; readonly height: number },
) => ({ left: x > width / 2, below: y < height / 2 });
