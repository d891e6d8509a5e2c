/** How a reminder reads, in the list of reminders and as a notification. */
import type { DoseAmount, DoseSchedule } from '#lib/data/care/doses/doseSchedule.ts';
import { matchRoute, routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import {
  DOSE_REMINDER_SOURCE_PREFIX,
  reminderTimes,
  STOCK_REMINDER_SOURCE_PREFIX,
  type Reminder,
} from '#lib/data/rules/reminderRules.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';
import { reminderMessages } from './reminderMessages.ts';

export interface ReminderWordingContext {
  /** All of them: together they tell which dose of the day each one stands for. */
  readonly reminders: readonly Reminder[];
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly todayEpochDay: EpochDay;
}

export interface ReminderWords {
  readonly title: string;
  readonly detail: string | null;
}

const SEPARATOR = ' · ';

export const describeReminder = (
  reminder: Reminder,
  context: ReminderWordingContext,
): ReminderWords => {
  const { drug } = reminder;
  const title = reminderTitle(reminder);
  if (!drug) return { title, detail: null };
  const episode = reminderEpisode(reminder, context);
  const place = episode && placeInDay(reminder, episode, context);
  const dose = episode ? doseLine(episode, namedAmount(episode, place?.slot, context)) : drug;
  const isTitle = sameDrug(title, drug);
  const detail = [isTitle ? null : dose, place?.text].filter(Boolean).join(SEPARATOR);
  return { title: isTitle ? dose : title, detail: detail || null };
};

/** That of the stock is stored with the bare name of its drug, which reads like a dose to take. */
export const reminderTitle = ({ title, autoSource }: Reminder): string =>
  autoSource?.startsWith(STOCK_REMINDER_SOURCE_PREFIX)
    ? reminderMessages.timeToReorder(title)
    : title;

export const reminderNotification = (reminder: Reminder, context: ReminderWordingContext) => {
  const { title, detail } = describeReminder(reminder, context);
  return { title, text: [detail, reminder.time].filter(Boolean).join(SEPARATOR) };
};

const isOfSchedule = ({ autoSource }: Reminder) =>
  autoSource?.startsWith(DOSE_REMINDER_SOURCE_PREFIX) ?? false;

/** The regimen that a reminder speaks for, unless several might be meant. */
const reminderEpisode = (
  reminder: Reminder,
  { episodes, todayEpochDay }: ReminderWordingContext,
): RegimenEpisode | undefined => {
  if (isOfSchedule(reminder)) {
    const id = reminder.autoSource!.slice(DOSE_REMINDER_SOURCE_PREFIX.length);
    return episodes.find((episode) => episode.id === id);
  }
  const running = episodesOnDay(episodes, todayEpochDay).filter(({ drug }) =>
    sameDrug(drug, reminder.drug!),
  );
  return running.length === 1 ? running[0] : undefined;
};

const scheduleOf = ({ id }: RegimenEpisode, { schedules }: ReminderWordingContext) =>
  schedules.find(({ episodeId }) => episodeId === id);

/** Which of the day's doses a reminder of a schedule stands for, as far as that is known. */
const placeInDay = (
  reminder: Reminder,
  episode: RegimenEpisode,
  context: ReminderWordingContext,
): { readonly slot?: number; readonly text?: string } => {
  if (!isOfSchedule(reminder)) return {};
  const times = reminderTimes(
    context.reminders.filter(({ autoSource }) => autoSource === reminder.autoSource),
  );
  const index = Math.max(0, times.indexOf(reminder.time));
  const dosesPerDay = scheduleOf(episode, context)?.dosesPerDay ?? times.length;
  return {
    slot: times.length === dosesPerDay ? index : undefined,
    text: times.length > 1 ? reminderMessages.doseOfDay(index + 1, times.length) : undefined,
  };
};

/** Amounts may change from day to day: only one that holds for every day is named. */
const namedAmount = (
  episode: RegimenEpisode,
  slot: number | undefined,
  context: ReminderWordingContext,
): DoseAmount | undefined => {
  const schedule = scheduleOf(episode, context);
  const amounts = schedule?.doseAmounts ?? [];
  if (!schedule || amounts.length === 0) return episode;
  const perDay = Math.max(1, schedule.dosesPerDay);
  const possible =
    slot === undefined
      ? amounts
      : amounts.map((_, day) => amounts[(day * perDay + slot) % amounts.length]);
  const [first] = possible;
  const isSame = ({ dose, doseUnit }: DoseAmount) =>
    dose === first.dose && doseUnit === first.doseUnit;
  return possible.every(isSame) ? first : undefined;
};

/** Estradiol 2 mg, oral */
const doseLine = ({ drug, route }: RegimenEpisode, amount: DoseAmount | undefined): string => {
  const known = matchRoute(route);
  const way = known ? routeLabel(known).toLowerCase() : route.trim();
  const named = amount?.dose
    ? `${drug} ${formatNumber(amount.dose)} ${amount.doseUnit}`.trim()
    : drug;
  return [named, way].filter(Boolean).join(', ');
};
