/** What every chart is made of: points with room around them, and days gathered into longer ones. */
import {
  dateOfEpochDay,
  epochDayOfYmd,
  startOfWeek,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

export interface ChartPoint {
  readonly x: EpochDay;
  readonly y: number;
}

export interface ChartSeries {
  /** By day, the earliest first. */
  readonly points: readonly ChartPoint[];
  readonly min: number;
  readonly max: number;
  readonly from: EpochDay;
  readonly to: EpochDay;
}

interface Scale {
  readonly min: number;
  readonly max: number;
}

/** `minimumPad`: the least room above and below, so that tiny differences look tiny. */
export const padScale = (values: readonly number[], minimumPad: number): Scale | null => {
  if (values.length === 0) return null;
  const [low, high] = [Math.min(...values), Math.max(...values)];
  const pad = Math.max(0.2 * (high - low), minimumPad);
  // Values that are never negative need no room below 0.
  return { min: low < 0 ? low - pad : Math.max(0, low - pad), max: high + pad };
};

/** What half a scale may be high, in units of 1, 10, 100 and so on. */
const ROUND_HALVES = [1, 2, 3, 4, 5, 6, 8, 10, 12];

/** Makes the scale a little larger, so that its ends and its middle are round numbers. */
export const roundScale = ({ min, max }: Scale): Scale => {
  const unit = 10 ** Math.floor(Math.log10((max - min) / 2));
  // Tenths and hundredths don't add up exactly.
  const exact = (value: number) => Number(value.toPrecision(12));
  const first = Math.floor(exact(min / unit));
  const half = ROUND_HALVES.find((size) => first + 2 * size >= exact(max / unit))!;
  return { min: exact(first * unit), max: exact((first + 2 * half) * unit) };
};

export const makeChartSeries = (
  points: readonly ChartPoint[],
  minimumPad: number,
): ChartSeries | null => {
  const scale = padScale(
    points.map(({ y }) => y),
    minimumPad,
  );
  if (points.length < 2 || !scale) return null;
  return { points, ...roundScale(scale), from: points[0].x, to: points.at(-1)!.x };
};

// Longer spans

/** How many days stand behind a point. */
export type ChartGrain = 'day' | 'week' | 'month';

export const MAX_CHART_POINTS = 60;

export const chooseChartGrain = (days: number): ChartGrain => {
  if (days <= MAX_CHART_POINTS) return 'day';
  return days / 7 <= MAX_CHART_POINTS ? 'week' : 'month';
};

export const floorToGrain = (day: EpochDay, grain: ChartGrain): EpochDay => {
  if (grain === 'day') return day;
  if (grain === 'week') return startOfWeek(day);
  const date = dateOfEpochDay(day);
  return epochDayOfYmd(date.getFullYear(), date.getMonth() + 1, 1)!;
};

export interface BucketedPoint extends ChartPoint {
  /** How many values were averaged. */
  readonly days: number;
}

/** `days` is the length of the span, also where it has few points. */
export const bucketByGrain = (
  points: readonly ChartPoint[],
  days: number,
): { grain: ChartGrain; points: BucketedPoint[] } => {
  const grain = chooseChartGrain(days);
  const buckets = [...Map.groupBy(points, ({ x }) => floorToGrain(x, grain))];
  return {
    grain,
    points: buckets
      .sort(([a], [b]) => a - b)
      .map(([x, list]) => ({
        x,
        y: list.reduce((sum, { y }) => sum + y, 0) / list.length,
        days: list.length,
      })),
  };
};

export interface AlignedRow {
  readonly x: EpochDay;
  readonly a: number | null;
  readonly b: number | null;
}

/** Two series day by day, with a gap where only one of them has a value. */
export const alignSeriesByX = (
  a: readonly ChartPoint[],
  b: readonly ChartPoint[],
): AlignedRow[] => {
  const [ofA, ofB] = [a, b].map((points) => new Map(points.map(({ x, y }) => [x, y])));
  return [...new Set([...ofA.keys(), ...ofB.keys()])]
    .sort((one, other) => one - other)
    .map((x) => ({ x, a: ofA.get(x) ?? null, b: ofB.get(x) ?? null }));
};

export const sharePercent = (part: number, whole: number): number =>
  part > 0 && whole > 0 ? (part / whole) * 100 : 0;
