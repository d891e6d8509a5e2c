/** The four readings of a span, each with a page of its own. */
import { spanQuery } from '../span/spans.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

/** In the order in which they are offered. */
export const READING_KEYS = ['day-by-day', 'plane', 'tags', 'cost'] as const;
export type ReadingKey = (typeof READING_KEYS)[number];

export const isReadingKey = (value: string | null | undefined): value is ReadingKey =>
  (READING_KEYS as readonly unknown[]).includes(value);

export const readingHref = (key: ReadingKey, span: DayRange): string =>
  `/stats/${key}${spanQuery(span)}`;

const en: Readonly<Record<ReadingKey, string>> = {
  'day-by-day': 'Day by day',
  plane: 'Two scales at once',
  tags: 'Tags, and how a scale moved',
  cost: 'What it cost',
};
const pl: typeof en = {
  'day-by-day': 'Dzień po dniu',
  plane: 'Dwie skale naraz',
  tags: 'Tagi i zmiany na skali',
  cost: 'Ile to kosztowało',
};

export const readingNames = LOCALE === 'pl' ? pl : en;
