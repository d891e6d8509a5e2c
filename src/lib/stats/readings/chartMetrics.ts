/** What the readings can chart: the mood, and the scales that the person follows. */
import { MOOD_RANGE, type ValueRange } from '#lib/data/rules/scaleLevels.ts';
import { activeLocale } from '#lib/messages/locale.ts';
import { displayVocabulary, msgMood } from '#lib/vocabulary/displayVocabulary.ts';
import { statsMessages } from '../texts.ts';

export interface ChartMetric extends ValueRange {
  readonly key: string;
  readonly name: string;
}

export const MOOD_METRIC: ChartMetric = { key: 'mood', name: msgMood, ...MOOD_RANGE };

export const listChartMetrics = (): ChartMetric[] => [
  MOOD_METRIC,
  ...displayVocabulary.activeDimensions.map(({ key, name, min, max }) => ({ key, name, min, max })),
];

/** The one that the whole app follows, or else the mood. */
export const pickActiveMetric = (metrics: readonly ChartMetric[]): ChartMetric =>
  metrics.find(({ key }) => key === displayVocabulary.activeMetric) ?? metrics[0];

export const describeMetricAverage = ({ key, name }: ChartMetric): string =>
  key === 'mood' ? statsMessages.averageMood : statsMessages.averageOf(toNameInSentence(name));

const isUpperCase = (letter: string) =>
  letter !== letter.toLocaleLowerCase(activeLocale()) &&
  letter === letter.toLocaleUpperCase(activeLocale());

/** Keeps names that begin with an abbreviation. */
export const toNameInSentence = (name: string): string => {
  const [first = '', second = ''] = name;
  return isUpperCase(second)
    ? name
    : first.toLocaleLowerCase(activeLocale()) + name.slice(first.length);
};
