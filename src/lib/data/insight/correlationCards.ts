/**
 * The few things that go together with clearly better or worse readings: a tag, or a day with a dose.
 * It tells what came together, never why.
 */
import { epochDayOfTimestamp, type EpochDay } from '../rules/epochDay.ts';
import { MOOD_RANGE, normalizeInRange, type ValueRange } from '../rules/scaleLevels.ts';
import { metricValuesSql, type Metric } from './entryValues.ts';
import { compareWithAndWithout, FEWEST_ENTRIES, type TagInsight } from './tagStats.ts';
import type { DosesArea } from '../care/doses/doses.ts';
import type { makeDimensionsArea } from '../entries/dimensions.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { DayValue } from './stats.ts';

export interface CorrelationCard {
  readonly occurrence: { readonly kind: 'tag'; readonly id: string } | { readonly kind: 'doseDay' };
  readonly metric: Metric;
  /** Entries with it. */
  readonly count: number;
  readonly withAvg: number;
  readonly withoutAvg: number;
}

export interface MetricInsights {
  readonly dayAverages: readonly DayValue[];
  readonly tagInsights: readonly TagInsight[];
}

const CORRELATION_CARD_COUNT = 6;

/** Of the mood and every scale that shows, in two statements however many there are. */
export const visibleMetricInsights = async (
  db: JournalDatabase,
  from: EpochDay,
  to: EpochDay,
): Promise<Map<Metric, MetricInsights>> => {
  const mood = metricValuesSql('mood');
  const values = `
    SELECT 'mood' AS metric, entry_id, epoch_day, value FROM (${mood.sql})
    UNION ALL
    SELECT d.key, e.id, e.epoch_day, v.value
    FROM entry e JOIN entry_dimension_value v ON v.entry_id = e.id
      JOIN gender_dimension d ON d.id = v.dimension_id
    WHERE e.trashed_at IS NULL AND d.hidden = 0`;
  const [days, tags] = await Promise.all([
    db.query<{ metric: string; day: number; value: number; count: number }>(
      `SELECT metric, epoch_day AS day, avg(value) AS value, count(*) AS count FROM (${values})
       WHERE epoch_day BETWEEN ? AND ? GROUP BY metric, epoch_day ORDER BY metric, epoch_day`,
      [from, to],
    ),
    db.query<{ metric: string; id: string; count: number; withAvg: number; withoutAvg: number }>(
      compareWithAndWithout(`SELECT * FROM (${values}) WHERE epoch_day BETWEEN ? AND ?`),
      [from, to],
    ),
  ]);
  const daysOf = groupByMetric(days);
  const tagsOf = groupByMetric(tags);
  return new Map(
    [...daysOf].map(([metric, dayAverages]) => [
      metric,
      { dayAverages, tagInsights: tagsOf.get(metric) ?? [] },
    ]),
  );
};

const groupByMetric = <Row extends object>(
  rows: readonly (Row & { readonly metric: Metric })[],
): Map<Metric, Omit<Row, 'metric'>[]> =>
  new Map(
    [...Map.groupBy(rows, ({ metric }) => metric)].map(([group, list]) => [
      group,
      list.map(({ metric: _, ...row }) => row),
    ]),
  );

const NO_INSIGHTS: MetricInsights = { dayAverages: [], tagInsights: [] };

/** Each day weighs as much as it has entries. */
const compareDoseDays = (days: readonly DayValue[], doseDays: ReadonlySet<EpochDay>) => {
  const weigh = (chosen: readonly DayValue[]) => {
    const count = chosen.reduce((sum, day) => sum + day.count, 0);
    return { count, average: chosen.reduce((sum, day) => sum + day.value * day.count, 0) / count };
  };
  const on = weigh(days.filter(({ day }) => doseDays.has(day)));
  const off = weigh(days.filter(({ day }) => !doseDays.has(day)));
  if (on.count < FEWEST_ENTRIES || off.count === 0) return undefined;
  return { count: on.count, withAvg: on.average, withoutAvg: off.average };
};

export const makeCorrelationCardsArea = (
  db: JournalDatabase,
  doses: Pick<DosesArea, 'getDoses'>,
  dimensions: Pick<ReturnType<typeof makeDimensionsArea>, 'getDimensions'>,
) => ({
  /** The strongest first, each measured against its own scale. */
  async getCards(from: EpochDay, to: EpochDay): Promise<CorrelationCard[]> {
    const [scales, taken, insights] = await Promise.all([
      dimensions.getDimensions(),
      doses.getDoses(from, to),
      visibleMetricInsights(db, from, to),
    ]);
    const doseDays = new Set(
      taken
        .filter(({ status }) => status !== 'skipped')
        .map(({ timestamp }) => epochDayOfTimestamp(timestamp)),
    );
    const metrics: { metric: Metric; range: ValueRange }[] = [
      { metric: 'mood', range: MOOD_RANGE },
      ...scales
        .filter(({ hidden }) => !hidden)
        .map(({ key, min, max }) => ({ metric: key, range: { min, max } })),
    ];

    const candidates = metrics.flatMap(({ metric, range }) => {
      const { dayAverages, tagInsights } = insights.get(metric) ?? NO_INSIGHTS;
      const doseDay = compareDoseDays(dayAverages, doseDays);
      const cards: CorrelationCard[] = [
        ...tagInsights.map(({ id, ...averages }) => ({
          occurrence: { kind: 'tag' as const, id },
          metric,
          ...averages,
        })),
        ...(doseDay ? [{ occurrence: { kind: 'doseDay' as const }, metric, ...doseDay }] : []),
      ];
      return cards.map((card) => ({
        card,
        strength: Math.abs(
          normalizeInRange(card.withAvg, range) - normalizeInRange(card.withoutAvg, range),
        ),
      }));
    });
    return candidates
      .sort((a, b) => b.strength - a.strength)
      .slice(0, CORRELATION_CARD_COUNT)
      .map(({ card }) => card);
  },
});
