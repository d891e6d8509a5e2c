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
 * The phone may ring for the drug already: a second reminder would ask for a dose too many. Where another
 * regimen of the drug runs, the first may be that one's.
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
 * The person's own reminders that the schedule takes over: those of its doses that they have changed,
 * and before it has any, those that they made for the drug.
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

/** When the phone also rings for the drug: reminders that stay the person's own. */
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

/** A schedule's form shows these times, too, and saving it leaves their reminders off. */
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

/** Whoever had the drug's doses logged for them may think that this goes on with the next regimen. */
export const isLoggedElsewhere = (episode: Episode, { schedules, episodes }: StoredCare) =>
  episodes.some(
    ({ id, drug }) =>
      id !== episode.id &&
      sameDrug(drug, episode.drug) &&
      schedules.some((one) => one.episodeId === id && one.autoLogFromEpochDay !== null),
  );

/**
 * A raised dose is taken as often as the one before, and at its times: whoever just saves what is proposed
 * would otherwise lose the evening's reminder, or be asked for a weekly injection each day. Another route has
 * a rhythm of its own.
 */
export const proposeSchedule = ({ id }: Episode, { schedules, episodes }: StoredCare) => {
  const own = episodes.find((one) => one.id === id);
  if (!own) return undefined;
  const before = episodes.slice(0, episodes.indexOf(own)).findLast((one) => isTakenAlike(one, own));
  const schedule = schedules.find(({ episodeId }) => episodeId === before?.id);
  if (!before || !schedule) return undefined;
  const { recurrence, dosesPerDay, doseAmounts, times } = schedule;
  const areOwn = doseAmounts?.every(({ dose }) => dose === before.dose);
  /**
   * A regimen may name what is taken in a day: then each dose would be logged as all of it, unless the person
   * says how much it is now.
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

/** Undefined where it can't be told: counted from another day, the next dose could come late. */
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
