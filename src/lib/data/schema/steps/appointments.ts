/** Appointments: waits without a date, providers, and a debrief for each. */
import { deletionTrigger, idAndUuid, rebuildTable } from '../sqlPieces.ts';

/**
 * Copied rows keep their id, so links to an appointment stay valid. referred_epoch_day is missing
 * from columns and starts as NULL. appointment_status is created after the rename, so that its
 * foreign key names the final table.
 */
export const appointmentsWithoutDate = rebuildTable({
  table: 'appointment',
  definition: `${idAndUuid},
    procedure_id INTEGER REFERENCES procedure(id) ON DELETE CASCADE,
    epoch_day INTEGER,
    kind TEXT,
    place TEXT,
    note TEXT,
    updated_at INTEGER NOT NULL,
    referred_epoch_day INTEGER`,
  columns: 'id, uuid, procedure_id, epoch_day, kind, place, note, updated_at',
  after: `
    CREATE INDEX idx_appointment_procedure ON appointment (procedure_id);
    CREATE INDEX idx_appointment_epoch_day ON appointment (epoch_day);
    CREATE TABLE appointment_status (${idAndUuid},
      appointment_id INTEGER NOT NULL REFERENCES appointment(id) ON DELETE CASCADE,
      epoch_day INTEGER NOT NULL,
      status TEXT NOT NULL,
      updated_at INTEGER NOT NULL
    );
    CREATE INDEX idx_appointment_status_appointment
      ON appointment_status (appointment_id, epoch_day);
    CREATE INDEX idx_appointment_status_epoch_day ON appointment_status (epoch_day);`,
});

/**
 * Has to run after appointmentsWithoutDate, whose rebuild knows neither of the two added columns.
 * Deleting a provider empties provider_id and keeps the appointment.
 */
export const providers = `
  CREATE TABLE provider (${idAndUuid},
    name TEXT NOT NULL,
    contact TEXT,
    competence TEXT,
    impressions TEXT,
    updated_at INTEGER NOT NULL
  );
  ALTER TABLE appointment ADD COLUMN time_of_day TEXT;
  ALTER TABLE appointment ADD COLUMN provider_id INTEGER REFERENCES provider(id) ON DELETE SET NULL;
  CREATE INDEX idx_appointment_provider ON appointment (provider_id);`;

/**
 * The debrief columns vanish because the definition leaves them out, so their values must be
 * copied first. The deletion trigger goes with the old table and is made again here.
 */
const checklistsWithoutDebriefs = rebuildTable({
  table: 'checklist',
  definition: `${idAndUuid},
    owner_kind TEXT,
    owner_uuid TEXT,
    updated_at INTEGER NOT NULL,
    CHECK ((owner_kind IS NULL) = (owner_uuid IS NULL))`,
  columns: 'id, uuid, owner_kind, owner_uuid, updated_at',
  after: `
    CREATE INDEX idx_checklist_owner ON checklist (owner_kind, owner_uuid);
    ${deletionTrigger('checklist')}`,
});

/**
 * Entries go in first, dismissals second. If one checklist links appointment A to entry 7 and
 * another dismisses A, the upsert leaves one row: A, 7, dismissed 1. A dismissal alone has a NULL
 * entry_id. The checklist rebuild comes last because it drops the columns read here.
 */
export const debriefsOfAppointments = `
  CREATE TABLE appointment_debrief (
    appointment_uuid TEXT PRIMARY KEY,
    entry_id INTEGER REFERENCES entry(id) ON DELETE SET NULL,
    dismissed INTEGER NOT NULL DEFAULT 0
  );
  INSERT OR IGNORE INTO appointment_debrief (appointment_uuid, entry_id, dismissed)
    SELECT debrief_entry_appointment_id, debrief_entry_id, 0 FROM checklist
    WHERE debrief_entry_appointment_id IS NOT NULL AND debrief_entry_id IS NOT NULL;
  INSERT INTO appointment_debrief (appointment_uuid, dismissed)
    SELECT debrief_dismissed_appointment_id, 1 FROM checklist
    WHERE debrief_dismissed_appointment_id IS NOT NULL
    ON CONFLICT (appointment_uuid) DO UPDATE SET dismissed = 1;
  ${checklistsWithoutDebriefs}`;
