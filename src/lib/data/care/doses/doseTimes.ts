/** At what times of day a regimen's doses are due, as far as its reminders tell. */
import {
  DOSE_REMINDER_SOURCE_PREFIX,
  doseReminderRules,
  doseReminderSource,
  hasSameDays,
  isLinkedReminder,
  reminderTimes,
  type Reminder,
} from '../../rules/reminderRules.ts';
import { epochDayOfTimestamp, timestampOfDayAndTime, type EpochDay } from '../../rules/epochDay.ts';
import { readPrefRow } from '../../tables/prefRows.ts';
import { makeRemindersArea, SELECT_TIME_SINCE } from '../reminders.ts';
import { dueMinutes, type DoseSchedule, type DoseSlot } from './doseSchedule.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { AutoLogSlot } from './doseEvent.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

interface Regimen {
  readonly id: string;
  readonly drug: string;
}

/**
 * A reminder that the person has changed is their own and no longer the schedule's, but still stands for
 * its dose.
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

/**
 * A schedule's reminder that the person has changed names only its drug. Of several regimens it is that of
 * the one that lacks it, as long as no other one has doses on its days.
 */
export const findChangedOwner = (
  reminder: Reminder,
  reminders: readonly Reminder[],
  running: readonly RegimenEpisode[],
  schedules: readonly DoseSchedule[],
): RegimenEpisode | undefined => {
  const scheduleOf = ({ id }: RegimenEpisode) =>
    schedules.find(({ episodeId }) => episodeId === id);
  const [owner, ...others] = running.filter((episode) => {
    const schedule = scheduleOf(episode);
    if (!schedule) return true;
    const rules = doseReminderRules(schedule.recurrence, episode.startEpochDay, [reminder.time]);
    return rules.some((rule) => hasSameDays(reminder, rule));
  });
  const schedule = owner && scheduleOf(owner);
  if (!schedule || others.length > 0 || !isLinkedReminder(reminder, owner.drug)) return undefined;
  const kept = reminders.filter(
    (one) => one.autoSource === doseReminderSource(owner.id) && hasSameDays(one, reminder),
  );
  return kept.length < schedule.dosesPerDay ? owner : undefined;
};

/** Adds the times to the schedules, where they are known: also those that went with the end of a regimen. */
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

/** Gives slots the times of their doses, where they are known. */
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
 * No preference: the reminders that went when the person ended a regimen. They come back if it goes on
 * after all.
 */
export const ENDED_KEY = 'remindersOfEnded';

export interface EndedReminders {
  /** The regimen's last day. */
  readonly day: EpochDay | null;
  readonly times: readonly string[];
  /** The rules of those that were switched off. */
  readonly off: readonly string[];
  /** When they were changed last; older releases didn't remember it. */
  readonly changedAt?: number;
}

/** With the day on which the times of its reminders were changed last. Nobody knows the hours of the doses until then. */
export interface RemindedSchedule extends DoseSchedule {
  readonly remindedSince?: EpochDay;
}

export const withReminderDays = async (
  db: JournalDatabase,
  schedules: readonly DoseSchedule[],
): Promise<RemindedSchedule[]> => {
  const [ended, changed] = await Promise.all([
    readPrefRow<Readonly<Record<string, EndedReminders>>>(db, ENDED_KEY),
    db.query<{ id: string; at: number }>(
      `SELECT e.uuid AS id, max(${SELECT_TIME_SINCE}) AS at FROM regimen_episode e JOIN reminder r
         ON r.auto_source = '${DOSE_REMINDER_SOURCE_PREFIX}' || e.uuid
         OR r.auto_source IS NULL AND r.drug = e.drug COLLATE NOCASE
       GROUP BY e.id`,
    ),
  ]);
  return schedules.map((schedule) => {
    const left = ended?.[schedule.episodeId];
    const isEnded = left?.times.length === schedule.dosesPerDay;
    const at = isEnded ? left.changedAt : changed.find(({ id }) => id === schedule.episodeId)?.at;
    const remindedSince = at === undefined ? undefined : epochDayOfTimestamp(at);
    return { ...schedule, remindedSince: remindedSince ?? (isEnded ? Infinity : undefined) };
  });
};

/** At what times the doses of a day were due, as far as that is still known. */
export const dueTimesOn = (
  { times, remindedSince = -Infinity }: RemindedSchedule,
  day: EpochDay,
): readonly string[] | undefined => (day > remindedSince ? times : undefined);

/**
 * A schedule logs its doses at noon or later, whenever they are taken: the reminder tells better when that
 * was. Undefined where there is none.
 */
export const remindedMoment = (
  { episodeId, epochDay, indexInDay }: AutoLogSlot,
  schedules: readonly DoseSchedule[],
): number | undefined => {
  const time = schedules.find((one) => one.episodeId === episodeId)?.times?.[indexInDay];
  return time === undefined ? undefined : timestampOfDayAndTime(epochDay, time);
};
