/** Spans of time as people say them: at most two units, the largest first. */
import {
  diffYearsMonthsDays,
  durationParts,
  type Duration,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';

const countUnit = {
  years: kitMessages.countYears,
  months: kitMessages.countMonths,
  days: kitMessages.countDays,
};

export const formatSpanParts = (span: Duration): string =>
  durationParts(span)
    .map(({ n, unit }) => countUnit[unit](n))
    .join(' ');

/** The word beside a number that is drawn by itself. Texts begin with the number in both languages. */
export const spanUnitWord = (count: number, unit: keyof Duration): string =>
  countUnit[unit](count).slice(`${count} `.length);

export const formatDaysApart = (a: EpochDay, b: EpochDay): string =>
  a === b
    ? kitMessages.sameDay
    : `${formatSpanParts(diffYearsMonthsDays(a, b))} ${kitMessages.apart}`;

export const formatDaysAgo = (days: number): string => {
  if (days <= 0) return kitMessages.today;
  return days === 1 ? kitMessages.yesterday : kitMessages.ago(kitMessages.countDays(days));
};

/** How far a day is from today, in either direction: yesterday, in 3 days. */
export const formatRelativeDay = (day: EpochDay, today: EpochDay): string => {
  if (day === today + 1) return kitMessages.tomorrow;
  if (day === today || day === today - 1) return formatDaysAgo(today - day);
  const span = formatSpanParts(diffYearsMonthsDays(day, today));
  return day < today ? kitMessages.ago(span) : kitMessages.in(span);
};

/** A past day as somebody remembers it: in its largest unit alone. */
export const formatLongAgo = (day: EpochDay, today: EpochDay): string => {
  const days = today - day;
  const { years, months } = diffYearsMonthsDays(day, today);
  if (days < 14) return formatDaysAgo(days);
  if (years > 0) return kitMessages.ago(kitMessages.countYears(years));
  if (months > 0) return kitMessages.ago(kitMessages.countMonths(months));
  return kitMessages.ago(kitMessages.countWeeks(Math.floor(days / 7)));
};

const MINUTE_MS = 60_000;

/** Whole minutes; a clock that was set back gives none. */
export const splitHoursMinutes = (ms: number) => {
  const minutes = Math.max(0, Math.floor(ms / MINUTE_MS));
  return { hours: Math.floor(minutes / 60), minutes: minutes % 60 };
};

/** 6h 30m */
export const formatHoursMinutes = (ms: number): string => {
  const { hours, minutes } = splitHoursMinutes(ms);
  return kitMessages.hoursMinutes(hours, minutes);
};

export const splitHoursMinutesSeconds = (ms: number) => {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  return { ...splitHoursMinutes(ms), seconds: seconds % 60 };
};
