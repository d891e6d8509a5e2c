/**
 * When counted medication will run out. What remains is never stored: it is the last count less all
 * doses logged since, so a dose that is added or corrected later is right by itself.
 */
import { splitDaySpan, type DaySpan } from '../../rules/dayRanges.ts';
import { drugKey, sameDrug } from '../../rules/drugKey.ts';
import { EPOCH_DAY_HORIZON, type EpochDay } from '../../rules/epochDay.ts';
import { drugAttributionSpans, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import type { DoseCounts } from '../doses/doses.ts';
import type { PlannedUse } from './plannedDoses.ts';

/** The trailing days whose doses tell how fast a medication is used. */
export const STOCK_RATE_WINDOW_DAYS = 30;
/** A dose of these days before them shows that the medication was in use all the time. */
const EARLIER_DAYS = 60;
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
  /** The last day of the regimen, if the stock lasts until then. */
  readonly endsOn: EpochDay | null;
  /** Doses that can't be told from those of another drug. */
  readonly excludedDoses: number;
}

/** In doses. */
interface StockTallies {
  readonly consumed: number;
  readonly excluded: number;
  /** What the schedules will use, if they tell. */
  readonly planned: PlannedUse | undefined;
  /** So many doses in so many days, as far as the log tells. */
  readonly logged: { readonly doses: number; readonly days: number };
  /** The last day of the drug's last regimen; null while one goes on, or if there is none. */
  readonly lastDay: EpochDay | null;
}

export const dosesPerUnit = ({ dosesPerUnit: doses }: Pick<CountedStock, 'dosesPerUnit'>) =>
  doses !== null && doses > 0 ? doses : 1;

export const projectStock = (
  entry: CountedStock,
  { consumed, excluded, planned, logged, lastDay }: StockTallies,
  today: EpochDay,
): StockProjection => {
  const perUnit = dosesPerUnit(entry);
  const remainingDoses = entry.quantity * perUnit - consumed;
  const isAhead = entry.recordedEpochDay > today;
  const dosesPerDay = planned?.dosesPerDay ?? logged.doses / logged.days;

  const findRunOut = () => {
    if (remainingDoses <= 0) return today;
    if (isAhead || !dosesPerDay) return null;
    if (planned) return planned.lastDayOf(Math.ceil(remainingDoses));
    const days = Math.ceil((remainingDoses * logged.days) / logged.doses);
    // A count with too many digits would give a day that no calendar can show.
    return today + Math.min(days, EPOCH_DAY_HORIZON);
  };
  const runOutEpochDay = findRunOut();
  const isEnough = lastDay !== null && (runOutEpochDay ?? today) >= lastDay;
  return {
    remaining: remainingDoses / perUnit,
    dailyRate: isAhead ? null : dosesPerDay / perUnit,
    runOutEpochDay: isEnough ? null : runOutEpochDay,
    endsOn: isEnough ? lastDay : null,
    excludedDoses: excluded,
  };
};

type CountDoses = (segments: readonly DaySpan[]) => Promise<readonly DoseCounts[]>;

export interface StockKnowledge {
  /** The day of the count, by the clocks of here. */
  readonly countedDay: EpochDay;
  /** Doses that were taken earlier on that day, and are in the count already. */
  readonly takenBefore: number;
  readonly planned: PlannedUse | undefined;
  /** Of this drug. */
  readonly regimens: readonly RegimenEpisode[];
}

/**
 * A log that begins within the window tells the pace only from its first day to its last: one injection
 * may be the first of many weeks.
 */
const loggedPace = (
  taken: readonly { readonly day: EpochDay; readonly doses: number }[],
  windowStart: EpochDay,
) => {
  const inWindow = taken.filter(({ day }) => day >= windowStart);
  const doses = inWindow.reduce((sum, one) => sum + one.doses, 0);
  if (inWindow.length < taken.length) return { doses, days: STOCK_RATE_WINDOW_DAYS };
  const [first, last] = [inWindow[0], inWindow.at(-1)];
  if (!first || !last || first === last) return { doses: 0, days: 1 };
  return { doses: doses - first.doses, days: last.day - first.day };
};

/** Null if doses are still logged after the end of the last regimen: then the person still needs the drug. */
const lastDayOfUse = (
  regimens: readonly RegimenEpisode[],
  lastDose: EpochDay | undefined,
): EpochDay | null => {
  const ends = regimens.map(({ endEpochDay }) => endEpochDay);
  const known = ends.filter((end) => end !== null);
  if (ends.length === 0 || known.length < ends.length) return null;
  const last = Math.max(...known);
  // The last evening's dose may have been taken after midnight.
  return lastDose !== undefined && lastDose > last + 1 ? null : last;
};

/** Counts all doses in one question: over stretches within which nothing changes for any entry. */
export const projectStocks = async (
  entries: readonly CountedStock[],
  known: readonly StockKnowledge[],
  episodes: readonly RegimenEpisode[],
  today: EpochDay,
  countDoses: CountDoses,
): Promise<StockProjection[]> => {
  if (entries.length === 0) return [];
  const windowStart = today - STOCK_RATE_WINDOW_DAYS + 1;
  const start = Math.min(windowStart - EARLIER_DAYS, ...known.map(({ countedDay }) => countedDay));
  const spans = drugAttributionSpans(episodes, start, today);
  const boundaries = [
    ...spans.map(({ fromEpochDay }) => fromEpochDay),
    ...known.map(({ countedDay }) => countedDay),
    ...Array.from({ length: STOCK_RATE_WINDOW_DAYS }, (_, day) => windowStart + day),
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

  return entries.map((entry, place) => {
    const { countedDay, takenBefore, planned, regimens } = known[place];
    const taken = segments.map((segment, index) => {
      const { drug, ambiguous } = spanOf(segment);
      const countsHere = drug !== null && sameDrug(drug, entry.drug);
      const doses = named.get(drugKey(entry.drug))?.[index] ?? 0;
      return {
        day: segment.fromEpochDay,
        doses: doses + (countsHere ? nameless[index] : 0),
        unclear: ambiguous ? nameless[index] : 0,
      };
    });
    const since = taken.filter(({ day }) => day >= countedDay);
    const withDoses = taken.filter(({ doses }) => doses > 0);
    const tallies = {
      consumed: since.reduce((sum, { doses }) => sum + doses, -takenBefore),
      excluded: since.reduce((sum, { unclear }) => sum + unclear, 0),
      planned,
      logged: loggedPace(withDoses, windowStart),
      lastDay: lastDayOfUse(regimens, withDoses.at(-1)?.day),
    };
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
