/** Days and times as the person reads them. */
import {
  dateOfEpochDay,
  epochDayOfTimestamp,
  spansYears,
  startOfWeek,
  timeZoneSignature,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { activeLocale } from '#lib/messages/locale.ts';
import { appLocaleTag } from './localeTag.ts';

type DateOptions = Intl.DateTimeFormatOptions;

const SHORT: DateOptions = { day: 'numeric', month: 'short' };
const YEAR: DateOptions = { year: 'numeric' };

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Making a formatter takes far longer than using it, and a calendar shows hundreds of days. */
const cachedDateFormatter = (options: DateOptions) => {
  const localeTag = appLocaleTag();
  const sorted = Object.entries(options).sort(([a], [b]) => (a < b ? -1 : 1));
  const key = JSON.stringify([localeTag, timeZoneSignature(), sorted]);
  const known = formatters.get(key);
  if (known) return known;
  const made = new Intl.DateTimeFormat(localeTag, options);
  formatters.set(key, made);
  return made;
};

/**
 * Browsers shorten every Polish month but May, and leave that one in the wrong case (seen in Chromium 150
 * and Firefox 140).
 */
const inflectMay = (date: string) => date.replace(/(\d) maj\b/, '$1 maja');

export const formatEpochDay = (day: EpochDay, options: DateOptions): string =>
  inflectMay(cachedDateFormatter(options).format(dateOfEpochDay(day)));

/** 5 Mar */
export const formatDayAndMonth = (day: EpochDay): string => formatEpochDay(day, SHORT);

/** 5 Mar 2026 */
export const formatDayShort = (day: EpochDay): string => formatEpochDay(day, { ...SHORT, ...YEAR });

/** 5 March 2026 */
export const formatDayFull = (day: EpochDay): string =>
  formatEpochDay(day, { day: 'numeric', month: 'long', ...YEAR });

/** Thursday 5 March, with the year where it isn't the reference day's. */
export const formatDayLong = (day: EpochDay, reference: EpochDay): string =>
  formatEpochDay(day, {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    ...(spansYears(day, reference) ? YEAR : {}),
  });

const withoutFullStop = (text: string) => text.replace(/\.$/, '');

export const formatWeekdayAndDay = (day: EpochDay) => ({
  weekday: withoutFullStop(formatEpochDay(day, { weekday: 'short' })),
  day: formatEpochDay(day, { day: 'numeric' }),
});

/** From Monday on, as schedules count them. */
export const shortWeekdays = (): string[] => {
  const monday = 4;
  return Array.from({ length: 7 }, (_, weekday) => formatWeekdayAndDay(monday + weekday).weekday);
};

/** The heads of a calendar's seven columns. */
export const narrowWeekdays = (): string[] => {
  const first = startOfWeek(7);
  return Array.from({ length: 7 }, (_, place) =>
    formatEpochDay(first + place, { weekday: 'narrow' }),
  );
};

export const formatDayRange = (first: EpochDay, last: EpochDay) => {
  const options = spansYears(first, last) ? { ...SHORT, ...YEAR } : SHORT;
  return { from: formatEpochDay(first, options), to: formatEpochDay(last, options) };
};

export const formatClockTime = (timestamp: number): string =>
  cachedDateFormatter({ hour: 'numeric', minute: '2-digit' }).format(timestamp);

/**
 * Undefined for a moment of another day: an entry that was written days later doesn't tell the time of what
 * it describes.
 */
export const formatClockTimeOn = (day: EpochDay, timestamp: number): string | undefined =>
  epochDayOfTimestamp(timestamp) === day ? formatClockTime(timestamp) : undefined;

/** Thu, 5 Mar, 20:00 */
export const formatDayAndTime = (timestamp: number): string =>
  inflectMay(
    cachedDateFormatter({ weekday: 'short', ...SHORT, hour: '2-digit', minute: '2-digit' }).format(
      timestamp,
    ),
  );

/** 5 Mar 2026, 20:00 */
export const formatDateAndTime = (timestamp: number): string =>
  inflectMay(cachedDateFormatter({ dateStyle: 'medium', timeStyle: 'short' }).format(timestamp));

export const formatMonthYearShort = (day: EpochDay): string =>
  formatEpochDay(day, { month: 'short', ...YEAR });

/** After "from", "to" or "since", where Polish writes the month out, as in a whole date. */
export const formatMonthYearInSentence = (day: EpochDay): string =>
  activeLocale() === 'pl' ? formatDayFull(day).replace(/^\d+ /, '') : formatMonthYearShort(day);

/** January is month 0. */
export const formatMonthName = (year: number, month: number): string =>
  cachedDateFormatter({ month: 'long' }).format(new Date(year, month));

export const formatMonthYearLong = (year: number, month: number): string =>
  cachedDateFormatter({ month: 'long', ...YEAR }).format(new Date(year, month));
