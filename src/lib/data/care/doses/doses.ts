/** Logged doses, and what they say about the schedules. */
import { inTransaction, type JournalDatabase } from '../../tables/areaTable.ts';
import { type DaySpan } from '../../rules/dayRanges.ts';
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  todayEpochDay,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { answerReminder, type AnsweredDose, type ReminderAnswer } from './answerReminder.ts';
import { changeRegimens, logDueDoses } from './automaticDoses.ts';
import { deleteDose } from './deletedDoses.ts';
import { UNTOUCHED, type DoseEvent } from './doseEvent.ts';
import type { DoseSlot } from './doseSchedule.ts';
import {
  makeDoseScheduleMethods,
  type DosePauseUpsert,
  type DoseScheduleUpsert,
} from './doseSchedules.ts';
import { compareScheduleWithDoses, dosesToTake, matchDosesToSlots } from './doseSlots.ts';
import { answeredElsewhere, noteCorrectedDose, noteDoseZone } from './doseZones.ts';
import { readDoses, readDosesForSlots, SPAN, spanInstants } from './readDoses.ts';
import { episodesActiveAt } from './regimenEpisode.ts';
import { assertAmountTaken, insertDose, updateDose, type DoseUpsert } from './writeDose.ts';
import type { RegimenArea } from './regimen.ts';

/**
 * Whoever hides a regimen that was added by mistake has taken none of what its schedule logged. What they
 * logged themselves they have taken all the same.
 */
export const IS_TAKEN = `NOT (${UNTOUCHED} AND auto_log_episode_uuid IN
  (SELECT uuid FROM regimen_episode WHERE hidden = 1))`;

export interface DoseCounts {
  readonly drug: string | null;
  /** One for each range, in the order in which they were asked for. */
  readonly countsByRange: readonly number[];
}

const assertSeparateRanges = (ranges: readonly DaySpan[]) => {
  const what = 'countConsumingDosesByDrug:';
  const text = ({ fromEpochDay, toEpochDay }: DaySpan) => `${fromEpochDay}..${toEpochDay}`;
  const sorted = ranges.toSorted((a, b) => a.fromEpochDay - b.fromEpochDay);
  sorted.forEach((range, index) => {
    if (range.toEpochDay < range.fromEpochDay) {
      throw new Error(`${what} range ${text(range)} runs backwards`);
    }
    const previous = sorted[index - 1];
    if (previous && range.fromEpochDay <= previous.toEpochDay) {
      throw new Error(
        `${what} ranges overlap at day ${range.fromEpochDay} (${text(previous)} and ${text(range)})`,
      );
    }
  });
};

