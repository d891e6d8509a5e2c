/** How good a take is, turned into what a drawing shows while the person speaks. */
import type { TakeQuality } from '../analysis/quality.ts';

export interface GaugeGate {
  /** How much of the field the room's noise fills. */
  readonly roomFraction: number;
  /** How heavy the upper edge is, from 1 on. */
  readonly roofWeight: number;
  readonly clipping: boolean;
}

const QUIET_ROOM_DB = 24;
const [LOUD_PEAK, CLIPPING_PEAK] = [0.5, 0.98];
const [ROOF_GROWTH, TRACE_GROWTH] = [3, 1.4];
const UNSTEADY_CV = 0.08;
export const TRACE_WEIGHT = 2.5;

const clamp = (value: number) => Math.min(1, Math.max(0, value));

export const readGaugeGate = (report: TakeQuality | null): GaugeGate =>
  report
    ? {
        roomFraction: clamp(1 - report.snrDb / QUIET_ROOM_DB),
        roofWeight:
          1 + ROOF_GROWTH * Math.max(0, (report.peak - LOUD_PEAK) / (CLIPPING_PEAK - LOUD_PEAK)),
        clipping: report.failed.includes('clipping'),
      }
    : { roomFraction: 0, roofWeight: 1, clipping: false };

/** A note that wavers draws a heavier line. */
export const traceWeight = (report: TakeQuality | null): number =>
  TRACE_WEIGHT + Math.min(1.6, (report?.f0Cv ?? 0) / UNSTEADY_CV) * TRACE_GROWTH;

/** How much of the time that a note has to be held is reached. */
export const heldFraction = (report: TakeQuality | null, targetSeconds: number): number =>
  clamp((report?.longestVoicedSeconds ?? 0) / targetSeconds);
