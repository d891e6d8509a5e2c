/** Where a person stands with a planned surgery. */
import type { EpochDay } from './epochDay.ts';

export type SurgeryTiming =
  | { readonly type: 'unscheduled' | 'surgeryDay' }
  | { readonly type: 'upcoming' | 'since'; readonly days: number };

export type SurgeryPhase = 'planning' | 'pre_op' | 'surgery_day' | 'recovery' | 'archived';

/** How long after a surgery it still counts as the one that matters now. */
export const SURGERY_RECOVERY_WINDOW_DAYS = 90;

export const surgeryTiming = (surgeryDay: EpochDay | null, today: EpochDay): SurgeryTiming => {
  if (surgeryDay === null) return { type: 'unscheduled' };
  if (surgeryDay === today) return { type: 'surgeryDay' };
  return surgeryDay > today
    ? { type: 'upcoming', days: surgeryDay - today }
    : { type: 'since', days: today - surgeryDay };
};

export const surgeryPhase = (
  surgeryDay: EpochDay | null,
  today: EpochDay,
  archived = false,
): SurgeryPhase => {
  const phases = {
    unscheduled: 'planning',
    upcoming: 'pre_op',
    surgeryDay: 'surgery_day',
    since: archived ? 'archived' : 'recovery',
  } as const;
  return phases[surgeryTiming(surgeryDay, today).type];
};

/** Of two surgeries equally far away, the past one: recovery comes before planning. */
export const pickNearestProcedure = <
  Procedure extends { readonly surgeryEpochDay: EpochDay | null },
>(
  procedures: readonly Procedure[],
  today: EpochDay,
  windowDays = SURGERY_RECOVERY_WINDOW_DAYS,
): Procedure | null => {
  const [nearest] = procedures
    .flatMap((procedure) => {
      const day = procedure.surgeryEpochDay;
      return day === null || today - day > windowDays ? [] : [{ procedure, day }];
    })
    .sort((a, b) => Math.abs(a.day - today) - Math.abs(b.day - today) || a.day - b.day);
  return nearest?.procedure ?? null;
};
