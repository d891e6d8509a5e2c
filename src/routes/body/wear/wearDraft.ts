/** A wear session while it is being written down. */
import {
  dateOfEpochDay,
  epochDayFromIsoDateOrToday,
  epochDayOfTimestamp,
  isoDateOfEpochDay,
  isValidEpochDay,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { wearReminderSource, type Reminder } from '#lib/data/rules/reminderRules.ts';
import { wearReminderAt, type WearSession } from '#lib/data/rules/wearing.ts';
import { wearCheckInTitle } from '#lib/kit/texts/wearTexts.ts';
import { texts } from './texts.ts';
import type { WearSessionUpsert } from '#lib/data/body/wearSessions.ts';

const HOUR_MS = 3_600_000;

/** Timed from now on, or written down afterwards. */
export type WearMode = 'live' | 'backfill';

/** What the main button under the form does. */
export type WearStep = 'start' | 'stop' | 'save';
/** `keep` saves a session that goes on. */
export type WearSaving = WearStep | 'keep';

export interface WearDraft {
  id?: string;
  kind: string;
  readonly isRunning: boolean;
  readonly startTimestamp: number;
  mode: WearMode;
  day: string;
  /** Null for an empty field, NaN for a text that is no number; so are the reminder's. */
  durationHours: number | null;
  note: string;
  reminderEnabled: boolean;
  reminderHours: number | null;
  /** The fields show rounded hours. Left alone, they mean these. */
  readonly storedMs: { readonly duration: number | null; readonly reminder: number | null };
}

export const newWearDraft = (kind: string, day: EpochDay, mode: WearMode): WearDraft => ({
  kind,
  isRunning: false,
  startTimestamp: startOfDayTimestamp(day),
  mode,
  day: isoDateOfEpochDay(day),
  durationHours: null,
  note: '',
  reminderEnabled: false,
  reminderHours: null,
  storedMs: { duration: null, reminder: null },
});

/** Never 0, which can't be saved: a session may have ended as soon as it began. */
const showDuration = (ms: number) => Math.max(1, Math.round((ms / HOUR_MS) * 100)) / 100;
const showReminder = (ms: number) => Math.round((ms / HOUR_MS) * 10) / 10;

export const wearDraftOf = (
  { id, kind, startTimestamp, durationMs, note }: WearSession,
  reminders: readonly Reminder[],
): WearDraft => {
  const reminder = reminders.find(({ autoSource }) => autoSource === wearReminderSource(id));
  const reminderMs =
    reminder && reminder.epochDay !== null
      ? timestampOfDayAndTime(reminder.epochDay, reminder.time) - startTimestamp
      : 0;
  return {
    id,
    kind,
    isRunning: durationMs === null,
    startTimestamp,
    mode: durationMs === null ? 'live' : 'backfill',
    day: isoDateOfEpochDay(epochDayOfTimestamp(startTimestamp)),
    durationHours: durationMs === null ? null : showDuration(durationMs),
    note: note ?? '',
    reminderEnabled: reminder !== undefined,
    reminderHours: reminder ? showReminder(reminderMs) : null,
    storedMs: { duration: durationMs, reminder: reminder ? reminderMs : null },
  };
};

const toMs = (hours: number, storedMs: number | null, show: (ms: number) => number) =>
  storedMs !== null && hours === show(storedMs) ? storedMs : Math.round(hours * HOUR_MS);

/** While one session runs, no second one can be started. */
export const wearStepOf = ({ id, isRunning, mode }: WearDraft, mayStart: boolean): WearStep => {
  if (isRunning) return 'stop';
  return !id && mode === 'live' && mayStart ? 'start' : 'save';
};

const isMoment = (timestamp: number) => !Number.isNaN(new Date(timestamp).getTime());

/** No backup with a reminder on any other day could be restored. */
const canRemindAfter = (hours: number | null, { startTimestamp }: WearDraft): hours is number =>
  hours !== null && isValidEpochDay(epochDayOfTimestamp(startTimestamp + hours * HOUR_MS));

/** The time of day at which the phone is to ring; none while the typed hours make no sense. */
export const reminderTimes = (draft: WearDraft, now: number): string[] => {
  const { isRunning, startTimestamp, reminderHours } = draft;
  if (!canRemindAfter(reminderHours, draft)) return [];
  return [wearReminderAt(isRunning ? startTimestamp : now, reminderHours).time];
};

/** The reminder was set to a time that has passed, so it will never ring. */
export const isReminderPast = (draft: WearDraft, now: number): boolean => {
  const { isRunning, startTimestamp, reminderHours, storedMs } = draft;
  const isStored = storedMs.reminder !== null && reminderHours === showReminder(storedMs.reminder);
  return (
    isRunning &&
    !isStored &&
    canRemindAfter(reminderHours, draft) &&
    startTimestamp + reminderHours * HOUR_MS <= now
  );
};

/** What has to be corrected before the session can be saved. */
export const missingFromWear = (draft: WearDraft, step: WearSaving, onPhone: boolean): string[] => {
  if (step === 'stop') return [];
  const { durationHours, reminderEnabled, reminderHours, startTimestamp } = draft;
  // With more digits than a time has, the journal could no longer be backed up.
  const hasDuration =
    durationHours !== null &&
    durationHours > 0 &&
    isMoment(startTimestamp + durationHours * HOUR_MS);
  // A session that is over needs no reminder.
  const asksReminder = onPhone && reminderEnabled && step !== 'save';
  const hasReminder = !asksReminder || canRemindAfter(reminderHours, draft);
  return [
    step === 'save' && !hasDuration && texts.enterDuration,
    !hasReminder && texts.enterReminderHours,
  ].filter((line) => line !== false);
};

export const canSaveWearDraft = (draft: WearDraft, step: WearSaving, onPhone: boolean): boolean =>
  missingFromWear(draft, step, onPhone).length === 0;

/** The clocks may have changed between the two days. */
const moveToDay = (timestamp: number, day: EpochDay): number => {
  if (epochDayOfTimestamp(timestamp) === day) return timestamp;
  const clock = new Date(timestamp);
  return dateOfEpochDay(day).setHours(
    clock.getHours(),
    clock.getMinutes(),
    clock.getSeconds(),
    clock.getMilliseconds(),
  );
};

/**
 * Nobody is asked at what time a session of an earlier day began, so it is put in the middle of the day.
 * Had it begun at midnight, it would belong to the day before after a journey to the west.
 */
const middleOfDay = (day: EpochDay, durationMs: number, now: number): number => {
  const start = startOfDayTimestamp(day);
  const middle = start + Math.round((24 * HOUR_MS - durationMs) / 2);
  // A session of today must not end later than now.
  return Math.max(start, Math.min(middle, now - durationMs));
};

/** Only the phone knows reminders: elsewhere a session keeps the one it has. */
const reminderOf = (draft: WearDraft, onPhone: boolean) => {
  const { reminderEnabled, reminderHours, storedMs } = draft;
  if (!onPhone) return undefined;
  if (!reminderEnabled) return null;
  // A stop doesn't wait for hours that make sense.
  if (!canRemindAfter(reminderHours, draft)) return undefined;
  return toMs(reminderHours, storedMs.reminder, showReminder) / HOUR_MS;
};

const timesOf = (draft: WearDraft, step: WearSaving, now: number) => {
  const { id, startTimestamp, durationHours, storedMs } = draft;
  switch (step) {
    case 'start':
      return { startTimestamp: now, durationMs: null };
    case 'stop':
      // The clock may have been set back since it began.
      return { startTimestamp, durationMs: Math.max(0, now - startTimestamp) };
    case 'keep':
      return { startTimestamp, durationMs: null };
    case 'save': {
      const day = epochDayFromIsoDateOrToday(draft.day);
      const durationMs = toMs(durationHours!, storedMs.duration, showDuration);
      const start =
        id === undefined ? middleOfDay(day, durationMs, now) : moveToDay(startTimestamp, day);
      return { startTimestamp: start, durationMs };
    }
  }
};

export const wearSessionFromDraft = (
  draft: WearDraft,
  step: WearSaving,
  now: number,
  onPhone: boolean,
): WearSessionUpsert => ({
  ...(draft.id !== undefined && { id: draft.id }),
  kind: draft.kind,
  ...timesOf(draft, step, now),
  note: draft.note,
  reminderHoursAfterStart: reminderOf(draft, onPhone),
  reminderTitle: wearCheckInTitle(draft.kind),
});
