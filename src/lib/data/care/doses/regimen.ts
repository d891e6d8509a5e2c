/** Regimen episodes: one drug, at one dose, by one route, from a day on. Never deleted, only hidden. */
import { classifyDrug, type DrugClass } from '../../rules/classifyDrug.ts';
import { assertRangeInOrder } from '../../rules/dayRanges.ts';
import { todayEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { nowMs, randomUuid, STAMP } from '../../tables/recordIdentity.ts';
import { assertChanged } from '../../tables/sqlRows.ts';
import { changeRegimens } from './automaticDoses.ts';
import { assertDoseAmount } from './doseSchedule.ts';
import { readEpisodes } from './regimenRows.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

export type RegimenEpisodeUpsert = Omit<RegimenEpisode, 'id' | 'drugClass'> & {
  readonly id?: string;
  readonly drugClass?: DrugClass;
};

/**
 * Where every amount of the schedule is the regimen's dose, the amounts change with that dose. Amounts that take
 * turns, or differ from the regimen's dose, were chosen for themselves and stay.
 */
const followDose = async (
  scope: JournalDatabase,
  id: string,
  { dose, doseUnit }: RegimenEpisodeUpsert,
) => {
  const amounts = await scope.query<{ schedule_id: number; is_own: number }>(
    `SELECT a.schedule_id, a.dose = e.dose AND e.dose_unit IN (a.dose_unit, '') AS is_own
     FROM regimen_episode e JOIN dose_schedule s ON s.episode_id = e.id
       JOIN dose_schedule_dose_amount a ON a.schedule_id = s.id
     WHERE e.uuid = ? AND (e.dose <> ? OR e.dose_unit <> ?)`,
    [id, dose, doseUnit],
  );
  if (amounts.length === 0 || amounts.some((amount) => !amount.is_own)) return;
  const scheduleId = amounts[0].schedule_id;
  await scope.run(
    `UPDATE dose_schedule_dose_amount SET dose = ?, dose_unit = coalesce(nullif(?, ''), dose_unit)
     WHERE schedule_id = ?`,
    [dose, doseUnit, scheduleId],
  );
  await scope.run(`UPDATE dose_schedule SET ${STAMP} WHERE id = ?`, [nowMs(), scheduleId]);
};

/**
 * On a last day that was set ahead, the reminders still ring. But who ends a regimen today must not be
 * asked for its dose in the evening.
 */
const isEndingNow = async (scope: JournalDatabase, id: string, end: EpochDay | null) => {
  if (end === null || end > todayEpochDay()) return false;
  const known = await scope.query(
    'SELECT 1 FROM regimen_episode WHERE uuid = ? AND end_epoch_day = ?',
    [id, end],
  );
  return known.length === 0;
};

/** Each change runs within `changeRegimens`, which brings the automatic doses in line with it. */
export const makeRegimenArea = (db: JournalDatabase) => {
  /** Any change of an episode can change which of its reminders are right. */
  const changeEpisode = async (
    id: string,
    end: EpochDay | null,
    change: (scope: JournalDatabase) => Promise<{ changes: number; lastInsertRowid: number }>,
  ) => {
    // Fetched first: a transaction that waits for a file would hold up every other write.
    const { syncDoseReminders } = await import('./doseReminders.ts');
    await changeRegimens(db, async (scope) => {
      const endsNow = await isEndingNow(scope, id, end);
      assertChanged(await change(scope), `regimen episode: ${id}`);
      await syncDoseReminders(
        scope,
        todayEpochDay(),
        endsNow ? { episodeId: id, endsNow } : undefined,
      );
    });
  };

  const updateEpisode = async (id: string, episode: RegimenEpisodeUpsert) => {
    const { followNewName } = await import('./drugNames.ts');
    await changeEpisode(id, episode.endEpochDay, async (scope) => {
      await followDose(scope, id, episode);
      const [stored] = await scope.query<{ drug: string }>(
        'SELECT drug FROM regimen_episode WHERE uuid = ?',
        [id],
      );
      if (stored)
        await followNewName(scope, { episodeId: id, from: stored.drug, to: episode.drug });
      const values = [...episodeValues(episode), episode.drugClass ?? null];
      // A regimen that is saved unchanged must not win over a change from another device.
      const [same] = await scope.query(
        `SELECT 1 FROM regimen_episode WHERE (drug, ester, dose, dose_unit, route,
           interval, start_epoch_day, end_epoch_day, end_reason, drug_class) IS
           (?, ?, ?, ?, ?, ?, ?, ?, ?, COALESCE(?, drug_class)) AND uuid = ?`,
        [...values, id],
      );
      return scope.run(
        `UPDATE regimen_episode SET drug = ?, ester = ?, dose = ?, dose_unit = ?, route = ?,
           interval = ?, start_epoch_day = ?, end_epoch_day = ?, end_reason = ?,
           drug_class = COALESCE(?, drug_class) ${same ? '' : `, ${STAMP}`} WHERE uuid = ?`,
        [...values, ...(same ? [] : [nowMs()]), id],
      );
    });
    return id;
  };

  const insertEpisode = async (episode: RegimenEpisodeUpsert) => {
    const id = randomUuid();
    await changeRegimens(db, (scope) =>
      scope.run(
        `INSERT INTO regimen_episode (drug, ester, dose, dose_unit, route, interval,
           start_epoch_day, end_epoch_day, end_reason, drug_class, updated_at, uuid)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        [...episodeValues(episode), episode.drugClass ?? classifyDrug(episode.drug), nowMs(), id],
      ),
    );
    return id;
  };

  return {
    getEpisodes: () => readEpisodes(db),
    getHiddenEpisodes: () => readEpisodes(db, true),
    hasAny: async () =>
      (await db.query('SELECT 1 FROM regimen_episode WHERE hidden = 0 LIMIT 1')).length > 0,

    async upsertEpisode(episode: RegimenEpisodeUpsert): Promise<string> {
      assertRangeInOrder(episode);
      assertDoseAmount(episode.dose);
      return episode.id === undefined ? insertEpisode(episode) : updateEpisode(episode.id, episode);
    },

    async endEpisode(id: string, endEpochDay: EpochDay, endReason: string | null = null) {
      await changeEpisode(id, endEpochDay, async (scope) => {
        const [row] = await scope.query<{ start_epoch_day: number }>(
          'SELECT start_epoch_day FROM regimen_episode WHERE uuid = ?',
          [id],
        );
        if (row) assertRangeInOrder({ startEpochDay: row.start_epoch_day, endEpochDay });
        return scope.run(
          `UPDATE regimen_episode SET end_epoch_day = ?, end_reason = ?, ${STAMP}
           WHERE uuid = ?`,
          [endEpochDay, endReason, nowMs(), id],
        );
      });
    },

    async setEpisodeHidden(id: string, hidden: boolean) {
      await changeEpisode(id, null, (scope) =>
        scope.run(`UPDATE regimen_episode SET hidden = ?, ${STAMP} WHERE uuid = ?`, [
          hidden ? 1 : 0,
          nowMs(),
          id,
        ]),
      );
    },
  };
};

/** A reason only means something together with an end. */
const episodeValues = (episode: RegimenEpisodeUpsert) => [
  episode.drug,
  episode.ester,
  episode.dose,
  episode.doseUnit,
  episode.route,
  episode.interval,
  episode.startEpochDay,
  episode.endEpochDay,
  episode.endEpochDay === null ? null : episode.endReason,
];

export type RegimenArea = ReturnType<typeof makeRegimenArea>;
