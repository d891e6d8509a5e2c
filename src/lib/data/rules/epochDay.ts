/**
 * Days as whole numbers since 1970-01-01 of the person's own calendar. Every date is counted as if
 * it were a UTC date, so no clock change can shift a day.
 */

export type EpochDay = number;

export const MIN_EPOCH_DAY = 0;
/** How far ahead of today a day may lie. */
export const EPOCH_DAY_HORIZON = 36525;

const DAY_MS = 86_400_000;

export interface DayRange {
  readonly start: EpochDay;
  readonly end: EpochDay;
}

// Conversions

const utcDay = (year: number, monthIndex: number, day: number): EpochDay => {
  const date = new Date(0);
  // Date.UTC would take the years 0 to 99 for 1900 to 1999.
  date.setUTCFullYear(year, monthIndex, day);
  return Math.floor(date.getTime() / DAY_MS);
};

const partsOf = (day: EpochDay) => {
  const date = new Date(day * DAY_MS);
  return { year: date.getUTCFullYear(), month: date.getUTCMonth(), day: date.getUTCDate() };
};

const localDate = (year: number, monthIndex: number, day: number, hours = 0, minutes = 0) => {
  const date = new Date(2000, 0, 1, hours, minutes);
  date.setFullYear(year, monthIndex, day);
  date.setHours(hours, minutes, 0, 0);
  return date;
};

export const epochDayOfDate = (date: Date): EpochDay =>
  utcDay(date.getFullYear(), date.getMonth(), date.getDate());

export const todayEpochDay = (): EpochDay => epochDayOfDate(new Date());

export const epochDayOfTimestamp = (ms: number): EpochDay => epochDayOfDate(new Date(ms));

export const dateOfEpochDay = (epochDay: EpochDay): Date => {
  const { year, month, day } = partsOf(epochDay);
  return localDate(year, month, day);
};

export const startOfDayTimestamp = (epochDay: EpochDay): number =>
  dateOfEpochDay(epochDay).getTime();

export const timestampOfDayAndTime = (epochDay: EpochDay, time: string): number => {
  const { year, month, day } = partsOf(epochDay);
  const [hours, minutes] = time.split(':').map(Number);
  return localDate(year, month, day, hours, minutes).getTime();
};

/** None for a date that no calendar has. */
export const epochDayOfYmd = (year: number, month: number, day: number): EpochDay | undefined => {
  const epochDay = utcDay(year, month - 1, day);
  const parts = partsOf(epochDay);
  const exists = parts.year === year && parts.month === month - 1 && parts.day === day;
  return exists ? epochDay : undefined;
};

export const epochDayFromIsoDate = (text: string): EpochDay | undefined => {
  if (!text) return undefined;
  const [year, month, day] = text.split('-').map(Number);
  return utcDay(year, month - 1, day);
};

export const epochDayFromIsoDateOrToday = (text: string): EpochDay =>
  epochDayFromIsoDate(text) ?? todayEpochDay();

/** As clocks and dates write it: 07. */
export const twoDigits = (value: number) => String(value).padStart(2, '0');

export const isoDateOfEpochDay = (epochDay: EpochDay): string => {
  const { year, month, day } = partsOf(epochDay);
  return `${String(year).padStart(4, '0')}-${twoDigits(month + 1)}-${twoDigits(day)}`;
};

// Validation

export const isValidEpochDay = (value: unknown, today?: EpochDay): value is EpochDay =>
  Number.isSafeInteger(value) &&
  (value as number) >= MIN_EPOCH_DAY &&
  // This runs for each row of a backup. Most days lie so early that the clock needn't be asked.
  ((value as number) <= EPOCH_DAY_HORIZON ||
    (value as number) <= (today ?? todayEpochDay()) + EPOCH_DAY_HORIZON);

/** A day as an address carries it: a number, and nothing else. */
export const parseEpochDayParam = (
  text: string | null | undefined,
  today = todayEpochDay(),
): EpochDay | undefined => {
  if (!text || !/^-?\d+$/.test(text)) return undefined;
  const day = Number(text);
  return isValidEpochDay(day, today) ? day : undefined;
};

// Calendar arithmetic

/** Monday is 0, Sunday 6. */
export const weekdayOfEpochDay = (day: EpochDay): number => (((day + 3) % 7) + 7) % 7;

/** The weekday that weeks begin with. Schedules store weekdays as they are, whatever stands here. */
const FIRST_WEEKDAY = 0;

/** Where a day stands in its week, from 0 on. */
export const placeInWeek = (day: EpochDay): number =>
  (weekdayOfEpochDay(day) - FIRST_WEEKDAY + 7) % 7;

export const startOfWeek = (day: EpochDay): EpochDay => day - placeInWeek(day);

/** Lowers the day of the month to the month's last one where it exceeds it. */
const clampedDay = (year: number, monthIndex: number, day: number): EpochDay => {
  const lastOfMonth = partsOf(utcDay(year, monthIndex + 1, 0)).day;
  return utcDay(year, monthIndex, Math.min(day, lastOfMonth));
};

