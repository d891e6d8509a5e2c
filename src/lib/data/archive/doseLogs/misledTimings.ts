/** A blood test is timed by the doses that its device knows. The other one may have known better. */
import { reopenTimings, reopenTimingsBefore } from '../../care/labs/reopenTimings.ts';
import { isAutomatic, type DoseRows } from './doseLog.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/** What a device had logged, and the ids of those doses that don't hold. */
type Log = readonly [rows: Pick<DoseRows, 'doseEvents'>, gone: ReadonlySet<string>];

/** After the merge. */
export const reopenMisledTimings = async (scope: TransactionScope, here: Log, there: Log) => {
  const gone = [here, there].flatMap(([{ doseEvents }, ids]) =>
    doseEvents.filter(({ id }) => ids.has(id)),
  );
  const loggedAnew = await scope.query<{ id: string }>(
    'SELECT uuid AS id FROM dose_event WHERE uuid IN (SELECT value FROM json_each(?))',
    [JSON.stringify(gone.map(({ id }) => id))],
  );
  const logged = new Set(loggedAnew.map(({ id }) => id));
  await reopenTimings(
    scope,
    gone.filter(({ id }) => !logged.has(id)),
  );
  await reopenTimingsBefore(scope, [...findUnheard(here, there), ...findUnheard(there, here)]);
};

/** What the person has logged on one device only. */
const findUnheard = ([{ doseEvents }]: Log, [other]: Log) => {
  const heard = new Set(other.doseEvents.map(({ id }) => id));
  return doseEvents.filter(
    (dose) => !isAutomatic(dose) && dose.status !== 'skipped' && !heard.has(dose.id),
  );
};
