/** Blood results wait for a dose again when the one that they were timed by turns out never to have been due. */
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import {
  hormoneOfAnalyte,
  hormoneOfDrug,
  LAB_HOUR_MS,
  LAB_TIMING_COLUMNS,
  labReferenceTimestamp,
  type TimedDose,
} from './labTiming.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

type Gone = TimedDose & { readonly drug: string | null };

interface TimedResult {
  readonly id: number;
  readonly epoch_day: EpochDay;
  readonly draw_time: string | null;
  readonly analyte: string;
  readonly timing_route: string;
  /** One of the two. */
  readonly timing_hours: number | null;
  readonly timing_day_of_interval: number | null;
}

export const reopenTimings = async (scope: JournalDatabase, doses: readonly Gone[]) => {
  if (doses.length === 0) return;
  const first = doses.reduce((least, { timestamp }) => Math.min(least, timestamp), Infinity);
  const results = await scope.query<TimedResult>(
    `SELECT id, epoch_day, draw_time, analyte, ${LAB_TIMING_COLUMNS.join(', ')} FROM lab_result
     WHERE coalesce(timing_hours, timing_day_of_interval) IS NOT NULL AND epoch_day >= ?`,
    [epochDayOfTimestamp(first)],
  );
  for (const { id, epoch_day: epochDay, draw_time: drawTime, analyte, ...timing } of results) {
    const { timing_route: route, timing_hours: hours, timing_day_of_interval: day } = timing;
    const drawn = labReferenceTimestamp({ epochDay, drawTime });
    const takenDay =
      day === null ? epochDayOfTimestamp(drawn - hours! * LAB_HOUR_MS) : epochDay - day + 1;
    // A reminder may have told another hour than that at which the dose was logged.
    const isTimedBy = (dose: Gone) =>
      hormoneOfDrug(dose.drug ?? '') === hormoneOfAnalyte(analyte) &&
      dose.route === route &&
      epochDayOfTimestamp(dose.timestamp) === takenDay;
    if (!doses.some(isTimedBy)) continue;
    await scope.run(
      'UPDATE lab_result SET timing_hours = NULL, timing_day_of_interval = NULL WHERE id = ?',
      [id],
    );
  }
};
