/** Logged doses, and what they say about the schedules. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  todayEpochDay,
  type EpochDay,
} from '../rules/epochDay.ts';
import { nowMs, randomUuid } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { structurallyEqual } from '../rules/structurallyEqual.ts';
import { isPositiveAmount } from '../tables/validation.ts';
import { collectDueAutoLogDoses } from './autoLogDoses.ts';
import {
  DOSE_COLUMNS,
  doseSiteColumns,
  toDoseEvent,
  type AutoLogSlot,
  type DoseEvent,
  type DoseRow,
} from './doseEvent.ts';
import { ROUTE_OPTIONS, type RouteOption } from './doseRoutes.ts';
import { largestSlotTolerance, type DoseSchedule, type DoseSlot } from './doseSchedule.ts';
import { makeDoseScheduleMethods, type DoseScheduleUpsert } from './doseSchedules.ts';
import { compareScheduleWithDoses, matchDosesToSlots } from './doseSlots.ts';
import { assertDoseAmount, makeRegimenArea, type RegimenArea } from './regimen.ts';
import { episodesActiveAt } from './regimenEpisode.ts';
import type { DaySpan } from '../rules/dayRanges.ts';

/** Status and source default to a dose that the person took. */
export type DoseUpsert = Pick<DoseEvent, 'timestamp' | 'route' | 'dose' | 'doseUnit'> &
  Partial<Omit<DoseEvent, 'timestamp' | 'route' | 'dose' | 'doseUnit'>>;

const SPAN = 'timestamp >= ? AND timestamp < ?';
const spanInstants = (from: EpochDay, to: EpochDay) => [
  startOfDayTimestamp(from),
  startOfDayTimestamp(to + 1),
];

const assertDose = ({ status, dose, scheduled }: DoseUpsert) => {
  if (status !== 'skipped' && !isPositiveAmount(dose)) {
    throw new RangeError('actual dose amount must be finite and positive');
  }
  assertDoseAmount(dose);
  if (scheduled) assertDoseAmount(scheduled.dose);
};

const slotColumns = (slot?: AutoLogSlot) => [
  slot?.episodeId ?? null,
  slot?.epochDay ?? null,
  slot?.indexInDay ?? null,
];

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

/**
 * Logs what auto-logging expects of past days, and has it begin anew today: what changes next must
 * not make it invent doses for days that are over.
 */
export const settlePastDoses = async (scope: JournalDatabase) => {
  const today = todayEpochDay();
  await makeDosesArea(scope, makeRegimenArea(scope)).autoLogDueDoses(today, ROUTE_OPTIONS);
  await scope.run(
    `UPDATE dose_schedule SET auto_log_from_epoch_day = ?1, updated_at = ?2
     WHERE auto_log_from_epoch_day < ?1`,
    [today, nowMs()],
  );
};

const hasSameRhythm = (a: DoseSchedule, b: DoseScheduleUpsert) =>
  a.dosesPerDay === b.dosesPerDay && structurallyEqual(a.recurrence, b.recurrence);

