/** The hours in which the person wants no notifications. */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';

export interface QuietHours {
  readonly enabled: boolean;
  /** Local times of day, "HH:MM". The quiet ends as the last minute begins. */
  readonly start: string;
  readonly end: string;
}

export const readQuietHours = ({
  quietHoursEnabled: enabled,
  quietHoursStart: start,
  quietHoursEnd: end,
}: Readonly<
  Pick<Preferences, 'quietHoursEnabled' | 'quietHoursStart' | 'quietHoursEnd'>
>): QuietHours => ({ enabled, start, end });

export const isOutsideQuietHours = (timestamp: number, quietHours: QuietHours): boolean => {
  if (!quietHours.enabled) return true;
  const [start, end] = [minuteOfDay(quietHours.start), minuteOfDay(quietHours.end)];
  const moment = new Date(timestamp);
  const minute = moment.getHours() * 60 + moment.getMinutes();
  const overNight = start > end;
  return overNight ? minute >= end && minute < start : minute < start || minute >= end;
};

/** Midnight for what is no time. */
const minuteOfDay = (time: string): number => {
  const [, hours, minutes] = (/^(\d{1,2}):(\d{2})$/.exec(time) ?? []).map(Number);
  return hours < 24 && minutes < 60 ? hours * 60 + minutes : 0;
};
