/** What one device knows of each regimen, and has logged of it by itself. */
import {
  expectedSlots,
  scheduleTolerance,
  type DoseAmount,
} from '../../care/doses/doseSchedule.ts';
import { remindedTimes } from '../../care/doses/doseTimes.ts';
import { recurrenceOf } from '../../care/doses/regimenWords.ts';
import { clockOfZone, type EpochDay } from '../../rules/epochDay.ts';
import { readWords } from './heardWords.ts';
import type { DoseEvent } from '../../care/doses/doseEvent.ts';
import type { DoseClock } from '../../care/doses/settleDoses.ts';
import type { Reminder } from '../../rules/reminderRules.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

/** As a backup holds it. */
export type DoseRows = Pick<
  ArchiveJournal,
  'regimenEpisodes' | 'doseSchedules' | 'dosePauses' | 'doseEvents' | 'reminders' | 'deletions'
>;

export type LoggedDose = ArchiveJournal['doseEvents'][number];

/** One that a schedule wrote, for a place of its own. */
export interface AutomaticDose extends LoggedDose {
  readonly autoLogEpisodeId: string;
  readonly autoLogEpochDay: EpochDay;
  readonly autoLogIndex: number;
}

export const isAutomatic = (dose: LoggedDose): dose is AutomaticDose =>
  dose.autoLogEpisodeId != null;

/** It counts as last changed when it was due; whatever a person did to it is later. */
export const isUntouched = (dose: LoggedDose): dose is AutomaticDose =>
  isAutomatic(dose) && dose.status === 'taken' && dose.updatedAt === dose.timestamp;

export const toDoseEvent = (dose: LoggedDose): DoseEvent =>
  ({
    ...dose,
    drug: dose.drug ?? null,
    scheduled: null,
    ...(dose.zone && { takenAt: clockOfZone(dose.zone)(dose.timestamp) }),
    ...(isAutomatic(dose) && {
      autoLogSlot: {
        episodeId: dose.autoLogEpisodeId,
        epochDay: dose.autoLogEpochDay,
        indexInDay: dose.autoLogIndex,
      },
    }),
  }) as DoseEvent;

export const placeOf = ({ autoLogEpisodeId, autoLogEpochDay, autoLogIndex }: AutomaticDose) =>
  [autoLogEpisodeId, autoLogEpochDay, autoLogIndex].join('\n');

const latest = (numbers: Iterable<number>) => {
  let last = 0;
  for (const one of numbers) last = Math.max(last, one);
  return last;
};

export const readDoseLog = (rows: DoseRows, clock: DoseClock) => {
  const { regimenEpisodes, doseSchedules, doseEvents, deletions } = rows;
  const reminders = rows.reminders.map(
    (row) => ({ ...row, autoSource: row.autoSource ?? null, drug: row.drug ?? null }) as Reminder,
  );
  const episodes = new Map(regimenEpisodes.map((row) => [row.id, row]));
  const schedules = new Map(doseSchedules.map((row) => [row.episodeId, row]));
  const doseDeletions = deletions.filter(({ table }) => table === 'dose_event');
  const automatic = doseEvents.filter(isAutomatic);
  const words = readWords(rows, clock);
  const wordsOn = (episodeId: string) => words.get(episodeId) ?? [];

  /** When the schedule, the regimen itself or its pauses were last changed. */
  const dayOfLastChange = (episodeId: string): EpochDay =>
    Math.min(clock.openDay, latest(wordsOn(episodeId).map(({ day }) => day)));
  /** By how many days a dose may be late. */
  const toleranceOf = (episodeId: string) => {
    const schedule = schedules.get(episodeId);
    return schedule ? scheduleTolerance({ recurrence: recurrenceOf(schedule) }) : 0;
  };

  return {
    episodes,
    schedules,
    /** As the reminders of its schedule tell them. */
    timesOf(episodeId: string) {
      const [episode, schedule] = [episodes.get(episodeId), schedules.get(episodeId)];
      return episode && schedule && remindedTimes(reminders, episode, schedule.dosesPerDay);
    },
    doses: doseEvents,
    ids: new Set(doseEvents.map(({ id }) => id)),
    places: new Set(automatic.map(placeOf)),
    untouched: Map.groupBy(
      automatic.filter(isUntouched),
      ({ autoLogEpisodeId }) => autoLogEpisodeId,
    ),
    deletedAt: new Map(doseDeletions.map(({ id, deletedAt }) => [id, deletedAt])),
    wordsOn,
    dayOfLastChange,
    toleranceOf,
    /** Each run of the automatic log, and each change of a regimen, has decided the days before. */
    openDay: latest([
      ...[...episodes.keys()].map(dayOfLastChange),
      latest(
        automatic.map(
          ({ autoLogEpisodeId, autoLogEpochDay }) =>
            autoLogEpochDay + toleranceOf(autoLogEpisodeId) + 1,
        ),
      ),
    ]),

    /** What the schedule asks for at a dose's place; nothing where it logs none. */
    plannedAt({
      autoLogEpisodeId,
      autoLogEpochDay: day,
      autoLogIndex,
    }: AutomaticDose): DoseAmount | undefined {
      const schedule = schedules.get(autoLogEpisodeId);
      const episode = episodes.get(autoLogEpisodeId);
      if (!episode || day < (schedule?.autoLogFromEpochDay ?? Infinity)) return undefined;
      const rhythm = {
        ...schedule!,
        recurrence: recurrenceOf(schedule!),
        autoLogFromEpochDay: null,
      };
      const slot = expectedSlots(rhythm, episode.startEpochDay, day, day)[autoLogIndex];
      return slot && (slot.amount ?? episode);
    },
  };
};

export type DoseLog = ReturnType<typeof readDoseLog>;
