/** What the form of a reminder holds, and the rule that it stands for. */
import { episodesActiveAt, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  nextReminderFiring,
  REMINDER_CHOICE_INTERVALS,
  reminderChoiceOf,
  reminderRuleFromChoice,
  type Reminder,
  type ReminderChoice,
  type ReminderRule,
} from '#lib/data/rules/reminderRules.ts';
import { reminderTitle } from '#lib/reminders/reminderWording.ts';

/** A schedule's reminders can have a rhythm that the form doesn't offer: it stays as it is. */
export type RepeatChoice = ReminderChoice | 'AS_IT_IS';

export interface ReminderDraft {
  title: string;
  time: string;
  choice: RepeatChoice;
  /** Empty for none. */
  drug: string;
}

export const blankReminder = (): ReminderDraft => ({
  title: '',
  time: '20:00',
  choice: 'DAILY',
  drug: '',
});

const OFFERED_INTERVALS: readonly (number | null)[] = Object.values(REMINDER_CHOICE_INTERVALS);

export const hasOwnRhythm = ({ recurrence, interval }: ReminderRule): boolean =>
  recurrence === 'EVERY_N_DAYS' && !OFFERED_INTERVALS.includes(interval);

export const draftOfReminder = (reminder: Reminder): ReminderDraft => ({
  title: reminderTitle(reminder),
  time: reminder.time,
  choice: hasOwnRhythm(reminder) ? 'AS_IT_IS' : reminderChoiceOf(reminder),
  drug: reminder.drug ?? '',
});

/** Only what the person changes may change: a day still to come stays, and so does a rhythm. */
export const ruleOfDraft = (
  { choice, time }: Pick<ReminderDraft, 'choice' | 'time'>,
  stored: ReminderRule | undefined,
  now: Date,
): ReminderRule => {
  if (stored) {
    const { recurrence, interval, anchorEpochDay, epochDay } = stored;
    const kept = { time, recurrence, interval, anchorEpochDay, epochDay };
    const isStillToCome = recurrence === null && nextReminderFiring(kept, now) !== null;
    if (choice === 'AS_IT_IS' || (choice === 'ONCE' && isStillToCome)) return kept;
  }
  return reminderRuleFromChoice(choice as ReminderChoice, time, stored ?? null, now);
};

/** What is taken now, and what the reminder stands for already. */
export const drugsToOffer = (
  episodes: readonly RegimenEpisode[],
  stored: Reminder | undefined,
  now: number,
): string[] => {
  if (stored?.autoSource) return [];
  const drugs = episodesActiveAt(episodes, now).map(({ drug }) => drug);
  return [...drugs, stored?.drug ?? ''].reduce<string[]>(
    (offered, drug) =>
      !drug.trim() || offered.some((other) => sameDrug(other, drug)) ? offered : [...offered, drug],
    [],
  );
};