export const previousWeekRange = (day: EpochDay): DayRange => {
  const start = startOfWeek(day);
  return { start: start - 7, end: start - 1 };
};

export const previousMonthRange = (epochDay: EpochDay) => {
  const { year, month } = partsOf(epochDay);
  const start = utcDay(year, month - 1, 1);
  const end = utcDay(year, month, 1) - 1;
  const previous = partsOf(start);
  return { start, end, year: previous.year, month: previous.month };
};

export const previousYearRange = (epochDay: EpochDay) => {
  const year = partsOf(epochDay).year - 1;
  return { start: utcDay(year, 0, 1), end: utcDay(year, 11, 31), year };
};

export const lastDaysRange = (end: EpochDay, count: number) => {
  const days = Math.max(1, Math.floor(count));
  return { start: end - days + 1, end, days };
};

export const makeDayRange = (
  start: EpochDay | null | undefined,
  end: EpochDay | null | undefined,
): DayRange | undefined =>
  start == null || end == null || start > end ? undefined : { start, end };

export const spansYears = (a: EpochDay, b: EpochDay): boolean =>
  partsOf(a).year !== partsOf(b).year;

export const monthsBefore = (epochDay: EpochDay, count: number): EpochDay => {
  const { year, month, day } = partsOf(epochDay);
  return clampedDay(year, month - count, day);
};

export interface Duration {
  readonly years: number;
  readonly months: number;
  readonly days: number;
}

export const diffYearsMonthsDays = (a: EpochDay, b: EpochDay): Duration => {
  const [earlier, later] = a <= b ? [a, b] : [b, a];
  const [from, to] = [partsOf(earlier), partsOf(later)];
  let months = 12 * (to.year - from.year) + (to.month - from.month);
  if (monthsBefore(earlier, -months) > later) months -= 1;
  return {
    years: Math.floor(months / 12),
    months: months % 12,
    days: later - monthsBefore(earlier, -months),
  };
};

export interface DurationPart {
  readonly n: number;
  readonly unit: keyof Duration;
}

/** The one or two largest parts of a duration, as people say it. */
export const durationParts = ({ years, months, days }: Duration): DurationPart[] => {
  const inMonths: DurationPart[] = months > 0 ? [{ n: months, unit: 'months' }] : [];
  if (years > 0) return [{ n: years, unit: 'years' }, ...inMonths];
  return inMonths.length > 0 ? inMonths : [{ n: days, unit: 'days' }];
};

const anniversaryIn = (year: number, epochDay: EpochDay) => {
  const { month, day } = partsOf(epochDay);
  return clampedDay(year, month, day);
};

export const nextAnniversaryEpochDay = (day: EpochDay, from: EpochDay): EpochDay => {
  const { year } = partsOf(from);
  const thisYear = anniversaryIn(year, day);
  return thisYear >= from ? thisYear : anniversaryIn(year + 1, day);
};

export const countWholeYears = (from: EpochDay, at: EpochDay): number => {
  const { year } = partsOf(at);
  return year - partsOf(from).year - (anniversaryIn(year, from) > at ? 1 : 0);
};

// Time zone

const SIGNATURE_MS = 1000;

let signature = '';
let signatureOffset = Number.NaN;
let signatureReadAt = Number.NEGATIVE_INFINITY;

export const freshTimeZoneSignature = (): string => {
  signatureOffset = new Date().getTimezoneOffset();
  signatureReadAt = Date.now();
  signature = `${new Intl.DateTimeFormat().resolvedOptions().timeZone}|${signatureOffset}`;
  return signature;
};

/** Tells one time zone from another, cheaply enough to ask for every date that is shown. */
export const timeZoneSignature = (): string => {
  const current =
    new Date().getTimezoneOffset() === signatureOffset &&
    Math.abs(Date.now() - signatureReadAt) < SIGNATURE_MS;
  return current ? signature : freshTimeZoneSignature();
};

export const currentTimeZone = (): string => timeZoneSignature().split('|')[0];

export interface WallTime {
  readonly day: EpochDay;
  readonly hour: number;
  readonly minute: number;
}

export const wallTimeOfDate = (date: Date): WallTime => ({
  day: epochDayOfDate(date),
  hour: date.getHours(),
  minute: date.getMinutes(),
});

const formatInZone = (timeZone: string) => {
  try {
    return new Intl.DateTimeFormat('en', {
      timeZone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
    });
  } catch {
    // A zone that the browser can't tell is called "Etc/Unknown", which it then refuses (seen in Chromium 150).
    return undefined;
  }
};

/** Reads instants as the clocks of a time zone show them, or those here if it is unknown. */
export const clockOfZone = (zone: string): ((ms: number) => WallTime) => {
  const format = zone === currentTimeZone() ? undefined : formatInZone(zone);
  return (ms) => {
    if (!format) return wallTimeOfDate(new Date(ms));
    const parts = format.formatToParts(ms).map(({ type, value }) => [type, Number(value)]);
    const { year, month, day, hour, minute } = Object.fromEntries(parts) as Record<string, number>;
    return { day: utcDay(year, month - 1, day), hour, minute };
  };
};
