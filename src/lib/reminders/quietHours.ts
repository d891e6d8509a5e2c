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

const isQuietMinute = (minute: number, { enabled, start: from, end: until }: QuietHours) => {
  if (!enabled) return false;
  const [start, end] = [minuteOfDay(from), minuteOfDay(until)];
  const overNight = start > end;
  return overNight ? minute >= start || minute < end : minute >= start && minute < end;
};

export const isOutsideQuietHours = (timestamp: number, quietHours: QuietHours): boolean => {
  const moment = new Date(timestamp);
  return !isQuietMinute(moment.getHours() * 60 + moment.getMinutes(), quietHours);
};

/** Whether nothing rings at this time of day, "HH:MM". */
export const isQuietTime = (time: string, quietHours: QuietHours): boolean =>
  isQuietMinute(minuteOfDay(time), quietHours);

/** Midnight for what is no time. */
const minuteOfDay = (time: string): number => {
  const [, hours, minutes] = (/^(\d{1,2}):(\d{2})$/.exec(time) ?? []).map(Number);
  return hours < 24 && minutes < 60 ? hours * 60 + minutes : 0;
};
