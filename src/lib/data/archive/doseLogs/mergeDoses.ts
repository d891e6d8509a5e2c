/** Merges the dose logs of two devices: what either has logged by itself goes by what both know now. */
import { logDueDoses, logDueDosesFrom, takeReplayed } from '../../care/doses/autoLogDoses.ts';
import { findEarlyDoses, isClockBehind, rhythmsOf } from '../../care/doses/clockErrors.ts';
import { UNTOUCHED } from '../../care/doses/doseEvent.ts';
import { adoptDoseZones, SELECT_ZONE } from '../../care/doses/doseZones.ts';
import { leaveOutDoses } from '../../care/doses/leftOutDoses.ts';
import { adoptWords, noteWordsNow } from '../../care/doses/regimenWords.ts';
import { removeUnnoticed } from '../../care/doses/removeUnnoticed.ts';
import { doseClock, type DoseClock } from '../../care/doses/settleDoses.ts';
import { currentTimeZone, type EpochDay } from '../../rules/epochDay.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { deletions } from '../sections/deletions.ts';
import { dosePauses, doseSchedules, regimenEpisodes, wordsOf } from '../sections/doses.ts';
import { labResults } from '../sections/health.ts';
import { reminders } from '../sections/stock.ts';
import { compareDoseLogs } from './compareDoseLogs.ts';
import { isUntouched, type DoseRows, type LoggedDose } from './doseLog.ts';
import { findDosesOutside } from './dosesOutside.ts';
import { agreeOnNames } from './drugNames.ts';
import { inOrder, newsOf, readWords } from './heardWords.ts';
import { reopenMisledTimings } from './misledTimings.ts';
import { keepChosenReminders, readChosenReminders } from './reminderTimes.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

export const mergeDoses = async (
  scope: TransactionScope,
  given: ArchiveJournal,
  /** Merges all rows of the backup, with these in place of its own. */
  apply: (changed: Partial<ArchiveJournal>) => Promise<void>,
) => {
  // What is due by now goes by the regimens as they are here: whoever knows better says so below.
  await logDueDoses(scope);
  const named = await agreeOnNames(scope, given);
  const here = await readRows(scope);
  const journal = await withoutEarlyDoses(scope, named);
  const clock = sharedClock(here, journal);
  const { goneHere, goneThere, undecidedFrom, leftDays, replay } = compareDoseLogs(
    here,
    journal,
    clock,
  );
  await removeUnnoticed(scope, [...goneHere]);
  const chosenReminders = await readChosenReminders(scope, here, journal);
  const resultsHere = await labResults.read(scope);
  const { medicationStock, reminders } = journal;
  const doseEvents = journal.doseEvents.filter(({ id }) => !goneThere.has(id));
  await apply({ doseEvents, medicationStock, reminders });
  await keepChosenReminders(scope, chosenReminders);
  const changedAt = new Map(here.doseEvents.map(({ id, updatedAt = 0 }) => [id, updatedAt]));
  const isNews = ({ id, updatedAt = 0 }: LoggedDose) => updatedAt > (changedAt.get(id) ?? -1);
  await adoptDoseZones(scope, journal.doseEvents.filter(isNews));
  await adoptWords(scope, wordsOf(journal.regimenEpisodes));
  await leaveLastDays(scope, leftDays);
  if (replay) await takeReplayed(scope, replay);
  await removeLeftOut(scope);
  await leaveOutDoses(scope, findDosesOutside(here, journal));
  await logDueDosesFrom(scope, undecidedFrom);
  await removeDeletedOnce(scope);
  await noteWordsNow(scope);
  await reopenMisledTimings(scope, { ...here, labResults: resultsHere }, journal);
};

/**
 * Devices in two time zones must read the same days: both go by the clocks of who spoke last. This one's
 * may be behind, after an empty battery: then both have heard later words than it knows of, and what was
 * logged since must not be taken for doses that are still to come.
 */
