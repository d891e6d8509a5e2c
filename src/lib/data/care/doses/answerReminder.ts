/** Logs what a person answered to the reminder of a dose, once, and for no other dose. */
import { sameDrug } from '../../rules/drugKey.ts';
import {
  clockOfZone,
  currentTimeZone,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '../../rules/epochDay.ts';
import {
  defaultDoseReminderTimes,
  isLinkedReminder,
  nextReminderFiring,
  type Reminder,
} from '../../rules/reminderRules.ts';
import { isNameBased, nameBasedUuid } from '../../tables/recordIdentity.ts';
import { doseDistance, mayBelong } from './doseCover.ts';
import { wallTimeOf, type AutoLogSlot, type DoseEvent } from './doseEvent.ts';
import { routeToLog } from './doseRoutes.ts';
import { dueMinutes, expectedSlots, type DoseSchedule, type DoseSlot } from './doseSchedule.ts';
import { makeDoseScheduleMethods } from './doseSchedules.ts';
import { assignDosesToSlots, findPause, matchDosesToSlots, type SlotRow } from './doseSlots.ts';
import { remindedTimes } from './doseTimes.ts';
import { readDoses, readDosesForSlots, SPAN, spanInstants } from './readDoses.ts';
import { readEpisodes } from './regimenRows.ts';
import { episodesForDose, type RegimenEpisode } from './regimenEpisode.ts';
import { insertDose, updateDose } from './writeDose.ts';
import type { AnswerTimes } from './doseZones.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

/** A dose that is taken up to so long before a reminder rings is the one that the reminder asks for. */
const EARLY_MS = 60 * 60 * 1000;

export interface ReminderAnswer extends AnswerTimes {
  readonly action: 'taken' | 'skipped';
  readonly episode: RegimenEpisode;
  /** When the dose counts as taken, unless that was in another time zone. */
  readonly timestamp: number;
  /** The other time zone, if the dose was taken in one. */
  readonly zone?: string;
  readonly reminders: readonly Reminder[];
}

export interface AnsweredDose {
  readonly result: 'logged' | 'already' | 'nothingDue';
  /** The dose that was written or changed. */
  readonly doseId?: string;
}

/** `scope` is a transaction: a dose logged in between would be doubled. */
export const answerReminder = async (
  scope: JournalDatabase,
  answer: ReminderAnswer,
): Promise<AnsweredDose> => {
  const { action, episode, day, remindedAt, time, reminders } = answer;
  const { drug } = episode;
  const { getSchedules, getPauses } = makeDoseScheduleMethods(scope);
  const [episodes, schedules, pauses] = await Promise.all([
    readEpisodes(scope),
    getSchedules(),
    getPauses(),
  ]);
  const stored = schedules.find(({ episodeId }) => episodeId === episode.id);
  const times = stored ? doseTimes(reminders, episode, stored.dosesPerDay, time) : [];
  const schedule = stored && { ...stored, times };
  const moments = schedule ? times.map((at) => timestampOfDayAndTime(day, at)) : [remindedAt];
  const idOf = (one: EpochDay, place: number) =>
    nameBasedUuid(['reminded dose', episode.id, one, schedule ? place : remindedAt]);

  const place = nearestMoment(moments, remindedAt);
  const ownId = await idOf(day, place);
  if ((await readDoses(scope, 'uuid = ?', [ownId])).length > 0) return { result: 'already' };

  const answered = new Map<string, AutoLogSlot>();
  for (const epochDay of [day - 1, day, day + 1]) {
    for (const indexInDay of moments.keys()) {
      answered.set(await idOf(epochDay, indexInDay), {
        episodeId: episode.id,
        epochDay,
        indexInDay,
      });
    }
  }
  const logged = (await readDosesForSlots(scope, day, day)).map((dose) => ({
    ...dose,
    reminderSlot: answered.get(dose.id),
  }));
  const slotsOn = (one: EpochDay) =>
    schedule ? expectedSlots(schedule, episode.startEpochDay, one, one) : [];
  const isPaused = findPause(pauses, episode, day) !== undefined;
  // The reminder asked for a dose, though by the schedule of now the day has none.
  const isOffNow = schedule !== undefined && (isPaused || slotsOn(day).length === 0);
  const { rows } = !schedule
    ? { rows: [] }
    : isOffNow
      ? assignDosesToSlots(
          [...slotsOn(day - 1), ...slotsAt(day, schedule), ...slotsOn(day + 1)],
          logged.filter((dose) => sameDrug(dose.drug ?? '', drug)),
          [],
          0,
          episode.id,
        )
      : matchDosesToSlots(episodes, logged, schedule, pauses, day, day, schedules);
  const own = rows.find(({ slot }) => slot.epochDay === day && slot.indexInDay === place);
  // A dose of the regimen before may still have its time. But an answer to the new regimen's reminder
  // means that the person has begun with the new one.
  const isOfBefore = (one: DoseEvent) => {
    const takenOn = wallTimeOf(one).day;
    return takenOn < episode.startEpochDay && episodesForDose(episodes, one, takenOn).length > 0;
  };
  const ofDay = rows.filter(({ slot }) => slot.epochDay === day);
  const covering = findCoveringDose(ofDay, place, moments);
  // Who skipped the morning's dose and took it after all at eleven has logged that one, not the evening's.
  const isOfSkipped = (one: DoseEvent) =>
    one.source === 'person' &&
    one.status !== 'skipped' &&
    ofDay.some(
      ({ slot, dose }) =>
        slot.indexInDay < place &&
        dose?.status === 'skipped' &&
        nearestMoment(moments, one.timestamp) === slot.indexInDay,
    );
  if (covering && !isOfBefore(covering) && !isOfSkipped(covering)) {
    const { id, source, status, timestamp, route, dose, doseUnit, scheduled } = covering;
    if (action !== 'skipped' || source !== 'schedule' || status === 'skipped') {
      return { result: 'already' };
    }
    const planned = { timestamp, route, dose, doseUnit, scheduled };
    const skipped = { id, ...planned, drug: covering.drug, source, status: action };
    return { result: 'logged', doseId: await updateDose(scope, skipped, id) };
  }
  if (isOffNow && action === 'skipped') return { result: 'nothingDue' };
  const isOfEpisode = (one: DoseEvent) =>
    episodesForDose(episodes, one, wallTimeOf(one).day).some(({ id }) => id === episode.id);
  if (!schedule && logged.some((one) => isAskedFor(one, answer) && isOfEpisode(one))) {
    return { result: 'already' };
  }

  const timestamp = schedule ? momentOfAnswer(answer, schedule, place) : answer.timestamp;
  const route = routeToLog(episode.route);
  const sameMoment = (await readDoses(scope, SPAN, spanInstants(day, day))).some(
    (dose) =>
      sameDrug(dose.drug ?? '', drug) &&
      dose.route === route &&
      dose.timestamp === timestamp &&
      dose.status === action,
  );
  if (sameMoment) return { result: 'already' };
  const { dose, doseUnit } = own?.slot.amount ?? episode;
  const written = { timestamp, route, dose, doseUnit, drug, status: action };
  const doseId = await insertDose(scope, written, ownId);
  return { result: 'logged', doseId };
};

/**
 * The form of an entry offers the day's first dose that isn't logged. Ticked late, that dose lies nearer to
 * the next reminder; but long before that one rings, it still was the first.
 */
const findCoveringDose = (
  ofDay: readonly SlotRow[],
  place: number,
  moments: readonly number[],
): DoseEvent | null | undefined => {
  const own = ofDay.find(({ slot }) => slot.indexInDay === place);
  const open = ofDay.find(({ dose }) => !dose);
  if (!open) return own?.dose;
  const tickedLate = ofDay.find(
    ({ slot, dose }) =>
      slot.indexInDay > open.slot.indexInDay &&
      dose?.source === 'person' &&
      dose.timestamp > moments[open.slot.indexInDay] - EARLY_MS &&
      dose.timestamp <= moments[slot.indexInDay] - EARLY_MS,
  );
  if (own === open) return tickedLate?.dose;
  return own === tickedLate ? undefined : own?.dose;
};

/**
 * Without a schedule nobody knows how many doses a day has. So a dose that was logged by hand after the
 * reminder rang, and before the next reminder, is the one that the reminder asks for. Where no reminder rings
 * each day, any dose of that day is.
 */
const isAskedFor = (dose: DoseEvent, { day, remindedAt, episode, reminders }: ReminderAnswer) => {
  if (isNameBased(dose.id)) return false;
  const ringing = reminders.filter((one) => one.enabled && isLinkedReminder(one, episode.drug));
  const isOnSomeDays = ringing.some(({ recurrence }) => recurrence === 'EVERY_N_DAYS');
  const first = isOnSomeDays ? startOfDayTimestamp(day) : remindedAt - EARLY_MS;
  const next = ringing.map(
    (one) => nextReminderFiring(one, new Date(remindedAt))?.getTime() ?? Infinity,
  );
  return dose.timestamp >= first && dose.timestamp < Math.min(...next) - EARLY_MS;
};

/** The doses of a day, also where the schedule has none on that day. */
const slotsAt = (epochDay: EpochDay, schedule: DoseSchedule): DoseSlot[] =>
  dueMinutes(schedule).map((minute, indexInDay) => ({
    epochDay,
    indexInDay,
    minute,
    amount: null,
  }));

/**
 * An answer may come so late that its time would count for the next dose. Then the dose is logged at the time
 * of its reminder.
 */
const momentOfAnswer = (
  { day, timestamp, remindedAt, postedAt, zone }: ReminderAnswer,
  schedule: DoseSchedule,
  place: number,
): number => {
  const at = clockOfZone(zone ?? currentTimeZone())(timestamp);
  const slots = [day - 1, day, day + 1].flatMap((one) => slotsAt(one, schedule));
  const [nearest] = slots
    .filter((slot) => mayBelong(slot, at, 0))
    .sort((a, b) => doseDistance(a, at) - doseDistance(b, at));
  const isOwn = nearest?.epochDay === day && nearest.indexInDay === place;
  if (!nearest || isOwn) return timestamp;
  return zone ? postedAt : remindedAt;
};

/** Which of the moments a dose belongs to. People are some hours late more often than early. */
export const nearestMoment = (moments: readonly number[], timestamp: number): number => {
  const distance = (moment: number) => Math.max(timestamp - moment, 2 * (moment - timestamp));
  return [...moments.keys()].sort((a, b) => distance(moments[a]) - distance(moments[b]))[0];
};

/**
 * When the doses of a day are due, in their order. A regimen that has ended has no reminders any more:
 * then only the time of the answered reminder is known.
 */
export const doseTimes = (
  reminders: readonly Reminder[],
  episode: RegimenEpisode,
  dosesPerDay: number,
  answered?: string,
): readonly string[] => {
  const known = remindedTimes(reminders, episode, dosesPerDay);
  const usual = defaultDoseReminderTimes(dosesPerDay);
  if (known || !answered) return known ?? usual;
  const momentOf = (time: string) => timestampOfDayAndTime(0, time);
  return usual.with(nearestMoment(usual.map(momentOf), momentOf(answered)), answered);
};
