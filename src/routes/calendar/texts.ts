/*
 * Holds the calendar's wording in English and Polish and exports one of the two by `LOCALE`. The
 * labels of days take a date that is already formatted, and leave the wording of the number to
 * `countEntries`.
 */
import { countEntries } from '#lib/messages/entryCount.ts';
import { scaleSpan } from '#lib/messages/vocabularyNames.ts';

const en = {
  calendar: 'Calendar',
  colourDaysBy: 'Colour days by',
  showMonth: 'Show month',
  hideMonth: 'Hide month',
  recentEntries: 'Recent entries',
  nothingThisMonth: 'Nothing written this month.',
  noEntriesYet: 'No entries yet',
  startWithMood: 'Start with a mood.',
  backToTop: 'Back to top',

  dayWithEntries: (date: string, count: number) => `${date}, ${countEntries(count)}`,
  dayWithPlans: (date: string) => `${date}, something coming up`,
  dayWithoutEntries: (date: string) => `${date}, no entries`,
  splitDayKey: 'Split day: first and last reading. Dots: entries that day.',
  metricLegend: (metric: string, low: string, high: string) => `${metric}: ${low} to ${high}`,
};
/**
 * The type makes a key that is absent here, or a function with other parameters, a compile error.
 */
const pl: typeof en = {
  calendar: 'Kalendarz',
  colourDaysBy: 'Koloruj dni według',
  showMonth: 'Pokaż miesiąc',
  hideMonth: 'Ukryj miesiąc',
  recentEntries: 'Ostatnie wpisy',
  nothingThisMonth: 'W tym miesiącu nic nie zapisano.',
  noEntriesYet: 'Nie ma jeszcze wpisów',
  startWithMood: 'Zacznij od nastroju.',
  backToTop: 'Na górę',

  dayWithEntries: (date, count) => `${date}, ${countEntries(count)}`,
  dayWithPlans: (date) => `${date}, coś w planach`,
  dayWithoutEntries: (date) => `${date}, bez wpisów`,
  splitDayKey: 'Podzielony dzień: pierwszy i ostatni odczyt. Kropki: wpisy z tego dnia.',
  // Polish leaves the joining of both ends to `scaleSpan`, where English writes it out.
  metricLegend: (metric, low, high) => `${metric}: ${scaleSpan(low, high)}`,
};

/**
 * Chosen once, when the module loads. Every locale but `pl` gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
