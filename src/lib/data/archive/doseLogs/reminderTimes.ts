/**
 * Two devices may each have set times for the same doses. Those hold that came with the schedule that
 * holds, and never more than it has doses: a merge alone would ring for both.
 */
import { makeRemindersArea } from '../../care/reminders.ts';
import { doseReminderSource, reminderTimes } from '../../rules/reminderRules.ts';
import { reminders } from '../sections/stock.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';
import type { DoseRows } from './doseLog.ts';

type ChosenTimes = ReadonlyMap<string, readonly string[]>;

/** Before the merge: afterwards nobody can tell whose they were. */
export const readChosenTimes = async (
  scope: TransactionScope,
  here: DoseRows,
  there: ArchiveJournal,
): Promise<ChosenTimes> => {
  const logs = [{ ...here, reminders: await reminders.read(scope) }, there];
  const chosen = new Map<string, readonly string[]>();
  for (const { episodeId } of here.doseSchedules) {
    const [ours, theirs] = logs.map((log) => {
      const own = log.reminders.filter(
        ({ autoSource }) => autoSource === doseReminderSource(episodeId),
      );
      return {
        times: reminderTimes(own),
        said: log.doseSchedules.find((one) => one.episodeId === episodeId)?.updatedAt ?? 0,
        // Other times alone don't change a schedule.
        set: Math.max(0, ...own.map(({ updatedAt = 0 }) => updatedAt)),
      };
    });
    if (ours.times.length === 0 || theirs.times.length === 0) continue;
    const isTheirs = theirs.said - ours.said || theirs.set - ours.set;
    chosen.set(episodeId, (isTheirs > 0 ? theirs : ours).times);
  }
  return chosen;
};

export const keepChosenTimes = async (scope: TransactionScope, chosen: ChosenTimes) => {
  const area = makeRemindersArea(scope);
  const all = await area.getReminders();
  const schedules = await scope.query<{ id: string; count: number }>(
    `SELECT e.uuid AS id, doses_per_day AS count
     FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id`,
  );
  for (const { id: episodeId, count } of schedules) {
    const kept = chosen.get(episodeId);
    if (!kept) continue;
    const own = all.filter(({ autoSource }) => autoSource === doseReminderSource(episodeId));
    const times = reminderTimes(own);
    const others = times.filter((time) => !kept.includes(time));
    const surplus = others.slice(0, Math.max(0, times.length - count));
    for (const { id } of own.filter(({ time }) => surplus.includes(time))) {
      await area.deleteReminder(id);
    }
  }
};
