/**
 * Where the days of a timeline stand. Today is in its middle, and the closer a day is to today, the
 * more room it has; labels that would touch each other go to rows of their own.
 */
import { DOSE_LOOKAHEAD_DAYS } from '#lib/areas/forwardLines.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

/** What happens on one day is marked in this order. */
const MARK_ORDER = ['labDraw', 'lastDose', 'today', 'nextDose', 'runOut', 'reorder'] as const;
export type CareMarkKind = (typeof MARK_ORDER)[number];

export interface CareMark {
  readonly kind: CareMarkKind;
  readonly epochDay: EpochDay;
  /** The record that it stands for. */
  readonly recordId?: string;
}

export interface PlacedMark extends CareMark {
  /** From 0 to 1, along the line. */
  readonly position: number;
  /** The line doesn't reach that far: the mark stands at its end. */
  readonly beyondSpan: boolean;
  /** 0 is next to the line. */
  readonly labelRow: number;
}

export interface RailSpan {
  readonly from: EpochDay;
  readonly today: EpochDay;
  readonly to: EpochDay;
}

const MOST_DAYS_BACK = 60;
const LEAST_DAYS = 14;

/** At the usual size of text. */
export const LABEL_WIDTH_PX = 99;
const LABEL_SHARE_UNMEASURED = 0.34;

export const railSpan = (days: readonly EpochDay[], today: EpochDay): RailSpan => ({
  from: Math.max(today - MOST_DAYS_BACK, Math.min(today - LEAST_DAYS, ...days)),
  today,
  to: Math.min(today + DOSE_LOOKAHEAD_DAYS, Math.max(today + LEAST_DAYS, ...days)),
});

const positionOf = (day: EpochDay, { from, today, to }: RailSpan) => {
  const shown = Math.min(to, Math.max(from, day));
  return shown < today
    ? 0.5 - 0.5 * Math.sqrt((today - shown) / (today - from))
    : 0.5 + 0.5 * Math.sqrt((shown - today) / (to - today));
};

/** `width`: of the line, in pixels at the usual size of text; 0 until it is measured. */
export const placeMarks = (
  marks: readonly CareMark[],
  span: RailSpan,
  width: number,
): PlacedMark[] => {
  const gap = width > 0 ? LABEL_WIDTH_PX / width : LABEL_SHARE_UNMEASURED;
  /** The last position in each row. */
  const rows: number[] = [];
  const rank = ({ kind }: CareMark) => MARK_ORDER.indexOf(kind);
  return marks
    .toSorted((a, b) => a.epochDay - b.epochDay || rank(a) - rank(b))
    .map((mark) => {
      const position = positionOf(mark.epochDay, span);
      const free = rows.findIndex((last) => position - last >= gap);
      const labelRow = free < 0 ? rows.length : free;
      rows[labelRow] = position;
      const beyondSpan = mark.epochDay < span.from || mark.epochDay > span.to;
      return { ...mark, position, beyondSpan, labelRow };
    });
};

export const countLabelRows = (marks: readonly PlacedMark[]) =>
  1 + Math.max(0, ...marks.map(({ labelRow }) => labelRow));
