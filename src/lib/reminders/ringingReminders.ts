/** The reminders that a person can expect to hear. */
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  doseReminderSource,
  nextReminderFiring,
  type Reminder,
} from '#lib/data/rules/reminderRules.ts';
import { isQuietTime, type QuietHours } from './quietHours.ts';
import type { Journal } from '#lib/data/journal.ts';

/**
 * Without the reminders of regimens that are over. These are kept in case the last day was wrong, but no phone
 * rings for them.
 */
export const readRingingReminders = async ({
  reminders,
  regimen,
}: Pick<Journal, 'reminders' | 'regimen'>): Promise<Reminder[]> => {
  const [all, episodes] = await Promise.all([reminders.getReminders(), regimen.getEpisodes()]);
  const today = todayEpochDay();
  const silent = episodes
    .filter(({ endEpochDay }) => endEpochDay !== null && endEpochDay < today)
    .map(({ id }) => doseReminderSource(id));
  return all.filter(({ autoSource }) => !silent.some((source) => source === autoSource));
};

/** Whether a reminder would ring again if it weren't for the quiet hours. */
export const isSilenced = (reminder: Reminder, quietHours: QuietHours): boolean =>
  reminder.enabled &&
  isQuietTime(reminder.time, quietHours) &&
  nextReminderFiring(reminder, new Date()) !== null;
