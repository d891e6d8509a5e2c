/*
 * Holds the wording of the comparison screen in English and Polish and exports the set for the
 * current locale. The English object sets the shape, and the Polish one is typed by it, so a text
 * added to one has to be added to the other.
 */
import type { PeriodSide } from '#lib/stats/periods/periodComparison.ts';

const en = {
  sides: { a: 'Period A', b: 'Period B' } satisfies Record<PeriodSide, string>,
  chosen: (period: string, choice: string) => `${period}: ${choice}`,
  periodBefore: 'The period before',
  yearEarlier: 'A year earlier',
  eras: 'Eras',
  customRange: 'Custom range',
  averageOnScales: 'Average on each scale',
  topTags: 'Top tags',
  noTags: 'No tags in this range.',
  // Both letters are written out here, so the values must be passed with A first, whichever period
  // is the earlier.
  bothValues: (a: string, b: string) => `A: ${a} · B: ${b}`,
  notOnScale: (period: string) => `${period}: no entries on this scale`,
  noEntries: (period: string) => `${period}: no entries in this period`,
};
const pl: typeof en = {
  sides: { a: 'Okres A', b: 'Okres B' },
  chosen: (period, choice) => `${period}: ${choice}`,
  periodBefore: 'Poprzedni okres',
  yearEarlier: 'Rok wcześniej',
  eras: 'Ery',
  customRange: 'Własny okres',
  averageOnScales: 'Średnia na każdej skali',
  topTags: 'Najczęstsze tagi',
  noTags: 'Brak tagów z tego okresu.',
  bothValues: (a, b) => `A: ${a} · B: ${b}`,
  notOnScale: (period) => `${period}: brak wpisów na tej skali`,
  noEntries: (period) => `${period}: brak wpisów z tego okresu`,
};

/**
 * Chosen once, when the module loads. Any locale but `pl` gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
