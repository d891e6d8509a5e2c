/** What a finished week, month or year held, read for the screen that looks back on it. */
import type { Recap } from '#lib/data/insight/recap.ts';
import type { DayValue, Metric } from '#lib/data/insight/stats.ts';
import type { TagInsight } from '#lib/data/insight/tagStats.ts';
import type { Journal } from '#lib/data/journal.ts';
import { isAreaHidden } from '#lib/data/rules/areaVisibility.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Letter } from '#lib/data/transition/letters.ts';
import {
  LETTERS_READ_LIMIT,
  lettersWrittenInSpan,
  type LetterMoment,
} from '#lib/journal-views/letters/letterReading.ts';
import type { RecapPeriod } from '#lib/stats/recapPeriods.ts';

export interface ReviewQuestion {
  readonly period: RecapPeriod;
  readonly metric: Metric;
  readonly today: EpochDay;
}

/**
 * Carries its question along, so that whoever holds a review also has the period and the day it
 * was asked on. The figures read the cadence and `today` from here.
 */
export interface Review extends ReviewQuestion {
  readonly recap: Recap;
  readonly moodTrend: readonly DayValue[];
  /** By the metric. Like the letters, for a year only. */
  readonly scaleTrend: readonly DayValue[];
  readonly letters: readonly LetterMoment<Letter>[];
  readonly insights: readonly TagInsight[];
}

/** Those that move the metric most come first. */
const INSIGHT_COUNT = 4;

/**
 * Asks for everything at once and gives a review only when every read has succeeded. One failure
 * rejects the whole, so a caller never gets a review with a part missing.
 */
export const readReview = async (
  { stats, letters, areaStates }: Pick<Journal, 'stats' | 'letters' | 'areaStates'>,
  question: ReviewQuestion,
): Promise<Review> => {
  const { period, metric, today } = question;
  const { start, end } = period;
  // For a week or month the two reads that depend on this are replaced by empty lists, which
  // `Promise.all` passes through as they are.
  const isYear = period.cadence === 'year';
  const [recap, moodTrend, scaleTrend, insights, written, states] = await Promise.all([
    stats.recap(start, end),
    stats.dayAverages('mood', start, end),
    isYear ? stats.dayAverages(metric, start, end) : [],
    stats.tagInsights(metric, start, end),
    isYear ? letters.getLetters(LETTERS_READ_LIMIT) : [],
    areaStates.getAreaStates(),
  ]);
  // Whether letters are hidden is known only once the area states have arrived, in the same round
  // as the letters. They are therefore read first and dropped here.
  const told = isAreaHidden('letters', states) ? [] : written;
  return {
    ...question,
    recap,
    moodTrend,
    scaleTrend,
    insights: insights.slice(0, INSIGHT_COUNT),
    letters: lettersWrittenInSpan(told, start, end, today),
  };
};
