/** Binding, tucking and compression: what there is, and when a reminder of a session fires. */
import { epochDayOfDate, type EpochDay, twoDigits } from './epochDay.ts';

export const WEAR_KINDS = ['binder', 'tucking', 'compression'] as const;
export type WearKind = (typeof WEAR_KINDS)[number];

/** When the safety notes on wearing were last checked. */
export const WEAR_GUIDANCE_REVIEWED_ON = '2026-09-05';

const HOUR_MS = 3_600_000;
export const LONG_BINDER_HOURS = 8;

export interface WearSession {
  readonly id: string;
  /** One of `WEAR_KINDS`, unless a later version wrote it. */
  readonly kind: string;
  readonly startTimestamp: number;
  /** Null while it runs. */
  readonly durationMs: number | null;
  readonly note: string | null;
}

export const isLongBinderSession = (
  { kind, startTimestamp, durationMs }: Pick<WearSession, 'kind' | 'startTimestamp' | 'durationMs'>,
  now: number,
  cueOn: boolean,
) =>
  cueOn &&
  kind === 'binder' &&
  durationMs === null &&
  now - startTimestamp >= LONG_BINDER_HOURS * HOUR_MS;

export const wearReminderAt = (
  startTimestamp: number,
  hours: number,
): { epochDay: EpochDay; time: string } => {
  const date = new Date(startTimestamp + hours * HOUR_MS);
  return {
    epochDay: epochDayOfDate(date),
    time: `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`,
  };
};
