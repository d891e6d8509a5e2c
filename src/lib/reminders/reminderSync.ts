/** All that the phone needs to remind by itself while the journal is closed. */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import {
  episodeBoundaries,
  episodesOnDay,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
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

/** A phone sets an alarm for each reminder, and an app can have no more than 500: some are kept free. */
const MOST_REMINDERS = 450;

/** The phone learns of a change that is farther away when the app is next open. */
const NEAR_DAYS = 90;

/** A reminder as the phone gets it. */
interface Told {
  readonly reminder: Reminder;
  /** The day whose dose the notification names; null where the reminder may ring for different doses. */
  readonly day: EpochDay | null;
}

interface Plan {
  /** One reminder for each day, until the last known change of the regimen. */
  readonly single: readonly Told[];
  /** Those that repeat from that change on. */
  readonly repeating: readonly Told[];
  /** In place of both, where there is no room for so many. */
  readonly short: readonly Told[];
}

/** The regimen of a schedule's reminder. */
const toRegimen = (episodes: readonly RegimenEpisode[], { autoSource }: Reminder) =>
  episodes.find(({ id }) => doseReminderSource(id) === autoSource);

/** A reminder that repeats from a day on. A daily reminder has no first day, so it gets an interval. */
const repeatFrom = (reminder: Reminder, from: EpochDay, today: EpochDay): Told => {
  const interval = reminder.interval ?? 1;
  const [first = reminder.anchorEpochDay] = reminderDays(reminder, from, from + interval - 1);
  const rule = { recurrence: 'EVERY_N_DAYS', interval, anchorEpochDay: first } as const;
  return { reminder: from > today ? { ...reminder, ...rule } : reminder, day: from };
};

const tellSingly = (reminder: Reminder, days: readonly EpochDay[]): readonly Told[] =>
  days.map((epochDay) => {
    const rule = { recurrence: null, interval: null, anchorEpochDay: null, epochDay };
    return {
      reminder: { ...reminder, ...rule, id: singleReminderId(reminder.id, epochDay) },
      day: epochDay,
    };
  });

/**
 * The app may stay closed for weeks, so the phone learns beforehand when a regimen begins and ends, and when another
 * dose is planned. A repeating reminder on the phone has no last day, and its text never changes.
 */
const planReminder = (
  reminder: Reminder,
  { episodes, todayEpochDay: today }: ReminderWordingContext,
): Plan => {
  const always = (told: Told): Plan => ({ single: [], repeating: [told], short: [told] });
  if (reminder.recurrence === null) return always({ reminder, day: reminder.epochDay ?? today });
  if (!reminder.enabled) return always({ reminder, day: today });

  const own = toRegimen(episodes, reminder);
  if (own) {
    const from = Math.max(own.startEpochDay, today);
    const whole = repeatFrom(reminder, from, today);
    const { endEpochDay: end } = own;
    if (end === null) return always(whole);
    const days = reminderDays(reminder, from, end).filter((day) =>
      episodesOnDay(episodes, day).includes(own),
    );
    return {
      single: tellSingly(reminder, days),
      repeating: [],
      short: days.length > 0 ? [whole] : [],
    };
  }

  const { drug } = reminder;
  const ofDrug = episodes.filter((episode) => drug && sameDrug(episode.drug, drug));
  const changes = episodeBoundaries(ofDrug).filter((day) => day <= today + NEAR_DAYS);
  const lastChange = Math.max(today, ...changes);
  const days = reminderDays(reminder, today, lastChange - 1);
  return {
    single: tellSingly(reminder, days),
    repeating: [repeatFrom(reminder, lastChange, today)],
    short: [{ reminder, day: null }],
  };
};

/** Reminders that need few alarms get them first. */
const planReminders = (reminders: readonly Reminder[], context: ReminderWordingContext) => {
  const plans = reminders.map((reminder) => planReminder(reminder, context));
  let room = MOST_REMINDERS - plans.length;
  const fitting = new Set<Plan>();
  for (const plan of plans.toSorted((a, b) => a.single.length - b.single.length)) {
    room -= plan.single.length;
    if (room >= 0 || plan.single.length === 0) fitting.add(plan);
  }
  return plans.flatMap((plan) =>
    fitting.has(plan) ? [...plan.single, ...plan.repeating] : plan.short,
  );
};

export const assembleReminderSyncPayload = (input: ReminderSyncInput) => {
  const { preferences, latestEntryEpochDay } = input;
  const { checkInEnabled, checkInTime, checkInPausedThrough } = preferences;
  const reminders = schedulableReminders(input);
  return {
    reminders: planReminders(reminders, input).map(({ reminder, day }) => ({
      ...reminder,
      ...reminderNotification(
        reminder,
        day === null ? { ...input, episodes: [] } : { ...input, todayEpochDay: day },
      ),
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
