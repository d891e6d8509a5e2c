/** Blood results wait for a dose again when the one that they were timed by turns out never to have been due. */
import { epochDayOfTimestamp } from '../../rules/epochDay.ts';
import { structurallyEqual } from '../../rules/structurallyEqual.ts';
import {
  hormoneOfAnalyte,
  hormoneOfDrug,
  LAB_TIMING_COLUMNS,
  labTimingColumns,
  labTimingOfDose,
  type TimedDose,
} from './labTiming.ts';
import type { SqlValue } from '../../sqlite/driver.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

type Gone = TimedDose & { readonly drug: string | null };

export const reopenTimings = async (scope: JournalDatabase, doses: readonly Gone[]) => {
  if (doses.length === 0) return;
  const first = doses.reduce((least, { timestamp }) => Math.min(least, timestamp), Infinity);
  const results = await scope.query<Readonly<Record<string, SqlValue>>>(
    `SELECT id, epoch_day, draw_time, analyte, ${LAB_TIMING_COLUMNS.join(', ')} FROM lab_result
     WHERE coalesce(timing_hours, timing_day_of_interval) IS NOT NULL AND epoch_day >= ?`,
    [epochDayOfTimestamp(first)],
  );
  for (const row of results) {
    const draw = { epochDay: Number(row.epoch_day), drawTime: row.draw_time as string | null };
    const hormone = hormoneOfAnalyte(String(row.analyte));
    const timing = LAB_TIMING_COLUMNS.map((column) => row[column]);
    const isTimedBy = (dose: Gone) =>
      hormoneOfDrug(dose.drug ?? '') === hormone &&
      structurallyEqual(labTimingColumns(labTimingOfDose(draw, dose)), timing);
    if (!doses.some(isTimedBy)) continue;
    await scope.run(
      'UPDATE lab_result SET timing_hours = NULL, timing_day_of_interval = NULL WHERE id = ?',
      [row.id],
    );
  }
};