export const makeDosesArea = (db: JournalDatabase, regimen: RegimenArea) => {
  const schedules = makeDoseScheduleMethods(db);

  const readDoses = async (where: string, parameters: readonly (number | string)[]) => {
    const rows = await db.query<DoseRow>(
      `SELECT ${DOSE_COLUMNS} FROM dose_event WHERE ${where} ORDER BY timestamp, id`,
      parameters,
    );
    return rows.map(toDoseEvent);
  };

  /** Reads beyond the span as far as a dose may stray from its slot. */
  const getDosesForSlots = async (from: EpochDay, to: EpochDay): Promise<DoseEvent[]> => {
    const margin = largestSlotTolerance(await schedules.getSchedules());
    return readDoses(`(${SPAN}) OR auto_log_epoch_day BETWEEN ? AND ?`, [
      ...spanInstants(from - margin, to + margin),
      from - margin,
      to + margin,
    ]);
  };

  const upsertDose = async (dose: DoseUpsert): Promise<string> => {
    assertDose(dose);
    const { scheduled, source = 'person' } = dose;
    const values = [
      dose.timestamp,
      dose.route,
      dose.dose,
      dose.doseUnit,
      ...doseSiteColumns(dose),
      dose.status ?? 'taken',
      scheduled?.dose ?? null,
      scheduled?.route ?? null,
      scheduled?.timestamp ?? null,
      dose.drug ?? null,
      source,
      nowMs(),
    ];
    if (dose.id !== undefined) {
      // A dose that the person saves as their own stops being tied to a schedule's slot.
      const keepsSlot = source === 'schedule' && !dose.autoLogSlot;
      const result = await db.run(
        `UPDATE dose_event SET timestamp = ?, route = ?, dose = ?, dose_unit = ?,
           injection_site = ?, vehicle = ?, application_site = ?, status = ?, scheduled_dose = ?,
           scheduled_route = ?, scheduled_timestamp = ?, drug = ?, source = ?, updated_at = ?
           ${keepsSlot ? '' : ', auto_log_episode_uuid = ?, auto_log_epoch_day = ?, auto_log_index = ?'}
         WHERE uuid = ?`,
        [...values, ...(keepsSlot ? [] : slotColumns(dose.autoLogSlot)), dose.id],
      );
      assertChanged(result, `dose event: ${dose.id}`);
      return dose.id;
    }
    const id = randomUuid();
    await db.run(
      `INSERT INTO dose_event (timestamp, route, dose, dose_unit, injection_site, vehicle,
         application_site, status, scheduled_dose, scheduled_route, scheduled_timestamp, drug,
         source, updated_at, auto_log_episode_uuid, auto_log_epoch_day, auto_log_index, uuid)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [...values, ...slotColumns(dose.autoLogSlot), id],
    );
    return id;
  };

  return {
    ...schedules,
    getDosesForSlots,
    upsertDose,

    upsertSchedule: (schedule: DoseScheduleUpsert): Promise<string> =>
      inTransaction(db, async (scope) => {
        const methods = makeDoseScheduleMethods(scope);
        const stored = (await methods.getSchedules()).find(
          ({ episodeId }) => episodeId === schedule.episodeId,
        );
        if (stored && !hasSameRhythm(stored, schedule)) await settlePastDoses(scope);
        return methods.upsertSchedule(schedule);
      }),

    getDoses: (from: EpochDay, to: EpochDay) => readDoses(SPAN, spanInstants(from, to)),
    getDoseById: async (id: string): Promise<DoseEvent | null> =>
      (await readDoses('uuid = ?', [id]))[0] ?? null,
    hasDosesBefore: async (day: EpochDay) =>
      (
        await db.query('SELECT 1 FROM dose_event WHERE timestamp < ? LIMIT 1', [
          startOfDayTimestamp(day),
        ])
      ).length > 0,

    async deleteDose(id: string) {
      await db.run('DELETE FROM dose_event WHERE uuid = ?', [id]);
    },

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
        const { rows } = matchDosesToSlots(episodes, doses, schedule, pauses, from, to);
        return rows.filter(({ dose }) => dose === null).map(({ slot }) => slot);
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
         WHERE d.status <> 'skipped' GROUP BY d.drug, r.key`,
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
    async autoLogDueDoses(today: EpochDay, options: readonly RouteOption[]): Promise<number> {
      const due = await collectDueAutoLogDoses(db, regimen, schedules, today, options);
      if (due.length === 0) return 0;
      return inTransaction(db, async (scope) => {
        const regimenNow = makeRegimenArea(scope);
        const dosesNow = makeDosesArea(scope, regimenNow);
        // Somebody may have logged one in the meantime.
        const still = await collectDueAutoLogDoses(scope, regimenNow, dosesNow, today, options);
        for (const dose of still) await dosesNow.upsertDose(dose);
        return still.length;
      });
    },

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
