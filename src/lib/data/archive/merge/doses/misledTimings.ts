/**
 * A blood test is timed by the last dose before it. The device that timed it may not have known all doses:
 * then it is timed anew after the merge.
 */
import { UNTOUCHED } from '../../../care/doses/doseEvent.ts';
import { reopenTimings, reopenTimingsBefore } from '../../../care/labs/reopenTimings.ts';
import type { TransactionScope } from '../../../sqlite/driver.ts';
import type { ArchiveJournal } from '../../archiveSections.ts';

/** What a device knew before the merge. */
type Log = Pick<ArchiveJournal, 'doseEvents' | 'labResults'>;

type LoggedDose = ArchiveJournal['doseEvents'][number];

const isAutomatic = ({ autoLogEpisodeId }: LoggedDose) => autoLogEpisodeId != null;

/** An automatic dose is dated when it was due. Any change by a person dates it later. */
const isUntouched = (dose: LoggedDose) =>
  isAutomatic(dose) && dose.status === 'taken' && dose.updatedAt === dose.timestamp;

/** Runs after the merge. */
export const reopenMisledTimings = async (scope: TransactionScope, here: Log, there: Log) => {
  for (const [log, other] of [
    [here, there],
    [there, here],
  ]) {
    const results = findOwnResults(log, other);
    if (results.size === 0) continue;
    const [{ ids }] = await scope.query<{ ids: string }>(
      `SELECT json_group_array(uuid) AS ids FROM dose_event WHERE ${UNTOUCHED}`,
    );
    const untouched = new Set(JSON.parse(ids) as readonly string[]);
    // Automatic doses that the merge has removed, or that the person has corrected.
    const wrong = log.doseEvents.filter((dose) => isUntouched(dose) && !untouched.has(dose.id));
    await reopenTimings(scope, wrong, results);
    await reopenTimingsBefore(scope, findUnheard(other, log), results);
  }
};

/** The ids of the blood tests that this device has timed itself. */
const findOwnResults = ({ labResults }: Log, other: Log) => {
  const timingOf = (result: ArchiveJournal['labResults'][number]) =>
    [result.id, result.timingRoute, result.timingHours, result.timingDayOfInterval].join('\n');
  const shared = new Set(other.labResults.map(timingOf));
  return new Set(labResults.filter((one) => !shared.has(timingOf(one))).map(({ id }) => id));
};

/** Doses that a person has logged, and that the other device doesn't know. */
const findUnheard = ({ doseEvents }: Log, other: Log) => {
  const heard = new Set(other.doseEvents.map(({ id }) => id));
  return doseEvents.filter(
    (dose) => !isAutomatic(dose) && dose.status !== 'skipped' && !heard.has(dose.id),
  );
};
