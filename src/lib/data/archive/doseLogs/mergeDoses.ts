/** Merges the dose logs of two devices: what either has logged by itself goes by what both know now. */
import { logDueDoses, logDueDosesFrom } from '../../care/doses/autoLogDoses.ts';
import { doseClock } from '../../care/doses/settleDoses.ts';
import { currentTimeZone } from '../../rules/epochDay.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { deletions } from '../sections/deletions.ts';
import { dosePauses, doseSchedules, regimenEpisodes } from '../sections/doses.ts';
import { compareDoseLogs } from './compareDoseLogs.ts';
import { UNTOUCHED, type DoseRows } from './doseLog.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

export const mergeDoses = async (
  scope: TransactionScope,
  journal: ArchiveJournal,
  /** Merges all rows of the backup, with these in place of its own. */
  apply: (changed: Partial<ArchiveJournal>) => Promise<void>,
) => {
  // What is due by now goes by the regimens as they are here: whoever knows better says so below.
  await logDueDoses(scope);
  const clock = doseClock(nowMs(), currentTimeZone());
  const { goneHere, goneThere, undecidedFrom } = compareDoseLogs(
    await readRows(scope),
    journal,
    clock,
  );
  await removeUnnoticed(
    scope,
    [...goneHere].map((uuid) => ({ uuid })),
  );
  await apply({ doseEvents: journal.doseEvents.filter(({ id }) => !goneThere.has(id)) });
  await removeLeftOut(scope);
  await logDueDosesFrom(scope, undecidedFrom);
  await removeDeletedOnce(scope);
};

const readRows = async (scope: TransactionScope): Promise<DoseRows> => ({
  regimenEpisodes: await regimenEpisodes.read(scope),
  doseSchedules: await doseSchedules.read(scope),
  dosePauses: await dosePauses.read(scope),
  doseEvents: await readDoses(scope),
  deletions: await deletions.read(scope),
});

/** As one text: thousands of rows take the engine ten times as long. */
const readDoses = async (scope: TransactionScope) => {
  const [{ doses }] = await scope.query<{ doses: string }>(
    `SELECT json_group_array(json_object(
       'id', uuid, 'updatedAt', updated_at, 'timestamp', timestamp, 'dose', dose,
       'doseUnit', dose_unit, 'route', route, 'drug', drug, 'status', status, 'source', source,
       'autoLogEpisodeId', auto_log_episode_uuid, 'autoLogEpochDay', auto_log_epoch_day,
       'autoLogIndex', auto_log_index)) AS doses FROM dose_event`,
  );
  return JSON.parse(doses) as DoseRows['doseEvents'];
};

/** As if they had never been logged: a deletion would travel, and take what a person made of them. */
const removeUnnoticed = async (
  scope: TransactionScope,
  doses: readonly { readonly uuid: string }[],
) => {
  if (doses.length === 0) return;
  const chosen = 'IN (SELECT value FROM json_each(?))';
  const given = [JSON.stringify(doses.map(({ uuid }) => uuid))];
  const noted = `FROM deletion WHERE tbl = 'dose_event' AND row_key ${chosen}`;
  const before = await scope.query(`SELECT row_key AS id, deleted_at AS at ${noted}`, given);
  await scope.run(`DELETE FROM dose_event WHERE uuid ${chosen}`, given);
  await scope.run(`DELETE ${noted}`, given);
  await scope.run(
    `INSERT INTO deletion (tbl, row_key, deleted_at)
     SELECT 'dose_event', value ->> 'id', value ->> 'at' FROM json_each(?)`,
    [JSON.stringify(before)],
  );
};

/** From the first automatic dose of a day, at noon, until the day ends. */
const REST_OF_DAY_MS = 16 * 60 * 60 * 1000;

/**
 * Each device may have changed something that the other didn't know: one the dose, the other one a
 * pause. What lay behind when the person said so stays as they saw it. Devices in two time zones must
 * agree, so no clock is asked.
 */
const removeLeftOut = async (scope: TransactionScope) => {
  const rows = await scope.query<{ uuid: string }>(
    `SELECT DISTINCT dose_event.uuid FROM (
       SELECT uuid AS episode, end_epoch_day + 1 AS from_day, NULL AS to_day, updated_at AS said_at
       FROM regimen_episode WHERE end_epoch_day IS NOT NULL
       UNION ALL
       SELECT e.uuid, p.start_epoch_day, p.end_epoch_day, p.updated_at
       FROM dose_pause p JOIN regimen_episode e ON e.id = p.episode_id
     ) JOIN dose_event ON auto_log_episode_uuid = episode AND auto_log_epoch_day >= from_day
     WHERE (to_day IS NULL OR auto_log_epoch_day <= to_day) AND said_at < timestamp + ?
       AND ${UNTOUCHED}`,
    [REST_OF_DAY_MS],
  );
  await removeUnnoticed(scope, rows);
};

/** What the person had deleted, once it was logged, stays away. */
const removeDeletedOnce = async (scope: TransactionScope) => {
  const rows = await scope.query<{ uuid: string }>(
    `SELECT uuid FROM dose_event JOIN deletion ON tbl = 'dose_event' AND row_key = uuid
     WHERE ${UNTOUCHED} AND deleted_at >= updated_at`,
  );
  await removeUnnoticed(scope, rows);
};
