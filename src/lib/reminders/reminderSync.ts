/** All that the phone needs to remind by itself while the journal is closed. */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import {
  doseReminderSource,
  isWearReminderSource,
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

/** A daily reminder has no first day of its own, but the regimen that it speaks for may have one to come. */
const notBeforeRegimen = (
  reminder: Reminder,
  { episodes, todayEpochDay }: ReminderWordingContext,
): Partial<Reminder> => {
  if (reminder.recurrence !== 'DAILY') return {};
  const episode = episodes.find(({ id }) => doseReminderSource(id) === reminder.autoSource);
  if (!episode || episode.startEpochDay <= todayEpochDay) return {};
  return { recurrence: 'EVERY_N_DAYS', interval: 1, anchorEpochDay: episode.startEpochDay };
};

export const assembleReminderSyncPayload = (input: ReminderSyncInput) => {
  const { preferences, latestEntryEpochDay } = input;
  const { checkInEnabled, checkInTime, checkInPausedThrough } = preferences;
  return {
    reminders: schedulableReminders(input).map((reminder) => ({
      ...reminder,
      ...notBeforeRegimen(reminder, input),
      ...reminderNotification(reminder, input),
    })),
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
