/** At what times of day a regimen's doses are due, as far as its reminders tell. */
import {
  doseReminderSource,
  isLinkedReminder,
  reminderTimes,
  type Reminder,
} from '../../rules/reminderRules.ts';
import { timestampOfDayAndTime, type EpochDay } from '../../rules/epochDay.ts';
import { readPrefRow } from '../../tables/prefRows.ts';
import { makeRemindersArea } from '../reminders.ts';
import { dueMinutes, type DoseSchedule, type DoseSlot } from './doseSchedule.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { AutoLogSlot } from './doseEvent.ts';

interface Regimen {
  readonly id: string;
  readonly drug: string;
}

/**
 * When the phone reminds of a regimen's doses. A reminder that the person has changed is their own and no longer
 * the schedule's, but still stands for its dose.
 */
export const remindedTimes = (
  reminders: readonly Reminder[],
  { id, drug }: Regimen,
  dosesPerDay: number,
): readonly string[] | undefined => {
  const kept = reminders.filter(({ autoSource }) => autoSource === doseReminderSource(id));
  const own = reminders.filter((one) => isLinkedReminder(one, drug));
  return [kept, [...kept, ...own]].map(reminderTimes).find(({ length }) => length === dosesPerDay);
};

/** Adds to each schedule the times of its doses, where they are known. An ended regimen keeps its last ones. */
export const withDoseTimes = async (
  db: JournalDatabase,
  schedules: readonly DoseSchedule[],
): Promise<DoseSchedule[]> => {
  if (schedules.length === 0) return [];
  const [regimens, reminders, ended] = await Promise.all([
    db.query<Regimen>('SELECT uuid AS id, drug FROM regimen_episode'),
    makeRemindersArea(db).getReminders(),
    readPrefRow<Readonly<Record<string, EndedReminders>>>(db, ENDED_KEY),
  ]);
  return schedules.map((schedule) => {
    const { episodeId, dosesPerDay } = schedule;
    const left = ended?.[episodeId]?.times;
    if (left?.length === dosesPerDay) return { ...schedule, times: left };
    const regimen = regimens.find(({ id }) => id === episodeId);
    const times = regimen && remindedTimes(reminders, regimen, dosesPerDay);
    return times ? { ...schedule, times } : schedule;
  });
};

/** Adds to each slot the time at which its dose is due, where it is known. */
export const withTimesOf = async <Slot extends DoseSlot & { readonly schedule: DoseSchedule }>(
  db: JournalDatabase,
  slots: readonly Slot[],
): Promise<readonly Slot[]> => {
  const timed = new Map(
    (await withDoseTimes(db, [...new Set(slots.map(({ schedule }) => schedule))])).map(
      (schedule) => [schedule.id + schedule.dosesPerDay, dueMinutes(schedule)],
    ),
  );
  return slots.map((slot) => ({
    ...slot,
    minute: timed.get(slot.schedule.id + slot.schedule.dosesPerDay)![slot.indexInDay],
  }));
};

/**
 * The reminders that were deleted when the person ended a regimen. They come back if the regimen goes on after
 * all. Stored among the preferences, but none itself.
 */
export const ENDED_KEY = 'remindersOfEnded';

export interface EndedReminders {
  /** The regimen's last day. */
  readonly day: EpochDay | null;
  readonly times: readonly string[];
  /** The rules of those that were switched off. */
  readonly off: readonly string[];
}

/**
 * When a dose was taken that a schedule has logged. The schedule writes noon or later, but the reminder tells the
 * usual time. Undefined where there is no reminder.
 */
export const remindedMoment = (
  { episodeId, epochDay, indexInDay }: AutoLogSlot,
  schedules: readonly DoseSchedule[],
): number | undefined => {
  const time = schedules.find((one) => one.episodeId === episodeId)?.times?.[indexInDay];
  return time === undefined ? undefined : timestampOfDayAndTime(epochDay, time);
};
