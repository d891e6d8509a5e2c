/** A dose schedule as its form edits it, and what it still needs before it can be saved. */
import {
  expectedSlots,
  isValidDosesPerDay,
  type ScheduleRecurrence,
} from '#lib/data/care/doses/doseSchedule.ts';
import type { DoseScheduleUpsert } from '#lib/data/care/doses/doseSchedules.ts';
import { matchDosesToSlots, type SlotRow } from '#lib/data/care/doses/doseSlots.ts';
import { journal } from '#lib/data/journal.ts';
import {
  EPOCH_DAY_HORIZON,
  epochDayFromIsoDateOrToday,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import {
  defaultDoseReminderTimes,
  doseReminderSource,
  fillDoseReminderTimes,
  reminderTimes,
} from '#lib/data/rules/reminderRules.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { formatDayLong } from '#lib/kit/format/days.ts';
import { formatPlainNumber, hasTwoReadings, parseDecimal } from '#lib/kit/format/numbers.ts';
import { careMessages } from '../careMessages.ts';
import {
  proposeSchedule,
  readStoredCare,
  remindersToAdopt,
  type Episode,
  type StoredCare,
} from './storedCare.ts';
import { readDaysBetween, readDosesPerDay } from './readInterval.ts';
import { regimenTexts as texts } from './texts.ts';

/** Numbers are as typed. */
export interface ScheduleDraft {
  recurrenceKind: ScheduleRecurrence['kind'];
  /** Both ways keep their values while the other one is shown. */
  everyNDays: string;
  weekdays: string[];
  dosesPerDay: string;
  doseAmounts: { dose: string; doseUnit: string }[];
  autoLogFromEpochDay: EpochDay | null;
  remind: boolean;
  reminderTimes: string[];
}

export const scheduleDraftOf = (episode: Episode, stored: StoredCare): ScheduleDraft => {
  const { schedules, reminders } = stored;
  const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
  const kept = reminders.filter(({ autoSource }) => autoSource === doseReminderSource(episode.id));
  const times = reminderTimes([...kept, ...remindersToAdopt(episode, stored)]);
  const known = schedule ?? proposeSchedule(episode, stored);
  const interval = stored.episodes.find(({ id }) => id === episode.id)?.interval ?? '';
  const { recurrence, dosesPerDay: count = readDosesPerDay(interval), doseAmounts } = known ?? {};
  const usualTimes = known?.times ?? defaultDoseReminderTimes(count);
  // Undefined where it isn't known: an injection of every ten days must not be asked for each day.
  const everyNDays = known
    ? recurrence && (recurrence.kind === 'everyNDays' ? recurrence.everyNDays : 1)
    : readDaysBetween(interval);
  // A first schedule takes over the person's own reminders, so it must have a dose for each.
  const dosesPerDay = schedule ? count : Math.max(count, times.length);
  return {
    recurrenceKind: recurrence?.kind ?? 'everyNDays',
    everyNDays: String(everyNDays ?? ''),
    weekdays: recurrence?.kind === 'weekdays' ? recurrence.weekdays.map(String) : [],
    dosesPerDay: String(dosesPerDay),
    doseAmounts: (doseAmounts ?? []).map(({ dose, doseUnit }) => ({
      dose: Number.isNaN(dose) ? '' : formatPlainNumber(dose),
      doseUnit,
    })),
    autoLogFromEpochDay: schedule?.autoLogFromEpochDay ?? null,
    remind: times.length > 0 || !schedule,
    reminderTimes: times.length > 0 ? times : [...usualTimes],
  };
};

/** As it is stored now. */
export const readScheduleDraft = async (episode: Episode): Promise<ScheduleDraft> =>
  scheduleDraftOf(episode, await readStoredCare(journal));

const wholeNumber = (text: string) => (/^\d+$/.test(text.trim()) ? Number(text) : Number.NaN);

/** A time for each dose; those that were chosen stay. */
export const proposedReminderTimes = (draft: ScheduleDraft): string[] => {
  const count = wholeNumber(draft.dosesPerDay);
  const { reminderTimes: times } = draft;
  return isValidDosesPerDay(count) && times.length !== count
    ? fillDoseReminderTimes(times, count)
    : times;
};

/** Times are put in order only when the schedule is saved, so that none moves while it is typed. */
export const chooseReminderTime = (draft: ScheduleDraft, index: number, time: string) => {
  draft.reminderTimes = proposedReminderTimes(draft).with(index, time);
};

/** The first time belongs to the day's first dose, and so on. If times are put in order, the amounts follow. */
const inOrderOfTimes = (draft: ScheduleDraft) => {
  const times = proposedReminderTimes(draft);
  const order = [...times.keys()].sort((a, b) => times[a].localeCompare(times[b]) || a - b);
  const { doseAmounts: amounts } = draft;
  const isOfTime = draft.remind && amounts.length % times.length === 0;
  return {
    reminderTimes: order.map((place) => times[place]),
    // Where amounts change from day to day, none belongs to a time.
    doseAmounts: isOfTime
      ? amounts.map((_, place) => {
          const inDay = place % times.length;
          return amounts[place - inDay + order[inDay]];
        })
      : amounts,
  };
};

export const scheduleFromDraft = (episodeId: string, draft: ScheduleDraft): DoseScheduleUpsert => {
  const { reminderTimes, doseAmounts } = inOrderOfTimes(draft);
  return {
    episodeId,
    recurrence:
      draft.recurrenceKind === 'weekdays'
        ? { kind: 'weekdays', weekdays: draft.weekdays.map(Number) }
        : { kind: 'everyNDays', everyNDays: wholeNumber(draft.everyNDays) },
    dosesPerDay: wholeNumber(draft.dosesPerDay),
    doseAmounts:
      doseAmounts.length > 0
        ? doseAmounts.map(({ dose, doseUnit }) => ({
            dose: parseDecimal(dose),
            doseUnit: doseUnit.trim(),
          }))
        : null,
    autoLogFromEpochDay: draft.autoLogFromEpochDay,
    reminderTimes: draft.remind ? reminderTimes : [],
  };
};

const WEEK = 7;

/** The next day with a dose, from today on, even if that dose is logged. `startDate` is "YYYY-MM-DD". */
export const nextDoseDay = (draft: ScheduleDraft, startDate: string): EpochDay | undefined => {
  const schedule = { ...scheduleFromDraft('', draft), id: '' };
  const { recurrence } = schedule;
  const period = recurrence.kind === 'everyNDays' ? recurrence.everyNDays : WEEK;
  const start = epochDayFromIsoDateOrToday(startDate);
  const from = Math.max(start, todayEpochDay());
  return expectedSlots(schedule, start, from, from + period)[0]?.epochDay;
};

/** The doses that the stored schedule expects on a day, each with its logged dose. */
const readDosesOn = async (episodeId: string, day: EpochDay): Promise<readonly SlotRow[]> => {
  const [{ schedules, episodes }, doses, pauses] = await Promise.all([
    readStoredCare(journal),
    journal.doses.getDosesForSlots(day, day),
    journal.doses.getPauses(),
  ]);
  const schedule = schedules.find((one) => one.episodeId === episodeId);
  return schedule
    ? matchDosesToSlots(episodes, doses, schedule, pauses, day, day, schedules).rows
    : [];
};

/**
 * Whether a dose of today isn't logged yet. If a change of the days leaves none for today, only the person can
 * log it.
 */
export const isDueToday = async (episodeId: string): Promise<boolean> =>
  (await readDosesOn(episodeId, todayEpochDay())).some(({ dose }) => dose === null);

/** What the person should know of the next dose day, once a change has moved it. */
export const describeNextDay = async (episodeId: string, day: EpochDay): Promise<string[]> => {
  const doses = await readDosesOn(episodeId, day);
  // During a pause, that day has none.
  if (doses.length === 0) return [];
  const nextDay = texts.nextDoseDay(formatDayLong(day, todayEpochDay()));
  // If the dose of that day is logged already, other screens name the dose day after it. So the reason is told.
  if (doses.some(({ dose }) => dose === null)) {
    const isLeft = await journal.doses.leavesToPerson(episodeId, day);
    return isLeft ? [nextDay, texts.onlyOneIsLogged] : [nextDay];
  }
  const isSkipped = doses.some(({ dose }) => dose?.status === 'skipped');
  return [nextDay, isSkipped ? texts.skippedDoseCounts : texts.lastDoseCounts];
};

/** The parts of the form: the fields that belong together, and what they say of the schedule. */
const partsOf = (draft: ScheduleDraft) => {
  const schedule = scheduleFromDraft('', draft);
  const { recurrenceKind, everyNDays, weekdays, dosesPerDay, doseAmounts } = draft;
  const { remind, reminderTimes: times, autoLogFromEpochDay } = draft;
  return [
    { asks: schedule.recurrence, fields: { recurrenceKind, everyNDays, weekdays } },
    {
      asks: [schedule.dosesPerDay, schedule.doseAmounts],
      fields: { dosesPerDay, doseAmounts },
    },
    { asks: schedule.reminderTimes, fields: { remind, reminderTimes: times } },
    { asks: autoLogFromEpochDay, fields: { autoLogFromEpochDay } },
  ];
};

/**
 * Another device may have changed the schedule while its form was open. Gives the fields of the parts that changed
 * there, except for those that the person is changing here.
 */
export const newerSchedule = (
  mine: ScheduleDraft,
  saved: ScheduleDraft,
  stored: ScheduleDraft,
): Partial<ScheduleDraft> => {
  const [here, before] = [partsOf(mine), partsOf(saved)];
  const newer = partsOf(stored).filter(
    ({ asks }, part) =>
      !structurallyEqual(asks, before[part].asks) &&
      structurallyEqual(here[part].asks, before[part].asks),
  );
  return Object.assign({}, ...newer.map(({ fields }) => fields)) as Partial<ScheduleDraft>;
};

/** The next reminder of a longer interval would lie on a day that no calendar can show. */
export const isDayCount = (text: string) =>
  wholeNumber(text) >= 1 && wholeNumber(text) <= EPOCH_DAY_HORIZON;

export const isDoseCount = (text: string) => isValidDosesPerDay(wholeNumber(text));

export const missingFromSchedule = (draft: ScheduleDraft): string[] => {
  const isWeekly = draft.recurrenceKind === 'weekdays';
  const amounts = draft.doseAmounts.map(({ dose }) => parseDecimal(dose));
  const isUnclear = draft.doseAmounts.some(({ dose }) => hasTwoReadings(dose));
  const lacksUnit = draft.doseAmounts.some(({ doseUnit }) => !doseUnit.trim());
  const times = proposedReminderTimes(draft);
  const lacksTime = times.some((time) => !/^\d\d:\d\d$/.test(time));
  return [
    !isDoseCount(draft.dosesPerDay) && texts.enterDosesPerDay,
    !isWeekly && !isDayCount(draft.everyNDays) && texts.enterDays,
    isWeekly && draft.weekdays.length === 0 && texts.chooseWeekday,
    (lacksUnit || amounts.some(Number.isNaN)) &&
      (isUnclear ? careMessages.twoReadings : texts.fillAmounts),
    amounts.some((dose) => dose < 0) && careMessages.doseAmountNegative,
    draft.remind && lacksTime && texts.enterTimes,
    draft.remind && !lacksTime && new Set(times).size < times.length && texts.enterOtherTime,
  ].filter((line) => line !== false);
};
