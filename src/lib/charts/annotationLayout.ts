/**
 * Where the person's history stands on a plot. Points are spaced evenly, whatever time lies between
 * them: a day between two points takes its place between the two.
 */
import type { ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

export interface AnnotationEdge {
  readonly x: number;
  readonly annotation: ChartAnnotation;
}

/** Times that touch each other, drawn as one. */
export interface AnnotationBand {
  readonly key: string;
  readonly x1: number;
  readonly x2: number;
  /** Where a time began, if it began on the plot. */
  readonly edges: readonly AnnotationEdge[];
  readonly annotations: readonly ChartAnnotation[];
}

/** Moments too close to each other to be told apart. */
export interface AnnotationMark {
  readonly key: string;
  readonly x: number;
  readonly annotations: readonly ChartAnnotation[];
}

export interface PlacedAnnotations {
  readonly bands: readonly AnnotationBand[];
  readonly marks: readonly AnnotationMark[];
}

export interface AnnotationHover {
  readonly x: number;
  readonly y: number;
  /** Whether there is room above it. */
  readonly above: boolean;
  readonly annotations: readonly ChartAnnotation[];
}

/** By day, the earliest first. */
type Points = readonly { readonly x: EpochDay }[];

/** A single point has no days beside it to place anything on. */
export const MIN_ANNOTATED_POINTS = 2;
const MARK_MERGE_PX = 5;

export const plotXOfDay = (points: Points, day: EpochDay, width: number): number => {
  if (points.length < 2 || day <= points[0].x) return 0;
  if (day >= points.at(-1)!.x) return width;
  const before = points.findLastIndex(({ x }) => x <= day);
  const [from, to] = [points[before].x, points[before + 1].x];
  return ((before + (day - from) / (to - from)) * width) / (points.length - 1);
};

export const layoutChartAnnotations = (
  annotations: readonly ChartAnnotation[],
  points: Points,
  width: number,
): PlacedAnnotations => {
  if (points.length < MIN_ANNOTATED_POINTS) return { bands: [], marks: [] };
  const xOf = (day: EpochDay) => plotXOfDay(points, day, width);
  const ofShape = (shape: ChartAnnotation['shape']) =>
    annotations.filter((annotation) => annotation.shape === shape);
  return { bands: joinBands(ofShape('span'), xOf), marks: joinMarks(ofShape('point'), xOf) };
};

type XOfDay = (day: EpochDay) => number;

const joinBands = (spans: readonly ChartAnnotation[], xOf: XOfDay) => {
  const bands: AnnotationBand[] = [];
  for (const annotation of spans) {
    const x1 = xOf(annotation.fromEpochDay);
    const x2 = xOf(annotation.toEpochDay);
    const edges = annotation.startsInRange ? [{ x: x1, annotation }] : [];
    const latest = bands.at(-1);
    if (latest && x1 <= latest.x2) {
      bands[bands.length - 1] = {
        ...latest,
        x2: Math.max(latest.x2, x2),
        edges: [...latest.edges, ...edges],
        annotations: [...latest.annotations, annotation],
      };
    } else bands.push({ key: annotation.id, x1, x2, edges, annotations: [annotation] });
  }
  return bands;
};

/** A chain of moments, each close to the one before, becomes one mark in their middle. */
const joinMarks = (moments: readonly ChartAnnotation[], xOf: XOfDay): AnnotationMark[] => {
  const chains: AnnotationEdge[][] = [];
  for (const annotation of moments) {
    const x = xOf(annotation.fromEpochDay);
    const latest = chains.at(-1);
    if (latest && x - latest.at(-1)!.x < MARK_MERGE_PX) latest.push({ x, annotation });
    else chains.push([{ x, annotation }]);
  }
  return chains.map((chain) => ({
    key: chain[0].annotation.id,
    x: chain.reduce((sum, { x }) => sum + x, 0) / chain.length,
    annotations: chain.map(({ annotation }) => annotation),
  }));
};

/** How many days a point stands for: those until the next one. */
export const pointSlotDays = (points: Points, index: number): number => {
  const before = Math.min(index, points.length - 2);
  if (!points[index] || before < 0) return 1;
  return Math.max(1, points[before + 1].x - points[before].x);
};

/** Moments come before times that last. */
export const findAnnotationsAtPoint = (
  annotations: readonly ChartAnnotation[],
  points: Points,
  index: number,
): ChartAnnotation[] => {
  if (!points[index]) return [];
  const first = points[index].x;
  const last = first + pointSlotDays(points, index) - 1;
  const touching = annotations.filter(
    ({ fromEpochDay, toEpochDay }) => fromEpochDay <= last && toEpochDay >= first,
  );
  return ['point', 'span'].flatMap((shape) => touching.filter((one) => one.shape === shape));
};
