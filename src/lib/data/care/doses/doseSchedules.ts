/** The rhythm that an episode expects, and its pauses. */
import { inTransaction, type JournalDatabase } from '../../tables/areaTable.ts';
import { assertRangeInOrder } from '../../rules/dayRanges.ts';
import { todayEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { nowMs, randomUuid, STAMP } from '../../tables/recordIdentity.ts';
import { assertChanged } from '../../tables/sqlRows.ts';
import { NOTHING_WRITTEN } from '../../tables/areaTable.ts';
import { expectDoses } from './dosePlan.ts';
import {
  assertDoseAmount,
  isValidDosesPerDay,
  MOST_DAYS_LATE,
  type DosePause,
  type DoseSchedule,
} from './doseSchedule.ts';
import { withDoseTimes } from './doseTimes.ts';
import { ENDED_THAT_DAY, readWords } from './regimenWords.ts';

/**
 * `reminderTimes`: when the schedule reminds from now on; left out, the times stay.
 * `replacedReminders`: the person's own reminders that the schedule's replace.
 */
export type DoseScheduleUpsert = Omit<DoseSchedule, 'id'> & {
  readonly id?: string;
  readonly reminderTimes?: readonly string[] | null;
  readonly replacedReminders?: readonly string[];
};

export type DosePauseUpsert = Omit<DosePause, 'id'> & { readonly id?: string };

const findEpisode = async (db: JournalDatabase, id: string) => {
  const [episode] = await db.query<{ id: number }>(
    'SELECT id FROM regimen_episode WHERE uuid = ?',
    [id],
  );
  if (!episode) throw new Error(`unknown regimen episode: ${id}`);
  return episode.id;
};

/** Without the times of the doses, which are needed only to find out which dose covers which slot. */
export const readSchedules = async (db: JournalDatabase): Promise<DoseSchedule[]> => {
  const [schedules, weekdays, amounts] = await Promise.all([
    db.query<{
      id: number;
      uuid: string;
      episode_uuid: string;
      recurrence_kind: string;
      every_n_days: number | null;
      doses_per_day: number;
      auto_log_from_epoch_day: number | null;
      ended_on: EpochDay | null;
      goes_on: number;
    }>(
      `SELECT s.id, s.uuid, e.uuid AS episode_uuid, s.recurrence_kind, s.every_n_days,
         s.doses_per_day, s.auto_log_from_epoch_day,
         iif(${ENDED_THAT_DAY}, e.end_epoch_day, NULL) AS ended_on,
         EXISTS (SELECT 1 FROM regimen_episode next
           WHERE next.hidden = 0 AND lower(trim(next.drug)) = lower(trim(e.drug))
             AND next.start_epoch_day > e.end_epoch_day
             AND next.start_epoch_day <= e.end_epoch_day + ${MOST_DAYS_LATE}) AS goes_on
       FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id
       WHERE e.hidden = 0 ORDER BY s.id`,
    ),
    db.query<{ schedule_id: number; weekday: number }>(
      'SELECT schedule_id, weekday FROM dose_schedule_weekday ORDER BY weekday',
    ),
    db.query<{ schedule_id: number; dose: number; dose_unit: string }>(
      'SELECT schedule_id, dose, dose_unit FROM dose_schedule_dose_amount ORDER BY position',
    ),
  ]);
  const weekdaysOf = Map.groupBy(weekdays, ({ schedule_id }) => schedule_id);
  const amountsOf = Map.groupBy(amounts, ({ schedule_id }) => schedule_id);
  return schedules.map((row) => ({
    id: row.uuid,
    episodeId: row.episode_uuid,
    recurrence:
      row.recurrence_kind === 'weekdays'
        ? {
            kind: 'weekdays',
            weekdays: (weekdaysOf.get(row.id) ?? []).map(({ weekday }) => weekday),
          }
        : { kind: 'everyNDays', everyNDays: row.every_n_days! },
    dosesPerDay: row.doses_per_day,
    doseAmounts:
      amountsOf.get(row.id)?.map(({ dose, dose_unit: doseUnit }) => ({ dose, doseUnit })) ?? null,
    autoLogFromEpochDay: row.auto_log_from_epoch_day,
    ...(row.ended_on !== null && {
      endedOn: row.ended_on,
      ...(!row.goes_on && { stoppedOn: row.ended_on }),
    }),
  }));
};

const readExpected = async (db: JournalDatabase, episodeId: string, day: EpochDay) => {
  const words = (await readWords(db)).filter((word) => word.episodeId === episodeId);
  return expectDoses(words, day - MOST_DAYS_LATE, day).filter(({ epochDay }) => epochDay === day);
};

export const makeDoseScheduleMethods = (db: JournalDatabase) => ({
  /** With the times of their doses, where they are known. */
  getSchedules: async (): Promise<DoseSchedule[]> => withDoseTimes(db, await readSchedules(db)),

  /** Whether a schedule that logs its doses leaves out those of a dose day, as it logs one right before. */
  async leavesToPerson(episodeId: string, day: EpochDay): Promise<boolean> {
    const schedule = (await readSchedules(db)).find((one) => one.episodeId === episodeId);
    if (!schedule || schedule.autoLogFromEpochDay === null) return false;
    return (await readExpected(db, episodeId, day)).length === 0;
  },

  /** Whether a schedule will log its doses of a day by itself. */
  willLog: async (episodeId: string, day: EpochDay): Promise<boolean> =>
    (await readExpected(db, episodeId, day)).some(({ isLogged }) => isLogged),

  /** An episode has one schedule at most. */
  async upsertSchedule(schedule: DoseScheduleUpsert): Promise<string> {
    if (!isValidDosesPerDay(schedule.dosesPerDay)) {
      throw new Error('a schedule holds 1 to 24 doses a day');
    }
    const amounts = schedule.doseAmounts ?? [];
    amounts.forEach(({ dose }) => assertDoseAmount(dose));
    const { episodeId, recurrence, reminderTimes, replacedReminders } = schedule;
    const episodeRowId = await findEpisode(db, episodeId);
    const { syncDoseReminders } = await import('./doseReminders.ts');

    return inTransaction(db, async (scope) => {
      const readStored = async () => {
        const schedules = await readSchedules(scope);
        return JSON.stringify(schedules.find((one) => one.episodeId === episodeId));
      };
      const before = await readStored();
      const [row] = await scope.query<{ id: number; uuid: string }>(
        `INSERT INTO dose_schedule (uuid, episode_id, recurrence_kind, every_n_days, doses_per_day,
           auto_log_from_epoch_day, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?)
         ON CONFLICT (episode_id) DO UPDATE SET recurrence_kind = excluded.recurrence_kind,
           every_n_days = excluded.every_n_days, doses_per_day = excluded.doses_per_day,
           auto_log_from_epoch_day = excluded.auto_log_from_epoch_day
         RETURNING id, uuid`,
        [
          randomUuid(),
          episodeRowId,
          recurrence.kind,
          recurrence.kind === 'everyNDays' ? recurrence.everyNDays : null,
          schedule.dosesPerDay,
          schedule.autoLogFromEpochDay,
          nowMs(),
        ],
      );
      await scope.run('DELETE FROM dose_schedule_weekday WHERE schedule_id = ?', [row.id]);
      await scope.run('DELETE FROM dose_schedule_dose_amount WHERE schedule_id = ?', [row.id]);
      for (const weekday of recurrence.kind === 'weekdays' ? recurrence.weekdays : []) {
        await scope.run('INSERT INTO dose_schedule_weekday (schedule_id, weekday) VALUES (?, ?)', [
          row.id,
          weekday,
        ]);
      }
      for (const [position, { dose, doseUnit }] of amounts.entries()) {
        await scope.run(
          `INSERT INTO dose_schedule_dose_amount (schedule_id, position, dose, dose_unit)
           VALUES (?, ?, ?, ?)`,
          [row.id, position, dose, doseUnit],
        );
      }
      // A schedule that is saved unchanged must not win over a new rhythm from another device.
      if (before === undefined || before !== (await readStored())) {
        await scope.run(`UPDATE dose_schedule SET ${STAMP} WHERE id = ?`, [nowMs(), row.id]);
      }
      const times = reminderTimes === null ? [] : reminderTimes;
      const isFirst = before === undefined;
      const saved = { episodeId, times, replacedReminders, isFirst };
      await syncDoseReminders(scope, todayEpochDay(), saved);
      return row.uuid;
    });
  },

  async reconcileDoseReminders(today: EpochDay): Promise<void | typeof NOTHING_WRITTEN> {
    const { syncDoseReminders } = await import('./doseReminders.ts');
    const wrote = await inTransaction(db, (scope) => syncDoseReminders(scope, today));
    return wrote ? undefined : NOTHING_WRITTEN;
  },

  async getPauses(): Promise<DosePause[]> {
    const rows = await db.query<{
      uuid: string;
      episode_uuid: string;
      start_epoch_day: number;
      end_epoch_day: number | null;
      reason: string;
    }>(
      `SELECT p.uuid, e.uuid AS episode_uuid, p.start_epoch_day, p.end_epoch_day, p.reason
       FROM dose_pause p JOIN regimen_episode e ON e.id = p.episode_id
       WHERE e.hidden = 0 ORDER BY p.start_epoch_day, p.id`,
    );
    return rows.map((row) => ({
      id: row.uuid,
      episodeId: row.episode_uuid,
      startEpochDay: row.start_epoch_day,
      endEpochDay: row.end_epoch_day,
      reason: row.reason,
    }));
  },

  async upsertPause(pause: DosePauseUpsert): Promise<string> {
    assertRangeInOrder(pause);
    const values = [
      await findEpisode(db, pause.episodeId),
      pause.startEpochDay,
      pause.endEpochDay,
      pause.reason,
      nowMs(),
    ];
    if (pause.id !== undefined) {
      const result = await db.run(
        `UPDATE dose_pause SET episode_id = ?, start_epoch_day = ?, end_epoch_day = ?, reason = ?,
           ${STAMP} WHERE uuid = ?`,
        [...values, pause.id],
      );
      assertChanged(result, `dose pause: ${pause.id}`);
      return pause.id;
    }
    const id = randomUuid();
    await db.run(
      `INSERT INTO dose_pause (episode_id, start_epoch_day, end_epoch_day, reason, updated_at, uuid)
       VALUES (?, ?, ?, ?, ?, ?)`,
      [...values, id],
    );
    return id;
  },

  async deletePause(id: string) {
    await db.run('DELETE FROM dose_pause WHERE uuid = ?', [id]);
  },
});
