/** A visit in the few words that a list has room for. */
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { formatClockTime } from '#lib/kit/format/days.ts';
import { healthMessages } from './healthMessages.ts';

/** By the surgery's name alone, a consult would look like the surgery itself. */
export const visitTitle = (kind: string | null, procedureName?: string | null): string => {
  if (kind) return kind;
  return procedureName ? healthMessages.consultAbout(procedureName) : healthMessages.appointment;
};

export const visitTime = (time: string | null): string | null =>
  time && formatClockTime(timestampOfDayAndTime(todayEpochDay(), time));
