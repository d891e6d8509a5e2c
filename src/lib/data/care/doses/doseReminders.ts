/** Keeps the reminders of dose schedules in step with them. */
import {
  DOSE_REMINDER_SOURCE_PREFIX,
  doseReminderRules,
  doseReminderSource,
  hasSameDays,
  isLinkedReminder,
  isOwnReminderForDrug,
  reminderRuleKey,
  reminderTimes,
  withoutSurplusTimes,
  type Reminder,
  type ReminderRule,
} from '../../rules/reminderRules.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { structurallyEqual } from '../../rules/structurallyEqual.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { makeRemindersArea, SELECT_TIME_SINCE } from '../reminders.ts';
import { ENDED_KEY, type EndedReminders } from './doseTimes.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';

interface ScheduleRhythm {
  readonly drug: string;
  readonly startEpochDay: EpochDay;
  readonly endEpochDay: EpochDay | null;
  readonly recurrence: ScheduleRecurrence;
  readonly dosesPerDay: number;
}

/** A schedule that has just been saved. */
export interface SavedSchedule {
  readonly episodeId: string;
  /** The times that its reminders have from now on; left out, they stay. */
  readonly times?: readonly string[];
  /** The person's own reminders that these take the place of. */
  readonly replacedReminders?: readonly string[];
  /** Its regimen had none before. */
  readonly isFirst?: boolean;
  /** The person has just ended its regimen: nothing may ask for its dose any more, not even today. */
  readonly endsNow?: boolean;
}

export const readScheduleRhythms = async (
  db: JournalDatabase,
): Promise<Map<string, ScheduleRhythm>> => {
  const schedules = await db.query<{
    id: number;
    uuid: string;
    drug: string;
    start_epoch_day: number;
    end_epoch_day: number | null;
    recurrence_kind: string;
    every_n_days: number | null;
    doses_per_day: number;
  }>(
    `SELECT s.id, e.uuid, e.drug, e.start_epoch_day, e.end_epoch_day, s.recurrence_kind,
       s.every_n_days, s.doses_per_day
     FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id WHERE e.hidden = 0`,
  );
  const weekdays = Map.groupBy(
    await db.query<{ schedule_id: number; weekday: number }>(
      'SELECT schedule_id, weekday FROM dose_schedule_weekday',
    ),
    ({ schedule_id }) => schedule_id,
  );
  return new Map(
    schedules.map((row) => [
      row.uuid,
      {
        drug: row.drug,
        startEpochDay: row.start_epoch_day,
        endEpochDay: row.end_epoch_day,
        dosesPerDay: row.doses_per_day,
        recurrence:
          row.recurrence_kind === 'weekdays'
            ? {
                kind: 'weekdays',
                weekdays: (weekdays.get(row.id) ?? []).map(({ weekday }) => weekday),
              }
            : { kind: 'everyNDays', everyNDays: row.every_n_days! },
      },
    ]),
  );
};

type Likeness = (reminder: ReminderRule, rule: ReminderRule) => boolean;

/** A reminder that is switched off should stay so for its own day and time: the likest goes first. */
const LIKENESSES: readonly Likeness[] = [
  (reminder, rule) => reminderRuleKey(reminder) === reminderRuleKey(rule),
  hasSameDays,
  ({ time }, rule) => time === rule.time,
  () => true,
];

/** Gives each wanted rule the reminder that has it already, else one that is free. */
const pairRules = (rules: readonly ReminderRule[], existing: readonly Reminder[]) => {
  const free = [...existing];
  const found = new Map<ReminderRule, Reminder>();
  for (const isLike of LIKENESSES) {
    for (const rule of rules) {
      const index = found.has(rule) ? -1 : free.findIndex((one) => isLike(one, rule));
      if (index >= 0) found.set(rule, free.splice(index, 1)[0]);
    }
  }
  return { pairs: rules.map((rule) => ({ rule, reminder: found.get(rule) })), left: free };
};

