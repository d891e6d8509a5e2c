/** The history on a chart in words. */
import { finishableAreaName } from '#lib/areas/areaTexts.ts';
import type { ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import { spansYears } from '#lib/data/rules/epochDay.ts';
import { formatDayRange, formatDayShort, formatDayAndMonth } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { episodeEndReasonLabel } from '#lib/messages/vocabularyNames.ts';
import { chartMessages } from './texts.ts';
import type { AreaPoint } from './areaChart.ts';

export interface AnnotationLine {
  readonly id: string;
  readonly label?: string;
  readonly note?: string;
}

const MAX_ANNOTATION_LINES = 2;

/** Names the places of a series; one that runs over several years needs the year with each day. */
export const namePlaces = (points: readonly AreaPoint[]) => {
  const spans = points.length > 0 && spansYears(points[0].x, points.at(-1)!.x);
  return ({ x }: AreaPoint): string => (spans ? formatDayShort(x) : formatDayAndMonth(x));
};

const displayName = ({ kind, name }: ChartAnnotation): string | undefined => {
  const isArea = kind === 'finishedArea' || kind === 'suspendedArea';
  return (isArea && name ? finishableAreaName(name) : name)?.trim() || undefined;
};

export const annotationLabel = (annotation: ChartAnnotation): string =>
  [displayName(annotation), chartMessages.kinds[annotation.kind]].filter(Boolean).join(', ');

/** The whole of it, for those who can't see where it stands. */
export const describeAnnotation = (annotation: ChartAnnotation): string => {
  const { kind, shape, fromEpochDay, toEpochDay, endsInRange, endReason } = annotation;
  const label = annotationLabel(annotation);
  if (shape === 'point') return `${label}, ${formatDayAndMonth(fromEpochDay)}`;
  const { from, to } = formatDayRange(fromEpochDay, toEpochDay);
  const span = `${label}, ${kitMessages.fromTo(from, to)}`;
  return kind === 'regimen' && endsInRange && endReason
    ? `${span}, ${episodeEndReasonLabel(endReason)}`
    : span;
};

export const annotationNote = (annotation: ChartAnnotation): string | undefined => {
  if (annotation.kind !== 'era') return annotation.detail?.text;
  const name = displayName(annotation);
  return name && chartMessages.eraStarted(name);
};

/** `dated`: where the place on the chart doesn't tell the day. */
export const toAnnotationLine = (annotation: ChartAnnotation, dated: boolean): AnnotationLine => {
  const text = annotationNote(annotation);
  const note = text && dated ? `${formatDayAndMonth(annotation.fromEpochDay)}: ${text}` : text;
  // The note of an era names it already.
  const label = annotation.kind === 'era' && note ? undefined : annotationLabel(annotation);
  return { id: annotation.id, label, note };
};

export const summarizeAnnotations = (annotations: readonly ChartAnnotation[], dated: boolean) => ({
  entries: annotations
    .slice(0, MAX_ANNOTATION_LINES)
    .map((annotation) => toAnnotationLine(annotation, dated)),
  rest: Math.max(0, annotations.length - MAX_ANNOTATION_LINES),
});
