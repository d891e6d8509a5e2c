/** A blood test is timed by the doses that its device knows. The other one may have known better. */
import { UNTOUCHED } from '../../care/doses/doseEvent.ts';
import { reopenTimings, reopenTimingsBefore } from '../../care/labs/reopenTimings.ts';
import { isAutomatic, isUntouched } from './doseLog.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

/** What a device knew before the merge. */
type Log = Pick<ArchiveJournal, 'doseEvents' | 'labResults'>;

/** After the merge. */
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
    // Taken back, or corrected by the person: the schedule had only guessed them.
    const wrong = log.doseEvents.filter((dose) => isUntouched(dose) && !untouched.has(dose.id));
    await reopenTimings(scope, wrong, results);
    await reopenTimingsBefore(scope, findUnheard(other, log), results);
  }
};

/** The ids of those that the device has timed itself. */
const findOwnResults = ({ labResults }: Log, other: Log) => {
  const timingOf = (result: ArchiveJournal['labResults'][number]) =>
    [result.id, result.timingRoute, result.timingHours, result.timingDayOfInterval].join('\n');
  const shared = new Set(other.labResults.map(timingOf));
  return new Set(labResults.filter((one) => !shared.has(timingOf(one))).map(({ id }) => id));
};

/** What the person has logged on one device only. */
const findUnheard = ({ doseEvents }: Log, other: Log) => {
  const heard = new Set(other.doseEvents.map(({ id }) => id));
  return doseEvents.filter(
    (dose) => !isAutomatic(dose) && dose.status !== 'skipped' && !heard.has(dose.id),
  );
};
