/** The figures that a review begins with, each as a row. */
import { diffYearsMonthsDays } from '#lib/data/rules/epochDay.ts';
import { MOOD_RANGE } from '#lib/data/rules/scaleLevels.ts';
import { formatFixed } from '#lib/kit/format/numbers.ts';
import { formatSpanParts } from '#lib/kit/format/spans.ts';
import { labelBiggestChange } from '#lib/stats/recapLabels.ts';
import { formatSigned } from '#lib/stats/scaleFigures.ts';
import { statsMessages } from '#lib/stats/texts.ts';
import { chartMessages } from '#lib/charts/texts.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { texts } from './texts.ts';
import type { Review } from './review.ts';

export interface ReviewFigure {
  readonly key: 'entries' | 'mood' | 'anchor' | 'scale';
  readonly label: string;
  readonly value: string;
  readonly note?: string;
}

/**
 * Rounds before formatting, so 2.6 is passed on as 3.
 */
const whole = (value: number) => formatFixed(Math.round(value), 0);

const moodFigure = ({ period, recap }: Review): ReviewFigure[] => {
  // The empty list spreads to nothing in `listReviewFigures`, so a period without an average has
  // no mood row at all, not a zero.
  if (recap.averageMood === null) return [];
  const average = formatFixed(recap.averageMood, 1);
  // A year also names the top of the range: an average of 1.67 reads "1.7 / 5" where the range
  // ends at 5, while a week or month shows the bare number.
  const value = period.cadence === 'year' ? `${average} / ${MOOD_RANGE.max}` : average;
  return [{ key: 'mood', label: statsMessages.averageMood, value }];
};

/** How long ago the milestone was from which the person counts. Nothing before its day. */
const anchorFigure = ({ today }: Review): ReviewFigure[] => {
  const anchor = displayVocabulary.journeyAnchor;
  // A milestone dated today passes this check and counts as a span of no days.
  if (!anchor || anchor.epochDay > today) return [];
  const value = formatSpanParts(diffYearsMonthsDays(anchor.epochDay, today));
  return [{ key: 'anchor', label: texts.since(anchor.name), value }];
};

const scaleFigure = ({ recap }: Review): ReviewFigure[] => {
  const moved = labelBiggestChange(recap);
  if (!moved) return [];
  // The note rounds both ends separately, with the same `whole` that is handed over for the
  // change.
  return [
    {
      key: 'scale',
      label: statsMessages.scaleThatMovedFurthest,
      value: formatSigned(moved.change, whole),
      note: statsMessages.scaleMovedFromTo(moved.name, whole(moved.from), whole(moved.to)),
    },
  ];
};

/**
 * The order here is the order of the rows. Entries are always listed, even at 0; each of the
 * others adds one row or none.
 */
export const listReviewFigures = (review: Review): ReviewFigure[] => [
  { key: 'entries', label: chartMessages.entries, value: whole(review.recap.entryCount) },
  ...moodFigure(review),
  ...anchorFigure(review),
  ...scaleFigure(review),
];
