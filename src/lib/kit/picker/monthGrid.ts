/** Months counted through, so that one can step over the turn of the year, and their days. */
import {
  dateOfEpochDay,
  EPOCH_DAY_HORIZON,
  epochDayOfYmd,
  MIN_EPOCH_DAY,
  monthsBefore,
  placeInWeek,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

/** January is month 0. */
export const monthIndex = (year: number, month: number): number => year * 12 + month;

export const yearOfMonth = (key: number): number => Math.floor(key / 12);

export const monthOfYear = (key: number): number => key - 12 * yearOfMonth(key);

export const monthOfDay = (day: EpochDay): number => {
  const date = dateOfEpochDay(day);
  return monthIndex(date.getFullYear(), date.getMonth());
};

export const firstDayOfMonth = (key: number): EpochDay =>
  epochDayOfYmd(yearOfMonth(key), monthOfYear(key) + 1, 1)!;

/** The last day of a shorter month stands in for the days that it lacks. */
export const sameDayInMonth = (day: EpochDay, key: number): EpochDay =>
  monthsBefore(day, monthOfDay(day) - key);

// What can be picked

export const parseIsoDay = (text: string | null | undefined): EpochDay | undefined => {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text?.trim() ?? '');
  return parts ? epochDayOfYmd(Number(parts[1]), Number(parts[2]), Number(parts[3])) : undefined;
};

/** As somebody types it: "2026-04-01", or the day first and dots between, as in "1.04.2026". */
export const parseTypedDay = (text: string): EpochDay | undefined => {
  const dotted = /^(\d{1,2})\. ?(\d{1,2})\. ?(\d{4})$/.exec(text.trim());
  return dotted
    ? epochDayOfYmd(Number(dotted[3]), Number(dotted[2]), Number(dotted[1]))
    : parseIsoDay(text);
};

export const pickerDayBounds = (
  min: string | undefined,
  max: string | undefined,
  today: EpochDay,
) => ({
  first: Math.max(parseIsoDay(min) ?? MIN_EPOCH_DAY, MIN_EPOCH_DAY),
  last: Math.min(parseIsoDay(max) ?? Infinity, today + EPOCH_DAY_HORIZON),
});

// The page of a month

const CELLS = 42;

/** Six whole weeks, so that every month has the same height. Blank cells are undefined. */
export const monthGridDays = (key: number): (EpochDay | undefined)[] => {
  const first = firstDayOfMonth(key);
  const length = firstDayOfMonth(key + 1) - first;
  const offset = placeInWeek(first);
  return Array.from({ length: CELLS }, (_, cell) => {
    const index = cell - offset;
    return index >= 0 && index < length ? first + index : undefined;
  });
};

// Keys

const DAY_STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
  ArrowDown: 7,
};

/** Nothing for a key that the grid of days doesn't know. */
export const dayGridKeyStep = (
  day: EpochDay,
  key: string,
  shift: boolean,
): EpochDay | undefined => {
  if (Object.hasOwn(DAY_STEPS, key)) return day + DAY_STEPS[key];
  const months = shift ? 12 : 1;
  if (key === 'PageUp') return monthsBefore(day, months);
  if (key === 'PageDown') return monthsBefore(day, -months);
  return undefined;
};

/** Nothing where the key is unknown or leads out of the year. */
export const monthGridKeyStep = (
  key: string,
  month: number,
  columns: number,
): number | undefined => {
  const targets: Readonly<Record<string, number>> = {
    ArrowLeft: month - 1,
    ArrowRight: month + 1,
    ArrowUp: month - columns,
    ArrowDown: month + columns,
    Home: 0,
    End: 11,
  };
  const target = Object.hasOwn(targets, key) ? targets[key] : -1;
  return target >= 0 && target <= 11 ? target : undefined;
};