const sharedClock = (here: DoseRows, there: DoseRows): DoseClock => {
  const [ours, theirs] = [here, there].map(({ regimenEpisodes: rows }) => wordsOf(rows));
  const { zone = currentTimeZone() } = inOrder([...ours, ...theirs]).at(-1) ?? {};
  const news = [newsOf(ours, theirs), newsOf(theirs, ours)];
  const lastNews = news.map((words) => inOrder(words).at(-1)?.at ?? 0);
  const now = nowMs();
  return doseClock(Math.min(...lastNews) > now ? Math.max(...lastNews) : now, zone);
};

/** The other device's clock may have been ahead when it logged them. */
const withoutEarlyDoses = async (
  scope: TransactionScope,
  journal: ArchiveJournal,
): Promise<ArchiveJournal> => {
  const clock = doseClock(nowMs(), currentTimeZone());
  const words = [...readWords(journal, clock).values()].flat();
  const early = findEarlyDoses(journal.doseEvents.filter(isUntouched), rhythmsOf(words));
  if (early.length === 0) return journal;
  const said = [
    ...journal.doseEvents
      .filter((dose) => !isUntouched(dose))
      .map(({ timestamp }) => clock.read(timestamp).day),
    ...words.map(({ day }) => day),
  ];
  if (await isClockBehind(scope, clock, said)) return journal;
  const gone = new Set(early.map(({ id }) => id));
  return { ...journal, doseEvents: journal.doseEvents.filter(({ id }) => !gone.has(id)) };
};

const readRows = async (scope: TransactionScope): Promise<DoseRows> => ({
  regimenEpisodes: await regimenEpisodes.read(scope),
  doseSchedules: await doseSchedules.read(scope),
  dosePauses: await dosePauses.read(scope),
  doseEvents: await readDoses(scope),
  reminders: await reminders.read(scope),
  deletions: await deletions.read(scope),
});

/** As one text, and without the names of the fields: thousands of rows take the engine far longer. */
const readDoses = async (scope: TransactionScope) => {
  const columns = Object.values(DOSE_COLUMNS).join(', ');
  const [{ doses }] = await scope.query<{ doses: string }>(
    `SELECT json_group_array(json_array(${columns})) AS doses FROM dose_event`,
  );
  const names = Object.keys(DOSE_COLUMNS);
  return (JSON.parse(doses) as readonly unknown[][]).map((values) => {
    const dose: Record<string, unknown> = {};
    for (let index = 0; index < names.length; index += 1) dose[names[index]] = values[index];
    return dose as unknown as LoggedDose;
  });
};

const DOSE_COLUMNS = {
  id: 'uuid',
  updatedAt: 'updated_at',
  timestamp: 'timestamp',
  dose: 'dose',
  doseUnit: 'dose_unit',
  route: 'route',
  drug: 'drug',
  status: 'status',
  source: 'source',
  autoLogEpisodeId: 'auto_log_episode_uuid',
  autoLogEpochDay: 'auto_log_epoch_day',
  autoLogIndex: 'auto_log_index',
  zone: SELECT_ZONE,
} satisfies Partial<Record<keyof LoggedDose, string>>;

/** A schedule that was changed elsewhere doesn't know that its regimen has ended. */
const leaveLastDays = (scope: TransactionScope, days: Readonly<Record<string, EpochDay>>) =>
  scope.run(
    `UPDATE dose_schedule SET auto_log_from_epoch_day = end_epoch_day + 1
     FROM regimen_episode e JOIN json_each(?) ON key = e.uuid AND value = end_epoch_day
     WHERE episode_id = e.id AND auto_log_from_epoch_day <= end_epoch_day`,
    [JSON.stringify(days)],
  );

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
  await removeUnnoticed(
    scope,
    rows.map(({ uuid }) => uuid),
  );
};

/** What the person had deleted, once it was logged, stays away. */
const removeDeletedOnce = async (scope: TransactionScope) => {
  const rows = await scope.query<{ uuid: string }>(
    `SELECT uuid FROM dose_event JOIN deletion ON tbl = 'dose_event' AND row_key = uuid
     WHERE ${UNTOUCHED} AND deleted_at >= updated_at`,
  );
  await removeUnnoticed(
    scope,
    rows.map(({ uuid }) => uuid),
  );
};
