/** The wear sessions of the last months. Each counts wholly on the day it started. */
import type { Journal } from '#lib/data/journal.ts';
import { epochDayOfTimestamp, type EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Reminder } from '#lib/data/rules/reminderRules.ts';
import type { WearSession } from '#lib/data/rules/wearing.ts';

export const WEAR_LOG_DAYS = 90;

export interface WearLog {
  /** By start, the earliest first. */
  readonly finished: readonly WearSession[];
  readonly running: WearSession | null;
  /** Null when nothing was ever logged. */
  readonly latestKind: string | null;
  readonly reminders: readonly Reminder[];
}

export const readWearLog = async (
  { wearSessions, reminders }: Pick<Journal, 'wearSessions' | 'reminders'>,
  today: EpochDay,
): Promise<WearLog> => {
  const [sessions, running, latestKind, allReminders] = await Promise.all([
    wearSessions.getSessions(today - WEAR_LOG_DAYS, today),
    wearSessions.getRunningSession(),
    wearSessions.latestKind(),
    reminders.getReminders(),
  ]);
  const finished = sessions.filter(({ durationMs }) => durationMs !== null);
  return { finished, running, latestKind, reminders: allReminders };
};

export const startDayOf = ({ startTimestamp }: Pick<WearSession, 'startTimestamp'>): EpochDay =>
  epochDayOfTimestamp(startTimestamp);

export const finishedBetween = ({ finished }: WearLog, first: EpochDay, last: EpochDay) =>
  finished.filter((session) => first <= startDayOf(session) && startDayOf(session) <= last);

/** How long something was worn on a day; undefined when no session of that day has ended. */
export const wornOn = (log: WearLog, day: EpochDay): number | undefined => {
  const sessions = finishedBetween(log, day, day);
  if (sessions.length === 0) return undefined;
  return sessions.reduce((sum, { durationMs }) => sum + durationMs!, 0);
};

/** The first day to page back to; null when there is nothing to see. */
export const earliestWearDay = ({ finished, running }: WearLog, today: EpochDay) => {
  const days = (running ? [running, ...finished] : finished).map(startDayOf);
  return days.length > 0 ? Math.max(today - WEAR_LOG_DAYS, Math.min(...days)) : null;
};
