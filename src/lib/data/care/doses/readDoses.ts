/** Reads logged doses. */
import { startOfDayTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { DOSE_COLUMNS, toDoseEvent, type DoseEvent, type DoseRow } from './doseEvent.ts';
import { readSchedules } from './doseSchedules.ts';
import { daysAround } from './doseSlots.ts';
import { withOwnClocks } from './doseZones.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

export const SPAN = 'timestamp >= ? AND timestamp < ?';
export const spanInstants = (from: EpochDay, to: EpochDay) => [
  startOfDayTimestamp(from),
  startOfDayTimestamp(to + 1),
];

export const readDoses = async (
  db: JournalDatabase,
  where: string,
  parameters: readonly (number | string)[],
) => {
  const rows = await db.query<DoseRow>(
    `SELECT ${DOSE_COLUMNS} FROM dose_event WHERE ${where} ORDER BY timestamp, id`,
    parameters,
  );
  return rows.map(toDoseEvent);
};

/** By the clocks here, a dose may lie on another day than where it was taken. */
const JOURNEY_DAYS = 1;

/** Reads some days more than the span, since doses beyond it may cover slots in it. */
export const readDosesForSlots = async (
  db: JournalDatabase,
  from: EpochDay,
  to: EpochDay,
): Promise<readonly DoseEvent[]> => {
  const span = { fromEpochDay: from, toEpochDay: to };
  const around = daysAround(span, await readSchedules(db));
  const first = around.fromEpochDay - JOURNEY_DAYS;
  const last = around.toEpochDay + JOURNEY_DAYS;
  const read = await readDoses(db, `(${SPAN}) OR auto_log_epoch_day BETWEEN ? AND ?`, [
    ...spanInstants(first, last),
    first,
    last,
  ]);
  return withOwnClocks(db, read);
};
