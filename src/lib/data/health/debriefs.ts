/** The entry in which a person looks back on an appointment. */
import { sqlFlag } from '../tables/sqlRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

/** An entry in the trash is no debrief any more: another may take its place. */
const DEBRIEFS = `appointment_debrief d
  LEFT JOIN entry e ON e.id = d.entry_id AND e.trashed_at IS NULL`;

export const readDebrief = async (db: JournalDatabase, appointmentId: string) => {
  const [row] = await db.query<{ entryId: number | null; dismissed: number }>(
    `SELECT e.id AS entryId, d.dismissed FROM ${DEBRIEFS} WHERE d.appointment_uuid = ?`,
    [appointmentId],
  );
  return { entryId: row?.entryId ?? null, dismissed: sqlFlag(row?.dismissed) };
};

/** A new entry may be an appointment's debrief on its day, or until the next appointment. */
export const mayRecordDebrief = async (
  db: JournalDatabase,
  appointmentId: string,
  day: EpochDay,
): Promise<boolean> => {
  const [row] = await db.query<{ may: number }>(
    `SELECT (a.epoch_day = ?1 OR a.id = (
         SELECT id FROM appointment WHERE epoch_day < ?1
         ORDER BY epoch_day DESC, time_of_day DESC NULLS FIRST, id DESC LIMIT 1
       )) AND NOT EXISTS (
         SELECT 1 FROM ${DEBRIEFS} WHERE d.appointment_uuid = a.uuid AND e.id IS NOT NULL
       ) AS may
     FROM appointment a WHERE a.uuid = ?2`,
    [day, appointmentId],
  );
  return sqlFlag(row?.may);
};

export const recordDebriefEntry = async (
  db: JournalDatabase,
  entryId: number,
  appointmentId: string,
) => {
  await db.run(
    `INSERT INTO appointment_debrief (appointment_uuid, entry_id) VALUES (?, ?)
     ON CONFLICT (appointment_uuid) DO UPDATE SET entry_id = excluded.entry_id`,
    [appointmentId, entryId],
  );
};
