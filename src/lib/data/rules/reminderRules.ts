/** When a reminder fires: once on a day, every day, or every so many days from an anchor. */
import { sameDrug, drugKey } from './drugKey.ts';
import {
  epochDayOfDate,
  timestampOfDayAndTime,
  weekdayOfEpochDay,
  type EpochDay,
  twoDigits,
} from './epochDay.ts';

export const REMINDER_RECURRENCES = ['DAILY', 'EVERY_N_DAYS'] as const;
export type ReminderRecurrence = (typeof REMINDER_RECURRENCES)[number];

export interface ReminderRule {
  /** Local time of day, "HH:MM". */
  readonly time: string;
  /** Null for a one-off. */
  readonly recurrence: ReminderRecurrence | null;
  readonly interval: number | null;
  /** A day on which a rule of every so many days fires. */
  readonly anchorEpochDay: EpochDay | null;
  /** The day of a one-off. */
  readonly epochDay: EpochDay | null;
}

export interface Reminder extends ReminderRule {
  readonly id: string;
  readonly title: string;
  readonly enabled: boolean;
  /** The feature that keeps this reminder; null for the person's own. */
  readonly autoSource: string | null;
  readonly drug: string | null;
}

// Reminders that the app keeps by itself

export const DOSE_REMINDER_SOURCE_PREFIX = 'dose:';
export const STOCK_REMINDER_SOURCE_PREFIX = 'stock:';
export const WEAR_REMINDER_SOURCE_PREFIX = 'wear:';

/** Add a new prefix here: type errors then name the places that need it. */
export type ReminderSourcePrefix =
  | typeof DOSE_REMINDER_SOURCE_PREFIX
  | typeof STOCK_REMINDER_SOURCE_PREFIX
  | typeof WEAR_REMINDER_SOURCE_PREFIX;
export type ReminderSource = `${ReminderSourcePrefix}${string}`;

export const doseReminderSource = (episodeId: string): ReminderSource =>
  `${DOSE_REMINDER_SOURCE_PREFIX}${episodeId}`;
export const stockReminderSource = (drug: string): ReminderSource =>
  `${STOCK_REMINDER_SOURCE_PREFIX}${drugKey(drug)}`;
export const wearReminderSource = (sessionId: string): ReminderSource =>
  `${WEAR_REMINDER_SOURCE_PREFIX}${sessionId}`;
export const isWearReminderSource = (source: string | null) =>
  source !== null && source.startsWith(WEAR_REMINDER_SOURCE_PREFIX);

export const isOwnReminderForDrug = (
  { autoSource, drug, title }: Pick<Reminder, 'autoSource' | 'drug' | 'title'>,
  wanted: string,
) => autoSource === null && drug === null && sameDrug(title, wanted);

/**
 * A schedule's reminder that the person has changed is their own, and still stands for its dose. Gives
 * those that the day's doses need besides the schedule's.
 */
export const changedDoseReminders = (
  reminders: readonly Reminder[],
  { id, drug }: { readonly id: string; readonly drug: string },
  { recurrence, dosesPerDay }: { readonly recurrence: Recurrence; readonly dosesPerDay: number },
): readonly Reminder[] => {
  // A reminder with another rhythm may belong to another regimen of the same drug.
  const rule = doseReminderRules(recurrence, 0, ['00:00']).at(0);
  const kept = reminders.filter(({ autoSource }) => autoSource === doseReminderSource(id));
  const changed = reminders.filter(
    (one) =>
      isLinkedReminder(one, drug) &&
      one.recurrence === rule?.recurrence &&
      one.interval === rule.interval,
  );
  const count = (all: readonly Reminder[]) => reminderTimes(all).length;
  const areNeeded = count(kept) < dosesPerDay && count([...kept, ...changed]) === dosesPerDay;
  return areNeeded ? changed : [];
};

/** The person's own, with the drug's buttons on its notification. */
export const isLinkedReminder = ({ autoSource, drug }: Reminder, wanted: string) =>
  autoSource === null && drug !== null && sameDrug(drug, wanted);

// Reminders that end

/**
 * The phone knows no last day. A reminder that has one goes there as single reminders, each with an id
 * of its own that still tells which one it came from.
 */
export const singleReminderId = (id: string, day: EpochDay) => `${id}--${day}`;
export const storedReminderId = (id: string) => id.replace(/--\d+$/, '');

