/**
 * What the journal already knows of a regimen's drug: the reminders that its schedule takes over, and the
 * regimen that it follows.
 */
import { isTakenAlike, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import { todayEpochDay, weekdayOfEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import {
  changedDoseReminders,
  doseReminderSource,
  isLinkedReminder,
  isOwnReminderForDrug,
  nextReminderFiring,
  reminderTimes,
  type Reminder,
} from '#lib/data/rules/reminderRules.ts';
import { tellsOtherRhythm } from './readInterval.ts';
import type {
  DoseAmount,
  DoseSchedule,
  ScheduleRecurrence,
} from '#lib/data/care/doses/doseSchedule.ts';
import type { Journal } from '#lib/data/journal.ts';

const WEEK = 7;

export interface Episode {
  readonly id: string;
  readonly drug: string;
}

export interface StoredCare {
  readonly schedules: readonly DoseSchedule[];
  readonly reminders: readonly Reminder[];
  readonly episodes: readonly RegimenEpisode[];
}

export const readStoredCare = async ({
  doses,
  reminders,
  regimen,
}: Pick<Journal, 'doses' | 'reminders' | 'regimen'>): Promise<StoredCare> => {
  const [schedules, all, episodes] = await Promise.all([
    doses.getSchedules(),
    reminders.getReminders(),
    regimen.getEpisodes(),
  ]);
  return { schedules, reminders: all, episodes };
};

/**
 * The phone may ring for the drug already, and a second reminder would ask for a dose too many. But where another
 * regimen of the drug runs, the reminder may belong to that one.
 */
const remindersSoFar = (episode: Episode, { reminders, episodes }: StoredCare) => {
  const isOther = ({ id, drug, endEpochDay }: RegimenEpisode) =>
    id !== episode.id &&
    sameDrug(drug, episode.drug) &&
    (endEpochDay === null || endEpochDay > todayEpochDay());
  const ringing = reminders.filter(
    (one) =>
      one.enabled &&
      one.recurrence !== null &&
      isLinkedReminder(one, episode.drug) &&
      sameDrug(one.title, episode.drug),
  );
  return episodes.some(isOther) ? [] : ringing;
};

/**
 * The person's own reminders that the schedule takes over: its former reminders that the person has changed. As long
 * as the schedule has had none, those that the person made for the drug.
 */
export const remindersToAdopt = (episode: Episode, stored: StoredCare): readonly Reminder[] => {
  const { schedules, reminders } = stored;
  const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
  const changed = schedule ? changedDoseReminders(reminders, episode, schedule) : [];
  const hasAny = reminders.some(({ autoSource }) => autoSource === doseReminderSource(episode.id));
  if (changed.length > 0 || hasAny) return changed;
  const own = reminders.filter((reminder) => isOwnReminderForDrug(reminder, episode.drug));
  return own.length > 0 || schedule ? own : remindersSoFar(episode, stored);
};

/** The times of reminders for the drug that stay the person's own. */
export const otherReminderTimes = (
  { drug }: Pick<Episode, 'drug'>,
  reminders: readonly Reminder[],
  adopted: readonly Reminder[],
): string[] =>
  reminderTimes(
    reminders.filter(
      (one) =>
        one.enabled &&
        isLinkedReminder(one, drug) &&
        !adopted.includes(one) &&
        nextReminderFiring(one, new Date()) !== null,
    ),
  );

/** The times of reminders that are switched off. The schedule's form shows them, too, and saving leaves them off. */
export const switchedOffTimes = (
  { id }: Episode,
  reminders: readonly Reminder[],
  adopted: readonly Reminder[],
): string[] =>
  reminderTimes(
    reminders.filter(
      (one) => !one.enabled && (one.autoSource === doseReminderSource(id) || adopted.includes(one)),
    ),
  );

/** If another regimen's schedule logs the drug's doses, the person may think that this goes on with the new one. */
export const isLoggedElsewhere = (episode: Episode, { schedules, episodes }: StoredCare) =>
  episodes.some(
    ({ id, drug }) =>
      id !== episode.id &&
      sameDrug(drug, episode.drug) &&
      schedules.some((one) => one.episodeId === id && one.autoLogFromEpochDay !== null),
  );

/**
 * A raised dose is proposed with the rhythm and the times of the regimen before. Otherwise, people who just save the
 * proposal would lose the evening's reminder, or be asked for a weekly injection each day. Nothing is proposed for
 * another route or interval, which has a rhythm of its own.
 */
export const proposeSchedule = ({ id }: Episode, { schedules, episodes }: StoredCare) => {
  const own = episodes.find((one) => one.id === id);
  if (!own) return undefined;
  const before = episodes.slice(0, episodes.indexOf(own)).findLast((one) => isTakenAlike(one, own));
  const schedule = schedules.find(({ episodeId }) => episodeId === before?.id);
  if (!before || !schedule || tellsOtherRhythm(own.interval, before.interval, schedule)) {
    return undefined;
  }
  const { recurrence, dosesPerDay, doseAmounts, times } = schedule;
  const areOwn = doseAmounts?.every(({ dose }) => dose === before.dose);
  /**
   * The regimen's dose may be the amount of a whole day, with smaller doses in the schedule. After a raise, only the
   * person can say how much each dose is now.
   */
  const raise = (amount: DoseAmount) => {
    if (areOwn) return { dose: own.dose, doseUnit: own.doseUnit || amount.doseUnit };
    return own.dose === before.dose ? amount : { ...amount, dose: Number.NaN };
  };
  return {
    recurrence: onSameDays(recurrence, before.startEpochDay, own.startEpochDay),
    dosesPerDay,
    times,
    doseAmounts: own.dose > 0 && doseAmounts ? doseAmounts.map(raise) : null,
  };
};

/** Undefined where the old dose days can't be kept: counted from another day, the next dose could come late. */
const onSameDays = (
  recurrence: ScheduleRecurrence,
  before: EpochDay,
  start: EpochDay,
): ScheduleRecurrence | undefined => {
  if (recurrence.kind === 'weekdays') return recurrence;
  const { everyNDays } = recurrence;
  if ((start - before) % everyNDays === 0) return recurrence;
  return everyNDays === WEEK
    ? { kind: 'weekdays', weekdays: [weekdayOfEpochDay(before)] }
    : undefined;
};
