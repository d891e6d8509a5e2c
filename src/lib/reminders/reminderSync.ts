/** All that the phone needs to remind by itself while the journal is closed. */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import {
  doseReminderSource,
  isWearReminderSource,
  reminderDays,
  singleReminderId,
  type Reminder,
} from '#lib/data/rules/reminderRules.ts';
import { moodLabel } from '#lib/messages/moodLabel.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { MOODS } from '#lib/theme/moodFaces.ts';
import { readQuietHours } from './quietHours.ts';
import { reminderNotification, type ReminderWordingContext } from './reminderWording.ts';

export type ReminderPreferences = Pick<
  Preferences,
  | 'remindersEnabled'
  | 'wearElapsedEnabled'
  | 'checkInEnabled'
  | 'checkInTime'
  | 'checkInPausedThrough'
  | 'hideNotificationTitles'
  | 'disguise'
  | 'quietHoursEnabled'
  | 'quietHoursStart'
  | 'quietHoursEnd'
>;

export interface ReminderSyncInput extends ReminderWordingContext {
  readonly preferences: ReminderPreferences;
  /** The person doesn't follow wear sessions any more. */
  readonly isWearQuiet: boolean;
  /** On a day with an entry nobody needs to be asked for one. */
  readonly latestEntryEpochDay: EpochDay | null;
}

export const schedulableReminders = ({
  reminders,
  preferences,
  isWearQuiet,
}: Pick<ReminderSyncInput, 'reminders' | 'preferences' | 'isWearQuiet'>): readonly Reminder[] => {
  if (!preferences.remindersEnabled) return [];
  if (preferences.wearElapsedEnabled && !isWearQuiet) return reminders;
  return reminders.filter(({ autoSource }) => !isWearReminderSource(autoSource));
};

/** A phone sets an alarm for each reminder, and an app can have no more than 500. */
const MOST_SINGLE_REMINDERS = 300;

const toRegimen = (episodes: readonly RegimenEpisode[], { autoSource }: Reminder) =>
  episodes.find(({ id }) => doseReminderSource(id) === autoSource);

/**
 * A phone may stay closed for weeks, so it is told beforehand when a regimen begins and ends. Its
 * reminders know no last day: those that are left are told one by one. If they are too many, the
 * reminder repeats, and the end is told when the app is next open.
 */
const withinRegimens = (
  reminders: readonly Reminder[],
  { episodes, todayEpochDay }: ReminderWordingContext,
) => {
  const endOf = (reminder: Reminder) =>
    reminder.enabled && reminder.recurrence !== null
      ? (toRegimen(episodes, reminder)?.endEpochDay ?? null)
      : null;
  const ending = reminders.filter((reminder) => endOf(reminder) !== null);
  const most = Math.floor(MOST_SINGLE_REMINDERS / ending.length);

  return (reminder: Reminder): readonly Reminder[] => {
    const episode = toRegimen(episodes, reminder);
    if (!episode) return [reminder];
    const from = Math.max(episode.startEpochDay, todayEpochDay);
    const end = endOf(reminder);
    const days = end === null ? null : reminderDays(reminder, from, end);
    if (days && days.length <= most) {
      const rule = { recurrence: null, interval: null, anchorEpochDay: null };
      return days
        .filter((day) => episodesOnDay(episodes, day).includes(episode))
        .map((epochDay) => ({
          ...reminder,
          ...rule,
          id: singleReminderId(reminder.id, epochDay),
          epochDay,
        }));
    }
    // A daily one has no first day of its own.
    if (reminder.recurrence !== 'DAILY' || from === todayEpochDay) return [reminder];
    return [{ ...reminder, recurrence: 'EVERY_N_DAYS', interval: 1, anchorEpochDay: from }];
  };
};

export const assembleReminderSyncPayload = (input: ReminderSyncInput) => {
  const { preferences, latestEntryEpochDay } = input;
  const { checkInEnabled, checkInTime, checkInPausedThrough } = preferences;
  const reminders = schedulableReminders(input);
  const firings = withinRegimens(reminders, input);
  return {
    reminders: reminders.flatMap((reminder) => {
      const words = reminderNotification(reminder, input);
      return firings(reminder).map((firing) => ({ ...firing, ...words }));
    }),
    checkInEnabled,
    checkInTime,
    checkInPausedThrough,
    latestEntryEpochDay,
    // A notification would tell what a disguised app is.
    hideNotificationTitles: preferences.hideNotificationTitles || preferences.disguise,
    quietHours: readQuietHours(preferences),
    texts: {
      channelReminders: sharedMessages.reminders,
      channelCheckIn: sharedMessages.dailyCheckIn,
      checkInTitle: sharedMessages.dailyCheckIn,
      checkInBody: sharedMessages.checkInQuestion,
      checkInMoods: MOODS.map(moodLabel),
      doseTaken: sharedMessages.doseTaken,
      doseDone: sharedMessages.doseDone,
      doseSkip: sharedMessages.doseSkip,
      doseNoted: sharedMessages.doseNoted,
    },
  };
};

export type ReminderSyncPayload = ReturnType<typeof assembleReminderSyncPayload>;
