/** When a schedule expects doses, and how early or late one may be. */
import { weekdayOfEpochDay, type EpochDay, type WallTime } from '../../rules/epochDay.ts';
import { defaultDoseReminderTimes } from '../../rules/reminderRules.ts';
import { isNonNegativeAmount } from '../../tables/validation.ts';
import type { OpenDayRange } from '../../rules/dayRanges.ts';

export const DOSE_SCHEDULE_RECURRENCES = ['everyNDays', 'weekdays'] as const;

export type ScheduleRecurrence =
  | { readonly kind: 'everyNDays'; readonly everyNDays: number }
  /** Monday is 0. */
  | { readonly kind: 'weekdays'; readonly weekdays: readonly number[] };

export interface DoseAmount {
  readonly dose: number;
  readonly doseUnit: string;
}

export const assertDoseAmount = (dose: number) => {
  if (!isNonNegativeAmount(dose)) {
    throw new RangeError('dose amount must be finite and not negative');
  }
};

export interface DoseSchedule {
  readonly id: string;
  readonly episodeId: string;
  readonly recurrence: ScheduleRecurrence;
  readonly dosesPerDay: number;
  /** The doses take these in turn; null when the schedule names none. */
  readonly doseAmounts: readonly DoseAmount[] | null;
  /** The day auto-logging was switched on; null while it is off. */
  readonly autoLogFromEpochDay: EpochDay | null;
  /**
   * The last day of a regimen that was ended on that day itself: whoever did so may have taken its dose or not, so it
   * isn't logged for them.
   */
  readonly endedOn?: EpochDay;
  /** The same, unless a new regimen of the drug begins soon after: nobody is asked for that day's dose any more. */
  readonly stoppedOn?: EpochDay;
  /** When the doses of a day are due ("HH:MM"), where reminders tell it. */
  readonly times?: readonly string[];
}

export interface DosePause extends OpenDayRange {
  readonly id: string;
  readonly episodeId: string;
  readonly startEpochDay: EpochDay;
  readonly endEpochDay: EpochDay | null;
  readonly reason: string;
}

/** One dose that a schedule expects. */
export interface DoseSlot {
  readonly epochDay: EpochDay;
  readonly indexInDay: number;
  /** After midnight, when it is due. */
  readonly minute: number;
  readonly isOnlyOfDay?: boolean;
  readonly amount: DoseAmount | null;
}

export const MAX_DOSES_PER_DAY = 24;
/** Until then, an evening's dose may still be taken. */
export const DAY_ENDS_AT_HOUR = 4;
/** The day that a moment's doses are for. */
export const eveningOf = ({ day, hour }: Pick<WallTime, 'day' | 'hour'>) =>
  hour < DAY_ENDS_AT_HOUR ? day - 1 : day;

const WEEK = 7;
/** However rare the doses are, none counts as early or late by more days. */
export const MOST_DAYS_LATE = 7;
/** Where one dose a day has no time, it may be an evening dose, which can still be taken after midnight. */
const ANY_TIME = ['20:00'];

export const isValidDosesPerDay = (count: number) =>
  Number.isInteger(count) && count >= 1 && count <= MAX_DOSES_PER_DAY;

type Rhythm = Pick<DoseSchedule, 'recurrence'>;

export const isDailySchedule = ({ recurrence }: Rhythm) =>
  recurrence.kind === 'everyNDays'
    ? recurrence.everyNDays <= 1
    : recurrence.weekdays.length >= WEEK;

export const hasValidRhythm = ({
  recurrence,
  dosesPerDay,
}: Pick<DoseSchedule, 'recurrence' | 'dosesPerDay'>) =>
  isValidDosesPerDay(dosesPerDay) &&
  (recurrence.kind === 'everyNDays' ? recurrence.everyNDays >= 1 : recurrence.weekdays.length > 0);

/** How many days from `start` on, and before `day`, fall on a listed weekday. */
export const countScheduledDaysBefore = (
  start: EpochDay,
  day: EpochDay,
  weekdays: readonly number[],
): number => {
  const days = Math.max(0, day - start);
  const rest = Array.from({ length: days % WEEK }, (_, index) => day - 1 - index);
  return (
    Math.floor(days / WEEK) * new Set(weekdays).size +
    rest.filter((one) => weekdays.includes(weekdayOfEpochDay(one))).length
  );
};

