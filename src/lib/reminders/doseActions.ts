/**
 * What a person answered on a dose's notification, "Taken" or "Skip", while the journal was closed.
 * The phone keeps the tap until the journal is open again, and hands it over once more when it
 * can't be sure that it arrived. So a tap always means the same dose, whenever it is applied.
 */
import { ROUTE_OPTIONS, matchRoute } from '#lib/data/care/doseRoutes.ts';
import { expectedSlots } from '#lib/data/care/doseSchedule.ts';
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import {
  defaultDoseReminderTimes,
  doseReminderSource,
  previousReminderFiring,
  reminderTimes,
  type Reminder,
  type ReminderRule,
} from '#lib/data/rules/reminderRules.ts';
import { nameBasedUuid } from '#lib/data/tables/recordIdentity.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { isOfEveningBefore, nearestMoment, placeDoses } from './dosePlaces.ts';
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
  readonly result: 'logged' | 'already' | 'nothingDue' | 'noRegimen' | 'multipleRegimens';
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
  const running = episodesOnDay(await journal.regimen.getEpisodes(), due.day).filter(({ drug }) =>
    sameDrug(drug, tap.drug),
  );
  const answer = async (): Promise<Answer> => {
    if (running.length === 0) return { result: 'noRegimen' };
    if (running.length > 1) return { result: 'multipleRegimens' };
    return answerDose(journal, tap, due, running[0], reminders);
  };
  const { id, drug, action } = tap;
  return { id, drug, action, slotEpochDay: due.day, ...(await answer()) };
};

interface DueDose {
  readonly day: EpochDay;
  /** When the reminder asked for it, as near as that is known. */
  readonly remindedAt: number;
  /** When the dose counts as taken: at the tap, unless that came on a later day. */
  readonly timestamp: number;
}

const dueDose = (tap: PendingDoseAction, reminders: readonly Reminder[]): DueDose => {
  const { slotEpochDay, postedAt, at } = tap;
  const rule = tap.rule ?? reminders.find(({ id }) => id === tap.reminderId);
  const firing = Number.isInteger(slotEpochDay)
    ? timestampOfDayAndTime(slotEpochDay!, rule?.time ?? '12:00')
    : ((rule && previousReminderFiring(rule, new Date(postedAt))?.getTime()) ?? postedAt);
  const day = epochDayOfTimestamp(firing);
  return {
    day,
    remindedAt: rule ? firing : postedAt,
    timestamp: epochDayOfTimestamp(at) === day ? at : firing,
  };
};

const answerDose = async (
  { doses }: Pick<Journal, 'doses'>,
  { action }: PendingDoseAction,
  { day, remindedAt, timestamp }: DueDose,
  episode: RegimenEpisode,
  reminders: readonly Reminder[],
): Promise<Answer> => {
  const { drug } = episode;
  const span = { fromEpochDay: day, toEpochDay: day };
  const compared = await doses.getComparison({ ...span, drug });
  const schedule = compared.reason === null ? compared.schedule : undefined;
  const { rows, unmatched } =
    compared.reason === null ? compared.comparison : { rows: [], unmatched: [] };

  const times = schedule ? doseTimes(reminders, episode, schedule.dosesPerDay) : [];
  const momentsOn = (one: EpochDay) => times.map((time) => timestampOfDayAndTime(one, time));
  const moments = schedule ? momentsOn(day) : [remindedAt];
  const idOf = (place: number) =>
    nameBasedUuid(['reminded dose', episode.id, day, schedule ? place : remindedAt]);
  const ids = await Promise.all(moments.map((_, place) => idOf(place)));

  const place = nearestMoment(moments, remindedAt);
  if (await doses.getDoseById(ids[place])) return { result: 'already' };

  // What was taken before the regimen began, another one may have asked for.
  const isDayOff = (one: EpochDay) =>
    schedule !== undefined &&
    one >= episode.startEpochDay &&
    expectedSlots(schedule, episode.startEpochDay, one, one).length === 0;
  const eveningBefore = isDayOff(day - 1) ? undefined : momentsOn(day - 1).at(-1);
  const nextMorning = isDayOff(day + 1) ? undefined : momentsOn(day + 1)[0];
  const ofDay = [...rows.flatMap(({ dose }) => dose ?? []), ...unmatched].filter(
    (dose) => !isOfEveningBefore(dose, eveningBefore, moments[0]),
  );
  const afterMidnight = (await doses.getDoses(day + 1, day + 1)).filter(
    (dose) =>
      sameDrug(dose.drug ?? '', drug) &&
      !ofDay.some(({ id }) => id === dose.id) &&
      isOfEveningBefore(dose, moments.at(-1), nextMorning),
  );
  const slots = rows.map(({ slot }) => slot);
  const logged = placeDoses(slots, [...ofDay, ...afterMidnight], moments, ids).get(place);
  if (logged) {
    const marks = action === 'skipped' && logged.source === 'schedule';
    if (!marks || logged.status === 'skipped') return { result: 'already' };
    const { id, route, dose, doseUnit, scheduled, source } = logged;
    const planned = { timestamp: logged.timestamp, route, dose, doseUnit, scheduled };
    const skipped = { id, ...planned, drug: logged.drug, source, status: action };
    return { result: 'logged', doseId: await doses.upsertDose(skipped) };
  }
  if (schedule && rows.length === 0 && action === 'skipped') return { result: 'nothingDue' };

  const sameMoment = (await doses.getDoses(day, day)).some(
    (dose) =>
      dose.timestamp === timestamp && dose.status === action && sameDrug(dose.drug ?? '', drug),
  );
  if (sameMoment) return { result: 'already' };
  const own = rows.find(({ slot }) => slot.indexInDay === place)?.slot.amount;
  const { dose, doseUnit } = own ?? episode;
  const route = matchRoute(episode.route, ROUTE_OPTIONS) ?? 'oral';
  const written = { timestamp, route, dose, doseUnit, drug, status: action };
  return { result: 'logged', doseId: await doses.logDoseOnce(ids[place], written) };
};

/**
 * When the doses of a day are due, in their order. A reminder that the person has changed is their
 * own and no longer the schedule's, but still stands for its dose.
 */
const doseTimes = (
  reminders: readonly Reminder[],
  { id, drug }: RegimenEpisode,
  dosesPerDay: number,
): string[] => {
  const kept = reminders.filter(({ autoSource }) => autoSource === doseReminderSource(id));
  const own = reminders.filter(
    (one) => one.autoSource === null && one.drug !== null && sameDrug(one.drug, drug),
  );
  return (
    [kept, [...kept, ...own]].map(reminderTimes).find(({ length }) => length === dosesPerDay) ??
    defaultDoseReminderTimes(dosesPerDay)
  );
};

/** Where a tap on a dose's notification itself leads: to a new dose of the reminder's regimen. */
export const resolveDoseReminderRoute = async (
  route: string,
  journal: Pick<Journal, 'reminders' | 'regimen'>,
  now: number,
): Promise<string> => {
  const [, id] = /^\/care\/doses\?add=1&reminder=([a-z0-9-]+)$/.exec(route) ?? [];
  if (!id) return route;
  const reminder = (await journal.reminders.getReminders()).find((one) => one.id === id);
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
} as const;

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