/** Works on the transaction of whoever changed the schedule; true when it wrote anything. */
export const syncDoseReminders = async (
  db: JournalDatabase,
  today: EpochDay,
  saved?: SavedSchedule,
): Promise<boolean> => {
  const area = makeRemindersArea(db);
  const rhythms = await readScheduleRhythms(db);
  const reminders = await area.getReminders();
  const ofEpisodes = Map.groupBy(
    reminders.filter(({ autoSource }) => autoSource?.startsWith(DOSE_REMINDER_SOURCE_PREFIX)),
    ({ autoSource }) => autoSource!.slice(DOSE_REMINDER_SOURCE_PREFIX.length),
  );
  let wrote = false;
  const endedBefore = (await readPrefRow<Record<string, EndedReminders>>(db, ENDED_KEY)) ?? {};
  const ended = { ...endedBefore };

  const visit = async (episodeId: string) => {
    const existing = ofEpisodes.get(episodeId) ?? [];
    const rhythm = rhythms.get(episodeId);
    const live = rhythm && (rhythm.endEpochDay === null || rhythm.endEpochDay >= today);
    const isSaved = saved?.episodeId === episodeId;
    const { [episodeId]: left } = ended;
    // A last day that is corrected to today is still an end.
    const lasts = rhythm && (rhythm.endEpochDay === null || rhythm.endEpochDay > today);
    const goesOn = left && !isSaved && lasts && rhythm.endEpochDay !== left.day;
    if (goesOn || (isSaved && saved.times)) delete ended[episodeId];
    if (isSaved && saved.endsNow && rhythm && existing.length > 0) {
      const [{ changedAt }] = await db.query<{ changedAt: number }>(
        `SELECT max(${SELECT_TIME_SINCE}) AS "changedAt" FROM reminder r WHERE auto_source = ?`,
        [doseReminderSource(episodeId)],
      );
      ended[episodeId] = {
        day: rhythm.endEpochDay,
        times: reminderTimes(existing),
        off: existing.filter(({ enabled }) => !enabled).map(reminderRuleKey),
        changedAt,
      };
    }
    const isBack = goesOn && existing.length === 0;

    // Two doses at the same time need one reminder.
    const chosen = isSaved && saved.times ? [...new Set(saved.times)].sort() : undefined;
    const times = chosen ?? (isBack ? left.times : reminderTimes(existing));
    // Those of a regimen that is over stay, though the phone hears of none: its last day may move yet.
    const rules =
      rhythm && !(isSaved && saved.endsNow)
        ? doseReminderRules(
            rhythm.recurrence,
            rhythm.startEpochDay,
            withoutSurplusTimes(times, rhythm.dosesPerDay),
          )
        : [];

    if (live && chosen && rules.length > 0 && existing.length === 0) {
      for (const { id } of reminders.filter((one) => isOwnReminderForDrug(one, rhythm.drug))) {
        await area.deleteReminder(id);
        wrote = true;
      }
    }
    const changed = reminders.filter((one) => rhythm && isLinkedReminder(one, rhythm.drug));
    // Switched off in the schedule, they go with its own, but for one that the person has named.
    const replaced = changed.filter(
      ({ id, title }) =>
        isSaved &&
        live &&
        saved.replacedReminders?.includes(id) &&
        (rules.length > 0 || sameDrug(title, rhythm.drug)),
    );
    // A notification that still shows may be of the regimen before: it must not answer for this one.
    const [reused, dropped] = saved?.isFirst ? [[], replaced] : [replaced, []];
    const { pairs, left: surplus } = pairRules(rules, [...existing, ...reused]);
    /** Of one weekday only: the schedule's form can't show it, and leaves it as it is. */
    const isChanged = (rule: ReminderRule) =>
      reminderTimes(existing).includes(rule.time) && changed.some((one) => hasSameDays(one, rule));
    for (const { rule, reminder } of pairs) {
      const { drug } = rhythm!;
      const upToDate =
        reminder?.autoSource &&
        reminderRuleKey(reminder) === reminderRuleKey(rule) &&
        reminder.title === drug &&
        reminder.drug === drug.trim();
      // One that is missing meanwhile has become the person's own.
      if (upToDate || (!reminder && !isBack && (!isSaved || isChanged(rule)))) continue;
      await area.upsertReminder({
        id: reminder?.id,
        ...rule,
        title: drug,
        drug,
        enabled: reminder?.enabled ?? !(isBack && left.off.includes(reminderRuleKey(rule))),
        autoSource: doseReminderSource(episodeId),
      });
      wrote = true;
    }
    for (const { id } of [...surplus, ...dropped]) {
      await area.deleteReminder(id);
      wrote = true;
    }
  };

  const episodeIds = new Set([
    ...ofEpisodes.keys(),
    ...Object.keys(endedBefore),
    ...(saved ? [saved.episodeId] : []),
  ]);
  for (const episodeId of episodeIds) await visit(episodeId);
  if (!structurallyEqual(ended, endedBefore)) await writePrefRow(db, ENDED_KEY, ended);
  return wrote;
};
