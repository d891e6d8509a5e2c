/**
 * What a person answered on a dose's notification, "Taken" or "Skip", while the journal was closed.
 * The phone keeps the tap until the journal is open again, and hands it over once more when it
 * can't be sure that it arrived. So a tap always means the same dose, whenever it is applied.
 */
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import {
  doseReminderSource,
  previousReminderFiring,
  storedReminderId,
  type Reminder,
  type ReminderRule,
} from '#lib/data/rules/reminderRules.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { reminderMessages } from './reminderMessages.ts';
import type { Journal } from '#lib/data/journal.ts';

/** One tap, as the phone keeps it. */
export interface PendingDoseAction {
  readonly id: string;
  readonly reminderId: string;
  /** The reminder's rule when the notification was posted. */
  readonly rule?: ReminderRule;
  /** The day of the dose that the notification stood for. */
  readonly slotEpochDay?: number;
  readonly postedAt: number;
  /** When the person tapped. */
  readonly at: number;
  readonly drug: string;
  readonly action: 'taken' | 'skipped';
}

export interface DoseActionOutcome extends Pick<PendingDoseAction, 'id' | 'drug' | 'action'> {
  readonly slotEpochDay: EpochDay;
  readonly result:
    'logged' | 'already' | 'nothingDue' | 'noRegimen' | 'multipleRegimens' | 'changedRegimen';
  /** The dose that was written or changed. */
  readonly doseId?: string;
}

type Answer = Pick<DoseActionOutcome, 'result' | 'doseId'>;

export const applyPendingDoseAction = async (
  journal: Pick<Journal, 'reminders' | 'regimen' | 'doses'>,
  tap: PendingDoseAction,
): Promise<DoseActionOutcome> => {
  const reminders = await journal.reminders.getReminders();
  const due = dueDose(tap, reminders);
  const source = reminders.find(({ id }) => id === storedReminderId(tap.reminderId))?.autoSource;
  // The notification may still show a name that was corrected since.
  const ofDrug = (await journal.regimen.getEpisodes()).filter(
    ({ id, drug }) => sameDrug(drug, tap.drug) || source === doseReminderSource(id),
  );
  const ofDay = episodesOnDay(ofDrug, due.day);
  // Somebody may take one drug in two ways, each with its own reminders.
  const own = ofDay.find(({ id }) => source === doseReminderSource(id));
  const running = own ? [own] : ofDay;
  const answer = async (): Promise<Answer> => {
    if (running.length === 0) return { result: 'noRegimen' };
    if (running.length > 1) return { result: 'multipleRegimens' };
    if (mayMeanEarlier(running[0], ofDrug, source, due.day)) return { result: 'changedRegimen' };
    return journal.doses.answerReminder({
      ...due,
      postedAt: tap.postedAt,
      answeredAt: tap.at,
      action: tap.action,
      episode: running[0],
      reminders,
    });
  };
  const { id, drug, action } = tap;
  return { id, drug, action, slotEpochDay: due.day, ...(await answer()) };
};

/**
 * A notification stays as it was posted, with the amount of a regimen that another one may have
 * replaced since. Its reminder tells which one it was for. Those of an ended regimen are gone, though:
 * on the day of the change only the new one's own are sure.
 */
const mayMeanEarlier = (
  regimen: RegimenEpisode,
  ofDrug: readonly RegimenEpisode[],
  source: string | null | undefined,
  day: EpochDay,
) => {
  if (source === doseReminderSource(regimen.id)) return false;
  const others = ofDrug.filter((one) => one !== regimen);
  if (others.some(({ id }) => source === doseReminderSource(id))) return true;
  return (
    regimen.startEpochDay === day &&
    others.some(
      ({ startEpochDay: start, endEpochDay: end }) =>
        start <= day && end !== null && end >= day - 1,
    )
  );
};

interface DueDose {
  readonly day: EpochDay;
  /** When the reminder asked for it, as near as that is known. */
  readonly remindedAt: number;
  readonly time?: string;
  /** When the dose counts as taken: at the tap, unless that came on a later day. */
  readonly timestamp: number;
}

const dueDose = (tap: PendingDoseAction, reminders: readonly Reminder[]): DueDose => {
  const { slotEpochDay, postedAt, at } = tap;
  const rule = tap.rule ?? reminders.find(({ id }) => id === storedReminderId(tap.reminderId));
  const firing = Number.isInteger(slotEpochDay)
    ? timestampOfDayAndTime(slotEpochDay!, rule?.time ?? '12:00')
    : ((rule && previousReminderFiring(rule, new Date(postedAt))?.getTime()) ?? postedAt);
  const day = epochDayOfTimestamp(firing);
  return {
    day,
    remindedAt: rule ? firing : postedAt,
    time: rule?.time,
    timestamp: epochDayOfTimestamp(at) === day ? at : firing,
  };
};

/** Where a tap on a dose's notification itself leads: to a new dose of the reminder's regimen. */
export const resolveDoseReminderRoute = async (
  route: string,
  journal: Pick<Journal, 'reminders' | 'regimen'>,
  now: number,
): Promise<string> => {
  const [, id] = /^\/care\/doses\?add=1&reminder=([a-z0-9-]+)$/.exec(route) ?? [];
  if (!id) return route;
  const reminder = (await journal.reminders.getReminders()).find(
    (one) => one.id === storedReminderId(id),
  );
  const drug = reminder?.drug;
  if (!drug) return '/care/doses?add=1';
  const running = episodesOnDay(await journal.regimen.getEpisodes(), epochDayOfTimestamp(now));
  const episode =
    running.find((one) => reminder.autoSource === doseReminderSource(one.id)) ??
    running.find((one) => sameDrug(one.drug, drug));
  return episode ? `/care/doses?add=1&episode=${episode.id}` : '/care/doses?add=1';
};

const TOAST_KINDS = {
  logged: 'dose-reminder-logged',
  already: 'dose-reminder-already',
  nothingDue: 'dose-reminder-nothing-due',
  noRegimen: 'dose-reminder-no-regimen',
  multipleRegimens: 'dose-reminder-multiple-regimens',
  changedRegimen: 'dose-reminder-changed-regimen',
} as const;

const MOST_TOLD_SINGLY = 4;

/** The answers of a week would cover the whole screen. So of many, those that read the same are told once. */
export const outcomesToTell = (outcomes: readonly DoseActionOutcome[]) =>
  outcomes.length <= MOST_TOLD_SINGLY
    ? outcomes
    : [
        ...new Map(
          outcomes.map((one) => [`${one.result} ${one.action} ${one.drug}`, one]),
        ).values(),
      ];

export const confirmDoseAction = (
  { result, action, drug, doseId }: DoseActionOutcome,
  navigate: (path: string) => void,
) => {
  const text = reminderMessages[result === 'logged' ? action : result](drug);
  const open = doseId && {
    actionLabel: reminderMessages.open,
    onAction: () => navigate(`/care/doses?dose=${doseId}`),
  };
  showToast(text, { kind: TOAST_KINDS[result], duration: 6000, ...open });
};
