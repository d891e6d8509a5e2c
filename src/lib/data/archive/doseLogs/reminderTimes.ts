/**
 * Two devices may each have set times for the same doses. Those hold that came with the schedule that
 * holds, and never more than it has doses: a merge alone would ring for both.
 */
import { syncDoseReminders } from '../../care/doses/doseReminders.ts';
import { makeRemindersArea } from '../../care/reminders.ts';
import { todayEpochDay } from '../../rules/epochDay.ts';
import { doseReminderSource, reminderRuleKey, reminderTimes } from '../../rules/reminderRules.ts';
import { loadDeletions } from '../rows/rowFates.ts';
import { reminders } from '../sections/stock.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

/** For each regimen the reminders of the device whose schedule holds. */
type ChosenReminders = ReadonlyMap<string, Chosen>;

interface Chosen {
  readonly kept: ArchiveJournal['reminders'];
  /** By the other schedule there were fewer doses, and it had a reminder for each: the rest went with them. */
  readonly hadFewer: boolean;
}

/** Before the merge: afterwards nobody can tell whose they were. */
export const readChosenReminders = async (
  scope: TransactionScope,
  here: Pick<ArchiveJournal, 'doseSchedules'>,
  there: ArchiveJournal,
): Promise<ChosenReminders> => {
  const logs = [{ ...here, reminders: await reminders.read(scope) }, there];
  const chosen = new Map<string, Chosen>();
  for (const { episodeId } of here.doseSchedules) {
    const [ours, theirs] = logs.map((log) => {
      const own = log.reminders.filter(
        ({ autoSource }) => autoSource === doseReminderSource(episodeId),
      );
      const schedule = log.doseSchedules.find((one) => one.episodeId === episodeId);
      return {
        own,
        count: schedule?.dosesPerDay ?? 0,
        said: schedule?.updatedAt ?? 0,
        // Other times alone don't change a schedule.
        set: Math.max(0, ...own.map(({ updatedAt = 0 }) => updatedAt)),
      };
    });
    if (ours.own.length === 0 || theirs.own.length === 0) continue;
    const isTheirs = theirs.said - ours.said || theirs.set - ours.set;
    const [holding, other] = isTheirs > 0 ? [theirs, ours] : [ours, theirs];
    const hadFewer = other.count < holding.count && reminderTimes(other.own).length === other.count;
    chosen.set(episodeId, { kept: holding.own, hadFewer });
  }
  return chosen;
};

export const keepChosenReminders = async (scope: TransactionScope, chosen: ChosenReminders) => {
  const all = await makeRemindersArea(scope).getReminders();
  const deleted = await loadDeletions(scope, 'reminder');
  const schedules = await scope.query<{ id: string; count: number }>(
    `SELECT e.uuid AS id, doses_per_day AS count
     FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id`,
  );
  for (const { id: episodeId, count } of schedules) {
    const { kept, hadFewer } = chosen.get(episodeId) ?? {};
    const own = all.filter(({ autoSource }) => autoSource === doseReminderSource(episodeId));
    if (!kept || own.length === 0) continue;
    const times = reminderTimes(own);
    const others = times.filter((time) => !reminderTimes(kept).includes(time));
    /** The other device has made another one of it: nobody has deleted it, and its dose must ring. */
    const isLost = (one: (typeof kept)[number]) =>
      !own.some((other) => reminderRuleKey(other) === reminderRuleKey(one)) &&
      (hadFewer || !deleted.has(one.id)) &&
      all.every(({ id, autoSource }) => id !== one.id || autoSource === one.autoSource);
    const lost = reminderTimes(kept.filter(isLost));
    if (others.length === 0 && lost.length === 0) continue;

    const surplus = others.slice(0, Math.max(0, times.length - count));
    const left = times.filter((time) => !surplus.includes(time));
    const missing = lost.filter((time) => !left.includes(time));
    await syncDoseReminders(scope, todayEpochDay(), {
      episodeId,
      times: [...left, ...missing.slice(0, Math.max(0, count - left.length))],
    });
  }
};
