/** Blood results wait for a dose again when they turn out to have been timed by the wrong one. */
import { epochDayOfTimestamp, startOfDayTimestamp } from '../../rules/epochDay.ts';
import {
  dayOfTimedDose,
  hormoneOfAnalyte,
  hormoneOfDrug,
  LAB_TIMING_COLUMNS,
  labReferenceTimestamp,
  labTimingOfRow,
  type Draw,
  type LabTiming,
  type OpenTiming,
  type TimedDose,
} from './labTiming.ts';
import type { Hormone } from '../../rules/classifyDrug.ts';
import type { SqlValue } from '../../sqlite/driver.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

interface NamedDose extends TimedDose {
  readonly drug?: string | null;
}

interface TimedResult extends Draw {
  readonly id: string;
  readonly savedAt: number;
  readonly hormone: Hormone | null;
  readonly timing: LabTiming | OpenTiming | null;
}

const reopen = async (
  scope: JournalDatabase,
  doses: readonly NamedDose[],
  isWrong: (result: TimedResult) => boolean,
) => {
  if (doses.length === 0) return;
  const first = doses.reduce((least, { timestamp }) => Math.min(least, timestamp), Infinity);
  const rows = await scope.query<Readonly<Record<string, SqlValue>>>(
    `SELECT uuid, epoch_day, draw_time, analyte, updated_at, ${LAB_TIMING_COLUMNS.join(', ')}
     FROM lab_result
     WHERE coalesce(timing_hours, timing_day_of_interval) IS NOT NULL AND epoch_day >= ?`,
    [epochDayOfTimestamp(first)],
  );
  const wrong = rows
    .map((row) => ({
      id: String(row.uuid),
      epochDay: Number(row.epoch_day),
      drawTime: row.draw_time as string | null,
      savedAt: Number(row.updated_at),
      hormone: hormoneOfAnalyte(String(row.analyte)),
      timing: labTimingOfRow(row),
    }))
    .filter(isWrong);
  await scope.run(
    `UPDATE lab_result SET timing_hours = NULL, timing_day_of_interval = NULL
     WHERE uuid IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(wrong.map(({ id }) => id))],
  );
};

const isOf = (hormone: Hormone | null, { drug }: NamedDose) =>
  hormone !== null && hormoneOfDrug(drug ?? '') === hormone;

/** Of results that were timed by one of these doses, which nobody took; `among` are the ids of some. */
export const reopenTimings = (
  scope: JournalDatabase,
  doses: readonly NamedDose[],
  among?: ReadonlySet<string>,
) =>
  reopen(scope, doses, ({ id, hormone, timing, ...draw }) => {
    if (among && !among.has(id)) return false;
    // A reminder may have told the hour: only the day is that of the dose.
    const day = dayOfTimedDose(draw, timing);
    return doses.some(
      (dose) =>
        epochDayOfTimestamp(dose.timestamp) === day &&
        dose.route === timing?.route &&
        isOf(hormone, dose),
    );
  });

/** Of results that were timed by an earlier dose, though one of these had been logged by then. */
export const reopenTimingsBefore = (
  scope: JournalDatabase,
  doses: readonly (NamedDose & { readonly updatedAt?: number })[],
  among?: ReadonlySet<string>,
) =>
  reopen(scope, doses, ({ id, hormone, timing, savedAt, ...draw }) => {
    const day = dayOfTimedDose(draw, timing);
    if (day === null || (among && !among.has(id))) return false;
    const [from, until] = [startOfDayTimestamp(day + 1), labReferenceTimestamp(draw)];
    return doses.some(
      (dose) =>
        dose.timestamp >= from &&
        dose.timestamp <= until &&
        (dose.updatedAt ?? dose.timestamp) < savedAt &&
        isOf(hormone, dose),
    );
  });
