/**
 * When counted medication will run out. What remains is never stored: it is the last count less all
 * doses logged since, so a dose that is added or corrected later is right by itself.
 */
import { splitDaySpan, type DaySpan } from '../../rules/dayRanges.ts';
import { drugKey, sameDrug } from '../../rules/drugKey.ts';
import { EPOCH_DAY_HORIZON, type EpochDay } from '../../rules/epochDay.ts';
import { drugAttributionSpans, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import type { DoseCounts } from '../doses/doses.ts';

/** The trailing days whose doses tell how fast a medication is used. */
export const STOCK_RATE_WINDOW_DAYS = 30;
const REFILL_REMINDER_LEAD_DAYS = 5;
export const STOCK_NOTICE_DAYS = 7;

export interface CountedStock {
  readonly drug: string;
  /** In units, such as vials. */
  readonly quantity: number;
  readonly recordedEpochDay: EpochDay;
  /** How many doses a unit holds; one, unless the person says otherwise. */
  readonly dosesPerUnit: number | null;
  /** How many days before the end the person wants to order. */
  readonly leadTimeDays: number | null;
}

export interface StockProjection {
  /** In units; below zero when more was taken than counted. */
  readonly remaining: number;
  readonly dailyRate: number | null;
  readonly runOutEpochDay: EpochDay | null;
  /** Doses that can't be told from those of another drug. */
  readonly excludedDoses: number;
}

/** In doses. */
interface StockTallies {
  readonly consumed: number;
  readonly consumedInTrailingWindow: number;
  readonly excluded: number;
}

export const dosesPerUnit = ({ dosesPerUnit: doses }: Pick<CountedStock, 'dosesPerUnit'>) =>
  doses !== null && doses > 0 ? doses : 1;

const trailingWindowStart = ({ recordedEpochDay }: CountedStock, today: EpochDay) =>
  Math.max(recordedEpochDay, today - STOCK_RATE_WINDOW_DAYS + 1);

export const projectStock = (
  entry: CountedStock,
  { consumed, consumedInTrailingWindow, excluded }: StockTallies,
  today: EpochDay,
): StockProjection => {
  const perUnit = dosesPerUnit(entry);
  const remainingDoses = entry.quantity * perUnit - consumed;
  const windowDays = today - trailingWindowStart(entry, today) + 1;
  const dailyRate = windowDays > 0 ? consumedInTrailingWindow / windowDays / perUnit : null;

  const runOutEpochDay = () => {
    if (remainingDoses <= 0) return today;
    if (!dailyRate) return null;
    const days = Math.ceil((remainingDoses * windowDays) / consumedInTrailingWindow);
    // A count with too many digits would give a day that no calendar can show.
    return today + Math.min(days, EPOCH_DAY_HORIZON);
  };
  return {
    remaining: remainingDoses / perUnit,
    dailyRate,
    runOutEpochDay: runOutEpochDay(),
    excludedDoses: excluded,
  };
};

type CountDoses = (segments: readonly DaySpan[]) => Promise<readonly DoseCounts[]>;

/** Counts all doses in one question: over stretches within which nothing changes for any entry. */
export const projectStocks = async (
  entries: readonly CountedStock[],
  episodes: readonly RegimenEpisode[],
  today: EpochDay,
  countDoses: CountDoses,
): Promise<StockProjection[]> => {
  if (entries.length === 0) return [];
  const start = Math.min(today, ...entries.map(({ recordedEpochDay }) => recordedEpochDay));
  const spans = drugAttributionSpans(episodes, start, today);
  const boundaries = [
    ...spans.map(({ fromEpochDay }) => fromEpochDay),
    ...entries.flatMap((entry) => [entry.recordedEpochDay, trailingWindowStart(entry, today)]),
  ];
  const segments = splitDaySpan(boundaries, start, today);
  const counts = await countDoses(segments);

  const named = new Map<string, number[]>();
  let nameless = segments.map(() => 0);
  const add = (sums: readonly number[], more: readonly number[]) =>
    sums.map((sum, index) => sum + more[index]);
  for (const { drug, countsByRange } of counts) {
    if (!drug) nameless = add(nameless, countsByRange);
    else {
      const key = drugKey(drug);
      named.set(key, add(named.get(key) ?? segments.map(() => 0), countsByRange));
    }
  }
  const spanOf = ({ fromEpochDay }: DaySpan) =>
    spans.find((span) => span.fromEpochDay <= fromEpochDay && fromEpochDay <= span.toEpochDay)!;

  return entries.map((entry) => {
    const tallies = { consumed: 0, consumedInTrailingWindow: 0, excluded: 0 };
    segments.forEach((segment, index) => {
      if (segment.fromEpochDay < entry.recordedEpochDay) return;
      const { drug, ambiguous } = spanOf(segment);
      const countsHere = drug !== null && sameDrug(drug, entry.drug);
      const taken =
        (named.get(drugKey(entry.drug))?.[index] ?? 0) + (countsHere ? nameless[index] : 0);
      tallies.consumed += taken;
      if (segment.fromEpochDay >= trailingWindowStart(entry, today)) {
        tallies.consumedInTrailingWindow += taken;
      }
      if (ambiguous) tallies.excluded += nameless[index];
    });
    return projectStock(entry, tallies, today);
  });
};

export const reorderByEpochDay = (
  runOutEpochDay: EpochDay | null,
  leadTimeDays: number | null,
): EpochDay | null => (runOutEpochDay === null ? null : runOutEpochDay - (leadTimeDays ?? 0));

interface ProjectedStock<Entry> {
  readonly entry: Entry;
  readonly projection: StockProjection;
  readonly reorderByEpochDay: EpochDay | null;
}

/** What must be ordered soon, the most urgent first. */
export const stockNeedingAction = <Entry extends CountedStock>(
  items: readonly ProjectedStock<Entry>[],
  today: EpochDay,
  within = STOCK_NOTICE_DAYS,
) =>
  items
    .flatMap(({ entry, projection, reorderByEpochDay: reorderBy }) => {
      const actionableEpochDay = reorderBy ?? projection.runOutEpochDay;
      if (actionableEpochDay === null || actionableEpochDay > today + within) return [];
      const daysRemaining = Math.max(0, actionableEpochDay - today);
      return [{ entry, projection, actionableEpochDay, daysRemaining }];
    })
    .sort((a, b) => a.daysRemaining - b.daysRemaining || a.entry.drug.localeCompare(b.entry.drug));

// The reminder to order

interface ReminderState {
  readonly everCreated: boolean;
  readonly dismissed: boolean;
}

interface RunOutReminder {
  readonly id: string;
  readonly epochDay: EpochDay;
}

export type RunOutDecision =
  | { readonly kind: 'none' | 'mark-dismissed' }
  | { readonly kind: 'clear'; readonly reminderId: string }
  | { readonly kind: 'create'; readonly epochDay: EpochDay }
  | { readonly kind: 'update'; readonly reminderId: string; readonly epochDay: EpochDay };

/** A reminder that the person deleted stays away until they count the stock again. */
export const decideRunOutReminder = (
  { everCreated, dismissed }: ReminderState,
  { runOutEpochDay }: Pick<StockProjection, 'runOutEpochDay'>,
  reminder: RunOutReminder | null,
  today: EpochDay,
  /** The hour at which it would ring today has passed. */
  isTooLateToday = false,
): RunOutDecision => {
  if (dismissed) return { kind: 'none' };
  if (everCreated && !reminder) return { kind: 'mark-dismissed' };
  if (runOutEpochDay === null) {
    return reminder ? { kind: 'clear', reminderId: reminder.id } : { kind: 'none' };
  }
  const hasRung = reminder !== null && reminder.epochDay <= today;
  const firstDay = isTooLateToday && !hasRung ? today + 1 : today;
  const epochDay = Math.max(firstDay, runOutEpochDay - REFILL_REMINDER_LEAD_DAYS);
  if (!reminder) return { kind: 'create', epochDay };
  if (reminder.epochDay === epochDay) return { kind: 'none' };
  return { kind: 'update', reminderId: reminder.id, epochDay };
};
