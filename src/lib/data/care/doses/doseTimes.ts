/** At what times of day a regimen's doses are due, as far as its reminders or a habit tell. */
import {
  DOSE_REMINDER_SOURCE_PREFIX,
  doseReminderRules,
  doseReminderSource,
  hasSameDays,
  isLinkedReminder,
  reminderTimes,
  type Reminder,
} from '../../rules/reminderRules.ts';
import {
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  twoDigits,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { readPrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { makeRemindersArea } from '../reminders.ts';
import { asksOnFollowingDays, DAY_ENDS_AT_HOUR, type DoseSchedule } from './doseSchedule.ts';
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

const HABIT_MS = 21 * 24 * 60 * 60 * 1000;
/** Fewer may be chance. */
const HABIT_MIN_DAYS = 7;
/** So many of the days may differ. */
const HABIT_EXCEPTIONS = 0.2;

interface TakenDose {
  readonly episodeId: string;
  readonly day: number;
  readonly minute: number;
}

const median = (numbers: readonly number[]) =>
  numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)];

/**
 * Without reminders, a dose after midnight is taken for the evening's. Who takes the first of the day
 * then is known by their last days.
 */
const habitOfNights = (
  taken: readonly TakenDose[],
  dosesPerDay: number,
): readonly string[] | undefined => {
  const days = [...Map.groupBy(taken, ({ day }) => day).values()];
  const exceptions = days.filter(
    ([first, ...more]) => first.minute >= DAY_ENDS_AT_HOUR * 60 || more.length >= dosesPerDay,
  );
  const whole = days.filter(({ length }) => length === dosesPerDay);
  if (whole.length < HABIT_MIN_DAYS) return undefined;
  if (exceptions.length > HABIT_EXCEPTIONS * days.length) return undefined;
  return Array.from({ length: dosesPerDay }, (_, index) => {
    const minute = median(whole.map((ofDay) => ofDay[index].minute));
    return `${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`;
  });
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
  const reminded = schedules.map(({ episodeId, dosesPerDay }) => {
    const left = ended?.[episodeId]?.times;
    if (left?.length === dosesPerDay) return left;
    const regimen = regimens.find(({ id }) => id === episodeId);
    return regimen && remindedTimes(reminders, regimen, dosesPerDay);
  });
  const unknown = schedules.filter((one, place) => !reminded[place] && asksOnFollowingDays(one));
  const taken = unknown.length > 0 ? await readLastDays(db, unknown) : [];
  return schedules.map((schedule, place) => {
    const ofRegimen = taken.filter(({ episodeId }) => episodeId === schedule.episodeId);
    const times = reminded[place] ?? habitOfNights(ofRegimen, schedule.dosesPerDay);
    return times ? { ...schedule, times } : schedule;
  });
};

/** What the person has logged in the last days of each regimen, by time. */
const readLastDays = (db: JournalDatabase, schedules: readonly DoseSchedule[]) => {
  const now = nowMs();
  const midnight = new Date(now).getTimezoneOffset() * 60_000;
  return db.query<TakenDose>(
    `SELECT episodeId, (timestamp - ?1) / 86400000 AS day, (timestamp - ?1) / 60000 % 1440 AS minute
     FROM (
       SELECT uuid AS episodeId, drug AS name,
         min(?2, coalesce((end_epoch_day + 1) * 86400000 + ?1, ?2)) AS until
       FROM regimen_episode WHERE uuid IN (SELECT value FROM json_each(?3))
     ) JOIN dose_event ON timestamp > until - ?4 AND timestamp <= until
     WHERE auto_log_episode_uuid IS NULL AND status <> 'skipped'
       AND (drug IS NULL OR drug = name COLLATE NOCASE)
     ORDER BY timestamp`,
    [midnight, now, JSON.stringify(schedules.map(({ episodeId }) => episodeId)), HABIT_MS],
  );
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

/** With the day on which its reminders were changed last. Nobody knows the hours of the doses until then. */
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
      `SELECT e.uuid AS id, max(r.updated_at) AS at FROM regimen_episode e JOIN reminder r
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
