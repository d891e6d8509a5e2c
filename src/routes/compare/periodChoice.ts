/** How each of the two periods is chosen, and which days that means. */
import { chartMessages } from '#lib/charts/texts.ts';
import {
  epochDayFromIsoDate,
  isValidEpochDay,
  spansYears,
  type DayRange,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { eraSpan, type Era, type JournalBounds } from '#lib/data/transition/eras.ts';
import { formatDayShort, formatDayAndMonth } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { findPrecedingPeriod } from '#lib/stats/compareOffer.svelte.ts';
import {
  DEFAULT_SPAN_DAYS,
  getLastThirtyDays,
  shiftSpanYearEarlier,
} from '#lib/stats/span/spans.ts';
import { texts } from './texts.ts';

/**
 * `range` and `era` carry what they need to be told apart from others of their kind; the remaining
 * kinds are worked out anew from today or from period A, so their days move along with those.
 */
export type PeriodChoice =
  /** `span`: what the screen before showed. `custom`: set by the person, or by a link. */
  | ({ readonly kind: 'range'; readonly origin: 'span' | 'custom' } & DayRange)
  | { readonly kind: 'last30' }
  /** These two follow period A. */
  | { readonly kind: 'preceding' }
  | { readonly kind: 'year' }
  | { readonly kind: 'era'; readonly id: string };

export interface EraOption {
  readonly id: string;
  readonly name: string;
  readonly range: DayRange;
}

/**
 * An era without a span gets no option. A choice that names it then resolves to no days, and the
 * screen's state treats it as gone.
 */
export const listEraOptions = (eras: readonly Era[], bounds: JournalBounds | null): EraOption[] =>
  eras.flatMap((era) => {
    const span = eraSpan(era, bounds);
    if (!span) return [];
    const range = { start: span.startEpochDay, end: span.endEpochDay };
    return [{ id: era.id, name: era.name, range }];
  });

interface Surroundings {
  readonly today: EpochDay;
  readonly eras: readonly EraOption[];
  readonly periodA?: DayRange;
}

/**
 * Turns a choice into days, or undefined where it has none: an era that isn't listed, or
 * `preceding` and `year` without a period A. Period A itself is resolved without `periodA`, so
 * those two kinds give nothing on that side.
 */
export const resolveChoice = (
  choice: PeriodChoice,
  { today, eras, periodA }: Surroundings,
): DayRange | undefined => {
  switch (choice.kind) {
    case 'range':
      // Copied field by field to leave out `kind` and `origin`, which are no part of a day range.
      return { start: choice.start, end: choice.end };
    case 'last30':
      return getLastThirtyDays(today);
    case 'preceding':
      return periodA && findPrecedingPeriod(periodA);
    case 'year':
      return periodA && shiftSpanYearEarlier(periodA);
    case 'era':
      return eras.find(({ id }) => id === choice.id)?.range;
  }
};

/**
 * Eras are compared by id and ranges by their days, but ranges match only if both are custom: one
 * of origin `span` equals no other range, even over the same days. For what is left, including two
 * different kinds, the kind decides.
 */
export const isSameChoice = (one: PeriodChoice, other: PeriodChoice): boolean => {
  if (one.kind === 'era' && other.kind === 'era') return one.id === other.id;
  if (one.kind === 'range' && other.kind === 'range') {
    const areCustom = one.origin === 'custom' && other.origin === 'custom';
    return areCustom && one.start === other.start && one.end === other.end;
  }
  return one.kind === other.kind;
};

// In words

/** Both years where they differ. */
export const describeRange = ({ start, end }: DayRange): string =>
  kitMessages.fromTo(
    spansYears(start, end) ? formatDayShort(start) : formatDayAndMonth(start),
    formatDayShort(end),
  );

/**
 * Names a choice without resolving it, so `preceding` and `year` have a text even while period A
 * has no days. An era missing from the list gives an empty string.
 */
export const describeChoice = (choice: PeriodChoice, eras: readonly EraOption[]): string => {
  switch (choice.kind) {
    case 'range':
      return describeRange(choice);
    case 'last30':
      return chartMessages.lastDays(DEFAULT_SPAN_DAYS);
    case 'preceding':
      return texts.periodBefore;
    case 'year':
      return texts.yearEarlier;
    case 'era':
      return eras.find(({ id }) => id === choice.id)?.name ?? '';
  }
};

// In the address

type Query = Pick<URLSearchParams, 'get'>;

/**
 * Gives a range only if both names hold valid days in the right order. A start equal to the end
 * passes as a period of one day; a start after the end is turned down, not swapped.
 */
const readRange = (query: Query, names: readonly [string, string], today: EpochDay) => {
  const [start, end] = names.map((name) => epochDayFromIsoDate(query.get(name) ?? ''));
  const areDays = isValidEpochDay(start, today) && isValidEpochDay(end, today);
  return areDays && start <= end ? { start, end } : undefined;
};

/** The span that the screen before showed. */
export const readAskedSpan = (query: Query, today: EpochDay): DayRange | undefined => {
  const span = readRange(query, ['from', 'to'], today);
  // This span may not end after today. The periods of a link go through `readRange` alone and
  // don't get this extra check.
  return span && span.end <= today ? span : undefined;
};

/** Both periods, as links to a comparison name them. */
export const readAskedPeriods = (query: Query, today: EpochDay) => {
  // One unreadable period drops both, so a link never sets half a comparison.
  const a = readRange(query, ['aStart', 'aEnd'], today);
  const b = readRange(query, ['bStart', 'bEnd'], today);
  return a && b ? { a: customRange(a), b: customRange(b) } : undefined;
};

/**
 * The origin `custom` matters beyond the days: it lets `isSameChoice` recognise the range again.
 */
export const customRange = ({ start, end }: DayRange): PeriodChoice => ({
  kind: 'range',
  origin: 'custom',
  start,
  end,
});
