/**
 * Where the days of a procedure stand on its line, from 0 to 1. The closer a day is to the surgery,
 * the more room it has.
 */
import type { Procedure } from '#lib/data/health/procedures.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

const LOOKBACK_DAYS = 365;
/** So much is shown at least before the surgery, and after it. */
const MARGIN_DAYS = 14;

export interface ProcedureRailMark {
  readonly kind: 'consult' | 'surgery' | 'today';
  /** Tells consults of one day apart. */
  readonly key: string;
  readonly epochDay: EpochDay;
  readonly position: number;
  /** It lies outside the line, and stands at its nearer end. */
  readonly beyondSpan: boolean;
}

export interface ProcedureRailLayout {
  readonly from: EpochDay;
  readonly to: EpochDay;
  /** By day. */
  readonly marks: readonly ProcedureRailMark[];
  /** Between the surgery and today. */
  readonly gap: { readonly from: number; readonly to: number } | null;
}

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

export const layoutProcedureRail = (
  { surgeryEpochDay, consults }: Pick<Procedure, 'surgeryEpochDay' | 'consults'>,
  today: EpochDay,
): ProcedureRailLayout => {
  const pivot = surgeryEpochDay ?? today;
  const firstConsult = consults.at(0)?.epochDay ?? pivot;
  const from = Math.min(today, clamp(firstConsult, pivot - LOOKBACK_DAYS, pivot - MARGIN_DAYS));
  const to = Math.max(today, pivot + MARGIN_DAYS);

  const scaled = (day: EpochDay) => Math.sign(day - pivot) * Math.sqrt(Math.abs(day - pivot));
  const positionOf = (day: EpochDay) =>
    (scaled(clamp(day, from, to)) - scaled(from)) / (scaled(to) - scaled(from));
  const mark = (kind: ProcedureRailMark['kind'], epochDay: EpochDay, key: string = kind) => ({
    kind,
    key,
    epochDay,
    position: positionOf(epochDay),
    beyondSpan: epochDay < from || epochDay > to,
  });

  const marks = [
    ...consults.map(({ id, epochDay }) => mark('consult', epochDay, id)),
    ...(surgeryEpochDay === null ? [] : [mark('surgery', surgeryEpochDay)]),
    mark('today', today),
  ].sort((a, b) => a.epochDay - b.epochDay);

  const ends = [positionOf(pivot), positionOf(today)];
  const gap = surgeryEpochDay === null ? null : { from: Math.min(...ends), to: Math.max(...ends) };
  return { from, to, marks, gap };
};
