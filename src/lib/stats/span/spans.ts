/** The stretch of days that a person looks at, and how an address carries it to the next screen. */
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  monthsBefore,
  type DayRange,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

/** How long the span is that a screen shows until another one is chosen. */
export const DEFAULT_SPAN_DAYS = 30;

export const getLastThirtyDays = (end: EpochDay): DayRange => ({
  start: end - DEFAULT_SPAN_DAYS + 1,
  end,
});

/** The last thirty days, as far as there are as many. */
export const defaultSpan = (firstDay: EpochDay, endDay: EpochDay): DayRange => ({
  start: Math.max(firstDay, getLastThirtyDays(endDay).start),
  end: endDay,
});

/** As long as the span, also where one of the two years has a 29 February. */
export const shiftSpanYearEarlier = ({ start, end }: DayRange): DayRange => {
  const shifted = monthsBefore(start, 12);
  return { start: shifted, end: shifted + (end - start) };
};

export const isSameSpan = (a: DayRange | undefined, b: DayRange | undefined): boolean =>
  a?.start === b?.start && a?.end === b?.end;

export const spanAvoidsAll = (span: DayRange, ranges: readonly DayRange[]): boolean =>
  ranges.every(({ start, end }) => end < span.start || start > span.end);

// Addresses

export const spanQuery = ({ start, end }: DayRange): string =>
  `?from=${isoDateOfEpochDay(start)}&to=${isoDateOfEpochDay(end)}`;

export const readSpanFromQuery = (
  query: Pick<URLSearchParams, 'get'>,
  today: EpochDay,
): DayRange => {
  const [start, end] = ['from', 'to'].map((name) => epochDayFromIsoDate(query.get(name) ?? ''));
  // A text that is no date gives a day that stands in no order.
  return start !== undefined && end !== undefined && start <= end
    ? { start, end }
    : getLastThirtyDays(today);
};

// Memory

let remembered: DayRange | undefined;

/** What was chosen last, until the app is closed or loaded anew. */
export const rememberedSpan = (): DayRange | undefined => remembered;
export const rememberSpan = (span: DayRange) => {
  remembered = span;
};
