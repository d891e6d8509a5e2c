/**
 * The few things that go together with clearly better or worse readings: a tag, or a day with a dose.
 * It tells what came together, never why.
 */
import { IS_TAKEN } from '../care/doses/doses.ts';
import { SELECT_ZONE } from '../care/doses/doseZones.ts';
import { isAreaHidden } from '../rules/areaVisibility.ts';
import {
  clockOfZone,
  currentTimeZone,
  startOfDayTimestamp,
  todayEpochDay,
  type EpochDay,
} from '../rules/epochDay.ts';
import { MOOD_RANGE, normalizeInRange, type ValueRange } from '../rules/scaleLevels.ts';
import { metricValuesSql, type Metric } from './entryValues.ts';
import { compareWithAndWithout, FEWEST_ENTRIES } from './tagStats.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';
import type { makeDimensionsArea } from '../entries/dimensions.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface CorrelationCard {
  readonly occurrence: { readonly kind: 'tag'; readonly id: string } | { readonly kind: 'doseDay' };
  readonly metric: Metric;
  /** Entries with it. */
  readonly count: number;
  readonly withAvg: number;
  readonly withoutAvg: number;
}

type Comparison = Omit<CorrelationCard, 'occurrence'>;

const CORRELATION_CARD_COUNT = 6;

/** Of the mood and every scale that shows, in one statement however many there are. */
const valuesInSpan = `
  SELECT * FROM (
    SELECT 'mood' AS metric, entry_id, epoch_day, value FROM (${metricValuesSql('mood').sql})
    UNION ALL
    SELECT d.key, e.id, e.epoch_day, v.value
    FROM entry e JOIN entry_dimension_value v ON v.entry_id = e.id
      JOIN gender_dimension d ON d.id = v.dimension_id
    WHERE e.trashed_at IS NULL AND d.hidden = 0)
  WHERE epoch_day BETWEEN ? AND ?`;

const compareTags = (db: JournalDatabase, from: EpochDay, to: EpochDay) =>
  db.query<Comparison & { id: string }>(compareWithAndWithout(valuesInSpan), [from, to]);

/**
 * By the clocks of where each dose was taken, as entries keep their day, too: after a flight to the
 * east, all evening doses would count for the days after them. A skipped dose makes no dose day.
 */
const readDoseDays = async (db: JournalDatabase, from: EpochDay, to: EpochDay) => {
  const taken = await db.query<{ timestamp: number; day: EpochDay | null; zone: string | null }>(
    `SELECT timestamp, auto_log_epoch_day AS day, ${SELECT_ZONE} AS zone FROM dose_event
     WHERE timestamp >= ? AND timestamp < ? AND status <> 'skipped' AND ${IS_TAKEN}`,
    [startOfDayTimestamp(from - 1), startOfDayTimestamp(to + 2)],
  );
  const byZone = Map.groupBy(taken, ({ zone }) => zone ?? currentTimeZone());
  return [...byZone].flatMap(([zone, doses]) => {
    const clock = clockOfZone(zone);
    return doses.map(({ timestamp, day }) => day ?? clock(timestamp).day);
  });
};

/** Today's dose may still come, or be logged: until then, today is no day without one. */
const compareDoseDays = async (db: JournalDatabase, from: EpochDay, to: EpochDay) => {
  const days = new Set(await readDoseDays(db, from, to));
  return db.query<Comparison>(
    `SELECT metric, count(*) FILTER (WHERE dosed) AS count, avg(value) FILTER (WHERE dosed) AS withAvg,
       avg(value) FILTER (WHERE NOT dosed) AS withoutAvg
     FROM (SELECT *, epoch_day IN (SELECT value FROM json_each(?)) AS dosed FROM (${valuesInSpan}))
     WHERE dosed OR epoch_day < ?
     GROUP BY metric HAVING min(count, count(*) - count) >= ${FEWEST_ENTRIES}`,
    [JSON.stringify([...days]), from, to, todayEpochDay()],
  );
};

export const makeCorrelationCardsArea = (
  db: JournalDatabase,
  dimensions: Pick<ReturnType<typeof makeDimensionsArea>, 'getDimensions'>,
  areaStates: Pick<ReturnType<typeof makeAreaStatesArea>, 'getAreaStates'>,
) => ({
  /** The strongest first, each measured against its own scale. */
  async getCards(from: EpochDay, to: EpochDay): Promise<CorrelationCard[]> {
    const [scales, tags, doseDays, states] = await Promise.all([
      dimensions.getDimensions(),
      compareTags(db, from, to),
      compareDoseDays(db, from, to),
      areaStates.getAreaStates(),
    ]);
    const cards: CorrelationCard[] = [
      ...tags.map(({ id, ...comparison }) => ({
        occurrence: { kind: 'tag' as const, id },
        ...comparison,
      })),
      ...(isAreaHidden('doseEvents', states) ? [] : doseDays).map((comparison) => ({
        occurrence: { kind: 'doseDay' as const },
        ...comparison,
      })),
    ];
    const metrics: { metric: Metric; range: ValueRange }[] = [
      { metric: 'mood', range: MOOD_RANGE },
      ...scales
        .filter(({ hidden }) => !hidden)
        .map(({ key, min, max }) => ({ metric: key, range: { min, max } })),
    ];
    const candidates = metrics.flatMap(({ metric, range }) =>
      cards
        .filter((card) => card.metric === metric)
        .map((card) => ({
          card,
          strength: Math.abs(
            normalizeInRange(card.withAvg, range) - normalizeInRange(card.withoutAvg, range),
          ),
        })),
    );
    return candidates
      .sort((a, b) => b.strength - a.strength)
      .slice(0, CORRELATION_CARD_COUNT)
      .map(({ card }) => card);
  },
});
