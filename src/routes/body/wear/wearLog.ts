/** The wear sessions of the last months. Each counts wholly on the day it started. */
import type { Journal } from '#lib/data/journal.ts';
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import type { Reminder } from '#lib/data/rules/reminderRules.ts';
import type { WearSession } from '#lib/data/rules/wearing.ts';

export const WEAR_LOG_DAYS = 90;

export interface WearLog {
  readonly today: EpochDay;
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
    wearSessions.getSessionsSince(today - WEAR_LOG_DAYS),
    wearSessions.getRunningSession(),
    wearSessions.latestKind(),
    reminders.getReminders(),
  ]);
  const finished = sessions.filter(({ durationMs }) => durationMs !== null);
  return { today, finished, running, latestKind, reminders: allReminders };
};

type WearTimes = Pick<WearSession, 'startTimestamp' | 'durationMs'>;

export const startDayOf = ({ startTimestamp }: Pick<WearSession, 'startTimestamp'>): EpochDay =>
  epochDayOfTimestamp(startTimestamp);

/**
 * Forgotten for months, or begun under a wrong clock, a session can start on a day that the log doesn't
 * reach. It stands on its last one, where it can be corrected.
 */
const dayInLog = (session: WearTimes, today: EpochDay): EpochDay => {
  const startDay = startDayOf(session);
  if (startDay >= today - WEAR_LOG_DAYS) return Math.min(startDay, today);
  const end = session.startTimestamp + session.durationMs!;
  return epochDayOfTimestamp(Math.min(end, startOfDayTimestamp(today)));
};

/** How far back the week lies in which a session stands that has ended. */
export const weeksBackTo = (session: WearTimes, today: EpochDay): number =>
  Math.floor((today - dayInLog(session, today)) / 7);

export const finishedBetween = (
  { today, finished }: WearLog,
  first: EpochDay,
  last: EpochDay,
): WearSession[] =>
  finished.filter((session) => {
    const day = dayInLog(session, today);
    return first <= day && day <= last;
  });

/** How long something was worn on a day; undefined when no session of that day has ended. */
export const wornOn = (log: WearLog, day: EpochDay): number | undefined => {
  const sessions = finishedBetween(log, day, day);
  if (sessions.length === 0) return undefined;
  return sessions.reduce((sum, { durationMs }) => sum + durationMs!, 0);
};

/** The first day to page back to; null when there is nothing to see. */
export const earliestWearDay = ({ finished, running }: WearLog, today: EpochDay) => {
  const days = finished.map((session) => dayInLog(session, today));
  if (running) days.push(startDayOf(running));
  return days.length > 0 ? Math.max(today - WEAR_LOG_DAYS, Math.min(...days)) : null;
};