/** On which days of a span a repeating reminder fires. */
export const reminderDays = (rule: ReminderRule, from: EpochDay, to: EpochDay): EpochDay[] => {
  const { interval, anchor } =
    rule.recurrence === 'DAILY'
      ? { interval: 1, anchor: from }
      : requireRhythm(rule, rule.recurrence!);
  const first = anchor + Math.max(0, Math.ceil((from - anchor) / interval)) * interval;
  const count = Math.max(0, Math.floor((to - first) / interval) + 1);
  return Array.from({ length: count }, (_, index) => first + index * interval);
};

// Rules

export const dailyReminderRule = (time: string): ReminderRule => ({
  time,
  recurrence: 'DAILY',
  interval: null,
  anchorEpochDay: null,
  epochDay: null,
});

const everyNDays = (time: string, interval: number, anchorEpochDay: EpochDay): ReminderRule => ({
  time,
  recurrence: 'EVERY_N_DAYS',
  interval,
  anchorEpochDay,
  epochDay: null,
});

/** Two rules are the same when their keys are. */
export const reminderRuleKey = ({ time, recurrence, interval, anchorEpochDay }: ReminderRule) =>
  [time, recurrence, interval, anchorEpochDay].map(String).join('|');

/** Whether two rules fire on the same days, whatever their times. */
export const hasSameDays = (
  { recurrence, interval, anchorEpochDay }: ReminderRule,
  rule: ReminderRule,
): boolean =>
  recurrence === rule.recurrence &&
  interval === rule.interval &&
  (interval === null || (anchorEpochDay! - rule.anchorEpochDay!) % interval === 0);

export const isValidReminderRule = (rule: Omit<ReminderRule, 'time'>): boolean => {
  const has = {
    interval: rule.interval !== null,
    anchor: rule.anchorEpochDay !== null,
    day: rule.epochDay !== null,
  };
  if (rule.recurrence !== null && !REMINDER_RECURRENCES.includes(rule.recurrence)) return false;
  return rule.recurrence === 'EVERY_N_DAYS'
    ? has.interval && has.anchor && !has.day
    : !has.interval && !has.anchor && has.day === (rule.recurrence === null);
};

export const assertValidReminderRule = (rule: ReminderRule) => {
  if (!isValidReminderRule(rule)) {
    throw new Error(`invalid reminder rule: ${rule.recurrence ?? 'one-off'}`);
  }
};

// Firing

export const reminderFireDate = (day: EpochDay, time: string) =>
  new Date(timestampOfDayAndTime(day, time));

const requireDay = ({ epochDay }: ReminderRule) => {
  if (epochDay === null) throw new Error('one-off reminder has no epochDay');
  return epochDay;
};

/** The caller has dealt with all other recurrences: TypeScript checks that by the parameter. */
const requireRhythm = ({ interval, anchorEpochDay }: ReminderRule, recurrence: 'EVERY_N_DAYS') => {
  if (interval === null || anchorEpochDay === null) {
    throw new Error(`${recurrence} reminder has no interval or anchor`);
  }
  return { interval, anchor: anchorEpochDay };
};

export const nextReminderFiring = (rule: ReminderRule, now: Date): Date | null => {
  const today = epochDayOfDate(now);
  const on = (day: EpochDay) => reminderFireDate(day, rule.time);
  const firstAfterNow = (day: EpochDay, step: number) => (on(day) > now ? on(day) : on(day + step));

  if (rule.recurrence === null) {
    const firing = on(requireDay(rule));
    return firing > now ? firing : null;
  }
  if (rule.recurrence === 'DAILY') return firstAfterNow(today, 1);
  const { interval, anchor } = requireRhythm(rule, rule.recurrence);
  const steps = Math.max(0, Math.ceil((today - anchor) / interval));
  return firstAfterNow(anchor + steps * interval, interval);
};

export const previousReminderFiring = (rule: ReminderRule, now: Date): Date | null => {
  const today = epochDayOfDate(now);
  const on = (day: EpochDay) => reminderFireDate(day, rule.time);

  if (rule.recurrence === null) {
    const firing = on(requireDay(rule));
    return firing <= now ? firing : null;
  }
  if (rule.recurrence === 'DAILY') return on(today) <= now ? on(today) : on(today - 1);
  const { interval, anchor } = requireRhythm(rule, rule.recurrence);
  if (today < anchor) return null;
  const day = anchor + Math.floor((today - anchor) / interval) * interval;
  if (on(day) <= now) return on(day);
  return day - interval < anchor ? null : on(day - interval);
};

// What the editor offers

export type ReminderChoice = 'ONCE' | 'DAILY' | 'EVERY_3_DAYS' | 'EVERY_7_DAYS';