/** The scheduled days of a span, each with its number since the episode's start. */
const scheduledDays = (
  recurrence: ScheduleRecurrence,
  start: EpochDay,
  from: EpochDay,
  to: EpochDay,
): { day: EpochDay; occurrence: number }[] => {
  const first = Math.max(from, start);
  if (recurrence.kind === 'everyNDays') {
    const { everyNDays: step } = recurrence;
    if (!(step >= 1)) return [];
    const skipped = Math.ceil((first - start) / step);
    const count = Math.max(0, Math.floor((to - start) / step) - skipped + 1);
    return Array.from({ length: count }, (_, index) => ({
      day: start + (skipped + index) * step,
      occurrence: skipped + index,
    }));
  }
  const { weekdays } = recurrence;
  let occurrence = countScheduledDaysBefore(start, first, weekdays);
  const days: { day: EpochDay; occurrence: number }[] = [];
  for (let day = first; day <= to; day += 1) {
    if (weekdays.includes(weekdayOfEpochDay(day))) days.push({ day, occurrence: occurrence++ });
  }
  return days;
};

const minuteOfTime = (time: string) => {
  const [hours, minutes] = time.split(':').map(Number);
  return hours * 60 + minutes;
};

/** When each of a day's doses is due, in minutes after midnight. */
export const dueMinutes = ({
  dosesPerDay,
  times,
}: Pick<DoseSchedule, 'dosesPerDay' | 'times'>): readonly number[] => {
  const known = times?.length === dosesPerDay ? times : undefined;
  const usual = dosesPerDay === 1 ? ANY_TIME : defaultDoseReminderTimes(dosesPerDay);
  return (known ?? usual).map(minuteOfTime);
};

/** No slot lies before the episode's start; whoever asks clamps the span to its end. */
export const expectedSlots = (
  schedule: DoseSchedule,
  episodeStart: EpochDay,
  from: EpochDay,
  to: EpochDay,
): DoseSlot[] => {
  const { recurrence, dosesPerDay, doseAmounts } = schedule;
  if (!isValidDosesPerDay(dosesPerDay)) return [];
  const minutes = dueMinutes(schedule);
  const amountOf = (position: number) =>
    doseAmounts?.length ? doseAmounts[position % doseAmounts.length] : null;
  return scheduledDays(recurrence, episodeStart, from, to).flatMap(({ day, occurrence }) =>
    Array.from({ length: dosesPerDay }, (_, indexInDay) => ({
      epochDay: day,
      indexInDay,
      minute: minutes[indexInDay],
      isOnlyOfDay: dosesPerDay === 1,
      amount: amountOf(occurrence * dosesPerDay + indexInDay),
    })),
  );
};

/** A day between two dose days. Days of a pause, or before the episode, don't count. */
export const isDayOff = (schedule: DoseSchedule, episodeStart: EpochDay, day: EpochDay) =>
  !isDailySchedule(schedule) &&
  day > episodeStart &&
  expectedSlots(schedule, episodeStart, day, day).length === 0;

/** Undefined for a schedule that expects none. */
export const firstSlotDay = (
  schedule: DoseSchedule,
  { startEpochDay: start }: { readonly startEpochDay: EpochDay },
): EpochDay | undefined => expectedSlots(schedule, start, start, start + WEEK)[0]?.epochDay;

const shortestPeriod = (recurrence: ScheduleRecurrence) => {
  if (recurrence.kind === 'everyNDays') return recurrence.everyNDays;
  const days = [...new Set(recurrence.weekdays)].sort((a, b) => a - b);
  if (days.length === 0) return 0;
  const gaps = days.map((day, index) => (days[index + 1] ?? days[0] + WEEK) - day);
  return Math.min(...gaps);
};

/** How many days a dose may lie from its slot; never so many that two slots compete for it. */
export const scheduleTolerance = ({ recurrence }: Rhythm): number => {
  const period = shortestPeriod(recurrence);
  if (!(Number.isFinite(period) && period >= 1)) return 0;
  return Math.min(Math.ceil(period / 2) - 1, MOST_DAYS_LATE);
};

/** Where a new rhythm begins, it asks for no dose right beside one of the old rhythm. */
export const isTooSoonAfter = (
  last: { readonly epochDay: EpochDay; readonly tolerance: number },
  { epochDay, tolerance }: { readonly epochDay: EpochDay; readonly tolerance: number },
) => last.epochDay < epochDay && epochDay - last.epochDay <= Math.min(last.tolerance, tolerance);

export const largestSlotTolerance = (schedules: readonly DoseSchedule[]) =>
  Math.max(0, ...schedules.map(scheduleTolerance));
