/** Logs what a person answered to the reminder of a dose, once, and for no other dose. */
import { sameDrug } from '../../rules/drugKey.ts';
import { timestampOfDayAndTime, type EpochDay } from '../../rules/epochDay.ts';
import {
  defaultDoseReminderTimes,
  doseReminderSource,
  isLinkedReminder,
  reminderTimes,
  type Reminder,
} from '../../rules/reminderRules.ts';
import { nameBasedUuid } from '../../tables/recordIdentity.ts';
import { noteAnsweredDose } from './autoLogMemory.ts';
import { isOfEveningBefore, nearestMoment, placeDoses } from './dosePlaces.ts';
import { routeToLog } from './doseRoutes.ts';
import { expectedSlots } from './doseSchedule.ts';
import { insertDose, updateDose } from './writeDose.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { DoseEvent } from './doseEvent.ts';
import type { DosesArea } from './doses.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

export interface ReminderAnswer {
  readonly action: 'taken' | 'skipped';
  readonly episode: RegimenEpisode;
  /** The day of the dose. */
  readonly day: EpochDay;
  /** When the reminder asked for it, as near as that is known. */
  readonly remindedAt: number;
  /** The reminder's own time of day, if it is still known. */
  readonly time?: string;
  readonly postedAt: number;
  readonly answeredAt: number;
  /** When the dose counts as taken, unless that was in another time zone. */
  readonly timestamp: number;
  /** That other time zone. */
  readonly zone?: string;
  readonly reminders: readonly Reminder[];
}

export interface AnsweredDose {
  readonly result: 'logged' | 'already' | 'nothingDue';
  /** The dose that was written or changed. */
  readonly doseId?: string;
}

/** `scope` and `doses` are of one transaction: a dose logged in between would be doubled. */
export const answerReminder = async (
  scope: JournalDatabase,
  doses: DosesArea,
  { action, episode, day, remindedAt, time, timestamp, reminders, zone }: ReminderAnswer,
): Promise<AnsweredDose> => {
  const { drug } = episode;
  const span = { fromEpochDay: day, toEpochDay: day };
  const compared = await doses.getComparison({ ...span, drug });
  const schedule = compared.reason === null ? compared.schedule : undefined;
  const { rows, unmatched } =
    compared.reason === null ? compared.comparison : { rows: [], unmatched: [] };

  const times = schedule ? doseTimes(reminders, episode, schedule.dosesPerDay, time) : [];
  const momentsOn = (one: EpochDay) => times.map((at) => timestampOfDayAndTime(one, at));
  const moments = schedule ? momentsOn(day) : [remindedAt];
  const idsOn = (one: EpochDay) =>
    Promise.all(
      moments.map((_, place) =>
        nameBasedUuid(['reminded dose', episode.id, one, schedule ? place : remindedAt]),
      ),
    );
  const [idsBefore, ids, idsAfter] = await Promise.all([day - 1, day, day + 1].map(idsOn));

  const place = nearestMoment(moments, remindedAt);
  if (await doses.getDoseById(ids[place])) return { result: 'already' };

  // What was taken before the regimen began, another one may have asked for.
  const isDayOff = (one: EpochDay) =>
    schedule !== undefined &&
    one >= episode.startEpochDay &&
    expectedSlots(schedule, episode.startEpochDay, one, one).length === 0;
  const eveningBefore = isDayOff(day - 1) ? undefined : momentsOn(day - 1).at(-1);
  const nextMorning = isDayOff(day + 1) ? undefined : momentsOn(day + 1)[0];
  const logsOfDrug = async (one: EpochDay) =>
    (await doses.getDoses(one, one)).filter((dose) => sameDrug(dose.drug ?? '', drug));
  // The reminder asked for a dose, though by the schedule of now the day has none.
  const isOffNow = schedule !== undefined && rows.length === 0;
  const slots = isOffNow
    ? moments.map((_, indexInDay) => ({ epochDay: day, indexInDay, amount: null }))
    : rows.map(({ slot }) => slot);
  const covering = [...rows.flatMap(({ dose }) => dose ?? []), ...unmatched];
  const alsoLogged = isOffNow ? without(await logsOfDrug(day), covering) : [];
  // After a journey, the clocks of here may show another day than that of its reminder.
  const ofOtherDays = new Set([...idsBefore, ...idsAfter]);
  const ofDay = [...covering, ...alsoLogged].filter(
    (dose) => !ofOtherDays.has(dose.id) && !isOfEveningBefore(dose, eveningBefore, moments[0]),
  );
  const afterMidnight = without(await logsOfDrug(day + 1), ofDay).filter(
    (dose) => !ofOtherDays.has(dose.id) && isOfEveningBefore(dose, moments.at(-1), nextMorning),
  );
  const logged = placeDoses(slots, [...ofDay, ...afterMidnight], moments, ids).get(place);
  if (logged) {
    const marks = action === 'skipped' && logged.source === 'schedule';
    if (!marks || logged.status === 'skipped') return { result: 'already' };
    const { id, route, dose, doseUnit, scheduled, source } = logged;
    const planned = { timestamp: logged.timestamp, route, dose, doseUnit, scheduled };
    const skipped = { id, ...planned, drug: logged.drug, source, status: action };
    return { result: 'logged', doseId: await updateDose(scope, skipped, id) };
  }
  if (isOffNow && action === 'skipped') return { result: 'nothingDue' };

  const sameMoment = (await logsOfDrug(day)).some(
    (dose) => dose.timestamp === timestamp && dose.status === action,
  );
  if (sameMoment) return { result: 'already' };
  const own = rows.find(({ slot }) => slot.indexInDay === place)?.slot.amount;
  const { dose, doseUnit } = own ?? episode;
  const route = routeToLog(episode.route);
  const written = { timestamp, route, dose, doseUnit, drug, status: action };
  const doseId = await insertDose(scope, written, ids[place]);
  await noteAnsweredDose(scope, doseId, day, written, zone);
  return { result: 'logged', doseId };
};

const without = (doses: readonly DoseEvent[], known: readonly DoseEvent[]) =>
  doses.filter(({ id }) => !known.some((one) => one.id === id));

/**
 * When the doses of a day are due, in their order. A reminder that the person has changed is their
 * own and no longer the schedule's, but still stands for its dose. A regimen that has ended has no
 * reminders any more: then only the time of the answered one is known.
 */
export const doseTimes = (
  reminders: readonly Reminder[],
  { id, drug }: RegimenEpisode,
  dosesPerDay: number,
  answered?: string,
): string[] => {
  const kept = reminders.filter(({ autoSource }) => autoSource === doseReminderSource(id));
  const own = reminders.filter((one) => isLinkedReminder(one, drug));
  const all = [kept, [...kept, ...own]].map(reminderTimes);
  const known = all.find(({ length }) => length === dosesPerDay);
  const usual = defaultDoseReminderTimes(dosesPerDay);
  if (known || !answered) return known ?? usual;
  const momentOf = (time: string) => timestampOfDayAndTime(0, time);
  return usual.with(nearestMoment(usual.map(momentOf), momentOf(answered)), answered);
};