export const REMINDER_CHOICE_INTERVALS = { EVERY_3_DAYS: 3, EVERY_7_DAYS: 7 } as const;

export const reminderChoiceOf = ({ recurrence, interval }: ReminderRule): ReminderChoice => {
  if (recurrence === null) return 'ONCE';
  if (recurrence === 'DAILY') return 'DAILY';
  return interval === REMINDER_CHOICE_INTERVALS.EVERY_7_DAYS ? 'EVERY_7_DAYS' : 'EVERY_3_DAYS';
};

/** Changing only the time keeps the rhythm. */
export const reminderRuleFromChoice = (
  choice: ReminderChoice,
  time: string,
  previous: ReminderRule | null,
  now: Date,
): ReminderRule => {
  const daily = dailyReminderRule(time);
  if (choice === 'DAILY') return daily;
  if (choice === 'ONCE') {
    const epochDay = epochDayOfDate(nextReminderFiring(daily, now)!);
    return { ...daily, recurrence: null, epochDay };
  }
  const interval = REMINDER_CHOICE_INTERVALS[choice];
  const keeps = previous?.recurrence === 'EVERY_N_DAYS' && previous.interval === interval;
  const anchor = keeps ? previous.anchorEpochDay : null;
  return everyNDays(time, interval, anchor ?? epochDayOfDate(now));
};

// The reminders of a dose schedule

type Recurrence =
  | { readonly kind: 'everyNDays'; readonly everyNDays: number }
  | { readonly kind: 'weekdays'; readonly weekdays: readonly number[] };

export const doseReminderRules = (
  recurrence: Recurrence,
  episodeStart: EpochDay,
  times: readonly string[],
): ReminderRule[] =>
  times.flatMap((time) => {
    if (recurrence.kind === 'everyNDays') {
      const { everyNDays: interval } = recurrence;
      return [interval === 1 ? dailyReminderRule(time) : everyNDays(time, interval, episodeStart)];
    }
    const weekdays = [...new Set(recurrence.weekdays)].sort((a, b) => a - b);
    if (weekdays.length === 7) return [dailyReminderRule(time)];
    return weekdays.map((weekday) => {
      const ahead = (weekday - weekdayOfEpochDay(episodeStart) + 7) % 7;
      return everyNDays(time, 7, episodeStart + ahead);
    });
  });

/** Spread evenly over the day, on half hours. */
export const defaultDoseReminderTimes = (count: number): string[] => {
  if (!Number.isSafeInteger(count) || count < 1) return [];
  if (count === 1) return ['09:00'];
  return Array.from({ length: count }, (_, index) => {
    const halfHours = Math.round(16 + (index * 24) / (count - 1));
    const hour = twoDigits(Math.floor(halfHours / 2));
    return `${hour}:${halfHours % 2 ? '30' : '00'}`;
  });
};

const minutesOfDay = (time: string) => {
  const [hours, minutes] = time.split(':').map(Number);
  return hours * 60 + minutes;
};
const DAY_MINUTES = 24 * 60;

/** The shorter way round the clock, perhaps over midnight. */
const minutesApart = (one: string, other: string) => {
  const minutes = Math.abs(minutesOfDay(one) - minutesOfDay(other));
  return Math.min(minutes, DAY_MINUTES - minutes);
};

/** Gives a time for each dose: first those that the person chose, then the usual times farthest from them. */
export const fillDoseReminderTimes = (times: readonly string[], count: number): string[] => {
  if (!Number.isSafeInteger(count) || count < 1) return [...times];
  const filled = times.slice(0, count);
  const distanceOf = (time: string) =>
    Math.min(...filled.filter(Boolean).map((chosen) => minutesApart(chosen, time)));
  while (filled.length < count) {
    const usual = defaultDoseReminderTimes(count);
    const distances = usual.map(distanceOf);
    filled.push(usual[distances.indexOf(Math.max(...distances))]);
  }
  return filled.sort();
};

/**
 * After a merge there can be more times than doses, if each device has set its own. Of the two times nearest
 * to each other the later one goes, until the number is right: so both devices keep the same times.
 */
export const withoutSurplusTimes = (times: readonly string[], count: number): readonly string[] => {
  const left = [...times];
  while (left.length > count) {
    const gaps = left.slice(1).map((time, index) => minutesOfDay(time) - minutesOfDay(left[index]));
    left.splice(gaps.indexOf(Math.min(...gaps)) + 1, 1);
  }
  return left;
};

export const reminderTimes = (reminders: readonly Pick<Reminder, 'time'>[]): string[] =>
  [...new Set(reminders.map(({ time }) => time))].sort();
