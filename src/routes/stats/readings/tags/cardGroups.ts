/** What goes together with a higher or a lower mood or scale, as bars under each of them. */
import { normalizeInRange, type ValueRange } from '#lib/data/rules/scaleLevels.ts';
import { formatScaleValue } from '#lib/stats/scaleFigures.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { texts } from './texts.ts';
import type { CorrelationCard } from '#lib/data/insight/correlationCards.ts';

export interface CardBar {
  readonly card: CorrelationCard;
  /** From -1 to 1: against the largest difference on the same scale. */
  readonly share: number;
}

export interface CardGroup {
  readonly metric: string;
  readonly bars: readonly CardBar[];
}

const gapOf = ({ withAvg, withoutAvg }: CorrelationCard) => withAvg - withoutAvg;
/** A difference that rounds to none ("3.3 with, 3.3 without") gets no bar. */
const isWritten = (card: CorrelationCard) => new Set(cardAverages(card)).size > 1;

/** The largest differences come first: on a scale, and, as shares of their scales, among them. */
export const groupCardsByMetric = (
  cards: readonly CorrelationCard[],
  rangeOf: (metric: string) => ValueRange,
): CardGroup[] =>
  [...Map.groupBy(cards, ({ metric }) => metric)]
    .map(([metric, own]) => {
      const widest = Math.max(...own.map((card) => Math.abs(gapOf(card))));
      const range = rangeOf(metric);
      return {
        metric,
        weight: normalizeInRange(range.min + widest, range),
        bars: own
          .map((card) => ({ card, share: isWritten(card) ? gapOf(card) / widest : 0 }))
          .sort((a, b) => Math.abs(b.share) - Math.abs(a.share)),
      };
    })
    .sort((a, b) => b.weight - a.weight);

export const cardKey = ({ occurrence, metric }: CorrelationCard): string =>
  [occurrence.kind, occurrence.kind === 'tag' ? occurrence.id : 'dose', metric].join('-');

export const tagLabel = (id: string): string => displayVocabulary.tag(id)?.label ?? id;

export const cardLabel = ({ occurrence }: CorrelationCard): string =>
  occurrence.kind === 'tag' ? tagLabel(occurrence.id) : texts.doseDay;

/** Both averages as they are written. */
export const cardAverages = ({ metric, withAvg, withoutAvg }: CorrelationCard) =>
  [formatScaleValue(metric, withAvg), formatScaleValue(metric, withoutAvg)] as const;
