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
import { makeRemindersArea } from '../reminders.ts';
import { readSchedules } from './doseSchedules.ts';
import { ENDED_KEY, type EndedReminders } from './doseTimes.ts';
import { readEpisodes } from './regimenRows.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { EpochDay } from '../../rules/epochDay.ts';

/** A schedule that has just been saved. */
export interface SavedSchedule {
  readonly episodeId: string;
  /** The times that the schedule's reminders have from now on; left out, the times stay. */
  readonly times?: readonly string[];
  /** The person's own reminders that are replaced by those of the schedule. */
  readonly replacedReminders?: readonly string[];
  /** The regimen had no schedule before. */
  readonly isFirst?: boolean;
  /** The person has just ended its regimen: nothing may ask for its dose any more, not even today. */
  readonly endsNow?: boolean;
}

/** By the id of their regimen. */
const readRhythms = async (db: JournalDatabase) => {
  const [episodes, schedules] = [await readEpisodes(db), await readSchedules(db)];
  const scheduleOf = new Map(schedules.map((schedule) => [schedule.episodeId, schedule]));
  return new Map(
    episodes.flatMap((episode) => {
      const schedule = scheduleOf.get(episode.id);
      return schedule ? [[episode.id, { ...episode, ...schedule }]] : [];
    }),
  );
};

type Likeness = (reminder: ReminderRule, rule: ReminderRule) => boolean;

/**
 * How alike a reminder and a rule must be, the strictest first: a reminder that is switched off should stay off for
 * its own day and time.
 */
const LIKENESSES: readonly Likeness[] = [
  (reminder, rule) => reminderRuleKey(reminder) === reminderRuleKey(rule),
  hasSameDays,
  ({ time }, rule) => time === rule.time,
  () => true,
];

/** Gives each wanted rule the reminder that has it already, or else one that no other rule needs. */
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

/** Runs in the transaction in which the schedule is changed. True when any reminder was written. */
export const syncDoseReminders = async (
  db: JournalDatabase,
  today: EpochDay,
  saved?: SavedSchedule,
): Promise<boolean> => {
  const area = makeRemindersArea(db);
  const rhythms = await readRhythms(db);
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
      ended[episodeId] = {
        day: rhythm.endEpochDay,
        times: reminderTimes(existing),
        off: existing.filter(({ enabled }) => !enabled).map(reminderRuleKey),
      };
    }
    const isBack = goesOn && existing.length === 0;

    // Two doses at the same time need one reminder.
    const chosen = isSaved && saved.times ? [...new Set(saved.times)].sort() : undefined;
    const times = chosen ?? (isBack ? left.times : reminderTimes(existing));
    // The reminders of a regimen that is over are kept, but the phone isn't told of them: its last day may still
    // be corrected.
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
    // If reminders are switched off in the schedule, these go, too, except those with a name of their own.
    const replaced = changed.filter(
      ({ id, title }) =>
        isSaved &&
        live &&
        saved.replacedReminders?.includes(id) &&
        (rules.length > 0 || sameDrug(title, rhythm.drug)),
    );
    // A notification of the regimen before may still be showing. An answer to it must not count for this one, so
    // a first schedule gets new reminders.
    const [reused, dropped] = saved?.isFirst ? [[], replaced] : [replaced, []];
    const { pairs, left: surplus } = pairRules(rules, [...existing, ...reused]);
    /** The person may have moved the reminder of a single weekday. The schedule's form can't show that. */
    const isChanged = (rule: ReminderRule) =>
      reminderTimes(existing).includes(rule.time) && changed.some((one) => hasSameDays(one, rule));
    for (const { rule, reminder } of pairs) {
      const { drug } = rhythm!;
      const upToDate =
        reminder?.autoSource &&
        reminderRuleKey(reminder) === reminderRuleKey(rule) &&
        reminder.title === drug &&
        reminder.drug === drug.trim();
      // A reminder that is missing was changed by the person, and is their own now.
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