export const makeDosesArea = (db: JournalDatabase, regimen: RegimenArea) => {
  const schedules = makeDoseScheduleMethods(db);

  const getDosesForSlots = (from: EpochDay, to: EpochDay) => readDosesForSlots(db, from, to);

  return {
    ...schedules,
    getDosesForSlots,

    async upsertDose(dose: DoseUpsert): Promise<string> {
      assertAmountTaken(dose);
      await noteDoseZone(db);
      if (dose.id === undefined) return insertDose(db, dose);
      await noteCorrectedDose(db, dose.id, dose.timestamp);
      return updateDose(db, dose, dose.id);
    },

    answerReminder: (answer: ReminderAnswer): Promise<AnsweredDose> =>
      inTransaction(db, async (scope) => {
        const elsewhere = await answeredElsewhere(scope, answer);
        await noteDoseZone(scope, elsewhere?.zone);
        return answerReminder(scope, { ...answer, ...elsewhere });
      }),

    upsertSchedule: (schedule: DoseScheduleUpsert): Promise<string> =>
      changeRegimens(db, (scope) => makeDoseScheduleMethods(scope).upsertSchedule(schedule)),
    upsertPause: (pause: DosePauseUpsert): Promise<string> =>
      changeRegimens(db, (scope) => makeDoseScheduleMethods(scope).upsertPause(pause)),
    deletePause: (id: string): Promise<void> =>
      changeRegimens(db, (scope) => makeDoseScheduleMethods(scope).deletePause(id)),

    getDoses: (from: EpochDay, to: EpochDay) => readDoses(db, SPAN, spanInstants(from, to)),
    getTakenDoses: (from: EpochDay, to: EpochDay) =>
      readDoses(db, `${SPAN} AND ${IS_TAKEN}`, spanInstants(from, to)),
    getDoseById: async (id: string): Promise<DoseEvent | null> =>
      (await readDoses(db, 'uuid = ?', [id]))[0] ?? null,
    /** The names that doses carry, whatever became of the regimens they belonged to. */
    async getLoggedDrugs(): Promise<string[]> {
      const rows = await db.query<{ drug: string }>(
        `SELECT DISTINCT drug FROM dose_event WHERE trim(drug) <> '' AND ${IS_TAKEN} ORDER BY drug`,
      );
      return rows.map(({ drug }) => drug);
    },
    hasDosesBefore: async (day: EpochDay) =>
      (
        await db.query('SELECT 1 FROM dose_event WHERE timestamp < ? LIMIT 1', [
          startOfDayTimestamp(day),
        ])
      ).length > 0,
    /** Into each site the last one before a moment, leaving out the dose that is being edited. */
    getLatestInjections: (before: number, excludedId = '') =>
      readDoses(
        db,
        `id IN (SELECT id FROM (
           SELECT id, max(timestamp) FROM dose_event
           WHERE route IN ('im', 'sc') AND timestamp < ? AND uuid <> ? GROUP BY injection_site))`,
        [before, excludedId],
      ),

    deleteDose: (id: string): Promise<void> => inTransaction(db, (scope) => deleteDose(scope, id)),

    async lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null> {
      const [row] = await db.query<{ last: number | null }>(
        'SELECT max(timestamp) AS last FROM dose_event WHERE timestamp < ?',
        [startOfDayTimestamp(day + 1)],
      );
      return row.last === null ? null : epochDayOfTimestamp(row.last);
    },

    async getNextUncoveredSlot(from: EpochDay, to: EpochDay): Promise<DoseSlot | null> {
      const [episodes, all, pauses, doses] = await Promise.all([
        regimen.getEpisodes(),
        schedules.getSchedules(),
        schedules.getPauses(),
        getDosesForSlots(from, to),
      ]);
      const open = episodesActiveAt(episodes, startOfDayTimestamp(from)).flatMap(({ id }) => {
        const schedule = all.find(({ episodeId }) => episodeId === id);
        if (!schedule) return [];
        const { rows } = matchDosesToSlots(episodes, doses, schedule, pauses, from, to, all);
        return dosesToTake(rows, schedule);
      });
      const [next] = open.toSorted(
        (a, b) => a.epochDay - b.epochDay || a.indexInDay - b.indexInDay,
      );
      return next ?? null;
    },

    /** A skipped dose consumes nothing. */
    async countConsumingDosesByDrug(ranges: readonly DaySpan[]): Promise<DoseCounts[]> {
      if (ranges.length === 0) return [];
      assertSeparateRanges(ranges);
      const windows = ranges.map(({ fromEpochDay, toEpochDay }) =>
        spanInstants(fromEpochDay, toEpochDay),
      );
      const rows = await db.query<{ drug: string | null; range: number; count: number }>(
        `SELECT d.drug, r.key AS range, count(*) AS count
         FROM json_each(?) r JOIN dose_event d
           ON d.timestamp >= r.value ->> 0 AND d.timestamp < r.value ->> 1
         WHERE d.status <> 'skipped' AND ${IS_TAKEN} GROUP BY d.drug, r.key`,
        [JSON.stringify(windows)],
      );
      return [...Map.groupBy(rows, ({ drug }) => drug)].map(([drug, counted]) => ({
        drug,
        countsByRange: ranges.map(
          (_, index) => counted.find(({ range }) => range === index)?.count ?? 0,
        ),
      }));
    },

    /** Writes the past doses that the schedules expect and nobody logged; gives how many. */
    autoLogDueDoses: (today: EpochDay): Promise<number> =>
      logDueDoses(db, today === todayEpochDay() ? undefined : { today, openDay: today }),

    async getComparison(span: DaySpan & { readonly drug?: string | null }) {
      const [episodes, doses, all, pauses] = await Promise.all([
        regimen.getEpisodes(),
        getDosesForSlots(span.fromEpochDay, span.toEpochDay),
        schedules.getSchedules(),
        schedules.getPauses(),
      ]);
      return compareScheduleWithDoses(episodes, doses, all, pauses, span);
    },
  };
};

export type DosesArea = ReturnType<typeof makeDosesArea>;
