/** The person's history along the time axis of a chart: what it is, and which part of it shows. */
import { rangeOverlaps } from './dayRanges.ts';
import { RECORD_KINDS, type RecordKind } from './recordKinds.ts';
import type { EpochDay } from './epochDay.ts';

type Kinds = typeof RECORD_KINDS;

export type ChartAnnotationKind = {
  [Kind in RecordKind]: Kinds[Kind] extends { readonly mark: string } ? Kind : never;
}[RecordKind];

interface AnnotationText {
  readonly id: string;
  readonly kind: ChartAnnotationKind;
  readonly name: string | null;
  /** Of a regimen that has ended. */
  readonly endReason?: string | null;
  readonly detail?: { readonly type: 'note'; readonly text: string };
}

export interface AnnotationSource extends AnnotationText {
  readonly startEpochDay: EpochDay;
  /** Null for a moment, and for a time that still lasts. */
  readonly endEpochDay: EpochDay | null;
}

export interface ChartAnnotation extends AnnotationText {
  readonly shape: 'point' | 'span';
  /** The part within the chart's days. */
  readonly fromEpochDay: EpochDay;
  readonly toEpochDay: EpochDay;
  readonly startsInRange: boolean;
  readonly endsInRange: boolean;
}

export const toChartAnnotations = (
  sources: readonly AnnotationSource[],
  { from, to, today }: { from: EpochDay; to: EpochDay; today: EpochDay },
): ChartAnnotation[] =>
  sources
    .flatMap(({ startEpochDay: start, endEpochDay, ...text }): ChartAnnotation[] => {
      const shape = RECORD_KINDS[text.kind].mark;
      const end = shape === 'point' ? start : (endEpochDay ?? Math.max(today, start));
      if (!rangeOverlaps({ startEpochDay: start, endEpochDay: end }, from, to)) return [];
      return [
        {
          ...text,
          shape,
          fromEpochDay: Math.max(start, from),
          toEpochDay: Math.min(end, to),
          startsInRange: start >= from,
          endsInRange: shape === 'point' || (endEpochDay !== null && end <= to),
        },
      ];
    })
    .sort((a, b) => a.fromEpochDay - b.fromEpochDay || a.id.localeCompare(b.id));

/** The days for which a chart of scattered records reads its annotations. */
export const spanDaysAndToday = (days: readonly EpochDay[], today: EpochDay) => ({
  from: Math.min(today, ...days),
  to: Math.max(today, ...days),
});

export const clipChartAnnotations = (
  annotations: readonly ChartAnnotation[],
  from: EpochDay,
  to: EpochDay,
): ChartAnnotation[] =>
  annotations
    .filter(({ fromEpochDay, toEpochDay }) => fromEpochDay <= to && toEpochDay >= from)
    .map((annotation) => ({
      ...annotation,
      fromEpochDay: Math.max(annotation.fromEpochDay, from),
      toEpochDay: Math.min(annotation.toEpochDay, to),
      startsInRange: annotation.startsInRange && annotation.fromEpochDay >= from,
      endsInRange: annotation.endsInRange && annotation.toEpochDay <= to,
    }));
