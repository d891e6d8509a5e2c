/** One month as the calendar draws it: what each day shows, and what is read out for it. */
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';
import { placeInWeek } from '#lib/data/rules/epochDay.ts';
import type { DaySpread, DayValue, Metric } from '#lib/data/insight/stats.ts';
import { clampMood, levelInRange, type ValueRange } from '#lib/data/rules/scaleLevels.ts';
import { eraContainsDay, type Era } from '#lib/data/transition/eras.ts';
import { formatEpochDay, formatMonthYearLong } from '#lib/kit/format/days.ts';
import { firstDayOfMonth, monthIndex } from '#lib/kit/picker/monthGrid.ts';
import { formatScaleRange, splitFirstLast, type DaySplit } from '#lib/stats/scaleFigures.ts';
import type { BrandRole } from '#lib/theme/brandRoles.ts';
import { texts } from './texts.ts';

export interface CalendarDay {
  /** Of the month, from 1. */
  readonly day: number;
  readonly epochDay: EpochDay;
  /** Row plus column in a grid of weeks: a change of month runs over the days in this order. */
  readonly diagonal: number;
  /** 0 without a reading, 1 to 5 for moods, 1 to 4 for scales. */
  readonly step: number;
  readonly count: number;
  /** Dots that count the entries where there are several. */
  readonly pip: number;
  readonly shape: DaySplit | null;
  readonly label: string;
  readonly isToday: boolean;
  readonly isPastOrToday: boolean;
  /** Something is coming up. */
  readonly hasMark: boolean;
}

export interface CalendarMonth {
  readonly key: string;
  readonly label: string;
  readonly metric: Metric;
  readonly isMood: boolean;
  /** How many days of its week come before the 1st. */
  readonly lead: number;
  readonly loading: boolean;
  readonly days: readonly CalendarDay[];
}

/** What the journal knows about the days of a month. */
export interface MonthReadings {
  readonly averages: readonly Pick<DayValue, 'day' | 'value'>[];
  readonly counts: readonly { readonly day: EpochDay; readonly count: number }[];
  readonly spread: readonly DaySpread[];
  readonly comingUp: readonly { readonly epochDay: EpochDay }[];
}

interface MonthSettings {
  readonly year: number;
  /** January is month 0. */
  readonly month: number;
  readonly metric: Metric;
  readonly range: ValueRange;
  readonly today: EpochDay;
}

const MOST_PIPS = 3;

export const monthSpan = (year: number, month: number): DayRange => {
  const key = monthIndex(year, month);
  return { start: firstDayOfMonth(key), end: firstDayOfMonth(key + 1) - 1 };
};

/** Without readings the month is still loading: its days are there, and say nothing yet. */
export const buildCalendarMonth = (
  { year, month, metric, range, today }: MonthSettings,
  readings?: MonthReadings,
): CalendarMonth => {
  const { start, end } = monthSpan(year, month);
  const lead = placeInWeek(start);
  const isMood = metric === 'mood';
  const stepOf = (value: number) => (isMood ? clampMood(value) : levelInRange(value, range));

  const averages = new Map(readings?.averages.map(({ day, value }) => [day, value]));
  const counts = new Map(readings?.counts.map(({ day, count }) => [day, count]));
  const spreads = new Map(readings?.spread.map((row) => [row.day, row]));
  const comingUp = new Set(readings?.comingUp.map(({ epochDay }) => epochDay));

  const describe = (epochDay: EpochDay, count: number, hasMark: boolean) => {
    const date = formatEpochDay(epochDay, { day: 'numeric', month: 'long' });
    if (!readings) return date;
    if (count > 0) {
      const span = formatScaleRange(metric, spreads.get(epochDay));
      return [texts.dayWithEntries(date, count), span].filter(Boolean).join(', ');
    }
    return hasMark ? texts.dayWithPlans(date) : texts.dayWithoutEntries(date);
  };

  const buildDay = (_: unknown, index: number): CalendarDay => {
    const epochDay = start + index;
    const place = lead + index;
    const average = averages.get(epochDay);
    const count = counts.get(epochDay) ?? 0;
    const hasMark = epochDay > today && comingUp.has(epochDay);
    return {
      day: index + 1,
      epochDay,
      diagonal: Math.floor(place / 7) + (place % 7),
      step: average === undefined ? 0 : stepOf(average),
      count,
      pip: count > 1 ? Math.min(count, MOST_PIPS) : 0,
      shape: splitFirstLast(spreads.get(epochDay), stepOf),
      // Only when it is asked for: the strip says nothing about its days.
      get label() {
        return describe(epochDay, count, hasMark);
      },
      isToday: epochDay === today,
      isPastOrToday: epochDay <= today,
      hasMark,
    };
  };

  return {
    key: `${year}-${month}`,
    label: formatMonthYearLong(year, month),
    metric,
    isMood,
    lead,
    loading: !readings,
    days: Array.from({ length: end - start + 1 }, buildDay),
  };
};

export interface ColouredEra {
  readonly era: Era;
  readonly role: BrandRole;
}

/** The eras that the month touches, in the order of their first day in it. */
export const erasOfMonth = (
  { days }: CalendarMonth,
  eras: readonly ColouredEra[],
): { readonly name: string; readonly colour: string }[] => {
  const colours = new Map<string, string>();
  for (const { epochDay } of days) {
    const found = eras.find(({ era }) => eraContainsDay(era, epochDay));
    if (found && !colours.has(found.era.name)) colours.set(found.era.name, found.role.mark);
  }
  return [...colours].map(([name, colour]) => ({ name, colour }));
};
