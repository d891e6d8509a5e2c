/** The offer to compare a stretch of days with the days just before it. */
import { liveAnswer, liveQuery } from '#lib/data/journal.ts';
import { isoDateOfEpochDay, type DayRange, type EpochDay } from '#lib/data/rules/epochDay.ts';

/** As long as the span, and ending the day before it. */
export const findPrecedingPeriod = ({ start, end }: DayRange): DayRange => ({
  start: start - (end - start + 1),
  end: start - 1,
});

/** Whether the journal holds nothing as early as the days before the span. */
export const isBeforeJournalStart = (span: DayRange, firstDay: EpochDay | null): boolean =>
  firstDay === null || findPrecedingPeriod(span).end < firstDay;

export const buildCompareHref = (a: DayRange, b: DayRange): string => {
  const days = { aStart: a.start, aEnd: a.end, bStart: b.start, bEnd: b.end };
  const query = Object.entries(days).map(([name, day]) => `${name}=${isoDateOfEpochDay(day)}`);
  return `/compare?${query.join('&')}`;
};

export type CompareOfferState =
  /** Also while the journal hasn't answered, or can't be read. */
  | { readonly status: 'hidden' }
  | { readonly status: 'tooShort' }
  | { readonly status: 'noPrecedingData' }
  | { readonly status: 'ready'; readonly href: string };

/** To be made inside a component. Follows the span, and the journal as it is written to. */
export const createCompareOffer = (readSpan: () => DayRange | null | undefined) => {
  const bounds = liveQuery(({ eras }) => eras.getJournalBounds());
  const writtenDays = liveAnswer(
    () => {
      const span = readSpan();
      const firstDay = bounds.value?.firstEpochDay ?? null;
      return span && !isBeforeJournalStart(span, firstDay) ? findPrecedingPeriod(span) : undefined;
    },
    ({ stats }, { start, end }) => stats.entryCountsByDay(start, end),
  );

  return {
    get state(): CompareOfferState {
      const span = readSpan();
      if (!span || bounds.value === undefined) return { status: 'hidden' };
      if (isBeforeJournalStart(span, bounds.value?.firstEpochDay ?? null)) {
        return { status: 'tooShort' };
      }
      if (!writtenDays.value) return { status: 'hidden' };
      return writtenDays.value.length === 0
        ? { status: 'noPrecedingData' }
        : { status: 'ready', href: buildCompareHref(span, findPrecedingPeriod(span)) };
    },
  };
};

export interface CompareOfferTexts {
  readonly title: () => string;
  /** For a span that still grows. */
  readonly openHint: () => string;
  readonly action: () => string;
  readonly tooShort: () => string;
  readonly noPrecedingData: () => string;
}

export interface CompareOfferCard {
  readonly title: string;
  readonly text?: string;
  readonly action?: { readonly label: string; readonly href: string };
}

export const buildCompareOfferCard = (
  state: Exclude<CompareOfferState, { readonly status: 'hidden' }>,
  showHint: boolean,
  texts: CompareOfferTexts,
): CompareOfferCard => {
  const title = texts.title();
  if (state.status !== 'ready') return { title, text: texts[state.status]() };
  return {
    title,
    ...(showHint && { text: texts.openHint() }),
    action: { label: texts.action(), href: state.href },
  };
};
