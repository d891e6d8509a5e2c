/** Surgeries, appointments, checklists, dilation, cycle events and documents. */
export const healthTables = `
CREATE TABLE cycle_event (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  kind TEXT NOT NULL CHECK (kind IN ('period_occurred', 'spotting', 'nothing_this_month')),
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_cycle_event_epoch_day ON cycle_event (epoch_day);

CREATE TABLE procedure (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  surgery_epoch_day INTEGER,
  notes TEXT NOT NULL,
  updated_at INTEGER NOT NULL,
  kind TEXT NOT NULL DEFAULT 'custom',
  dilation_opt_in INTEGER NOT NULL DEFAULT 0,
  archived INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_procedure_surgery_epoch_day ON procedure (surgery_epoch_day);

CREATE TABLE procedure_photo (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  procedure_id INTEGER NOT NULL REFERENCES procedure(id) ON DELETE CASCADE,
  epoch_day INTEGER NOT NULL,
  file_path TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_procedure_photo_procedure ON procedure_photo (procedure_id, epoch_day);

CREATE TABLE appointment (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  procedure_id INTEGER REFERENCES procedure(id) ON DELETE CASCADE,
  epoch_day INTEGER NOT NULL,
  kind TEXT,
  place TEXT,
  note TEXT,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_appointment_procedure ON appointment (procedure_id);
CREATE INDEX idx_appointment_epoch_day ON appointment (epoch_day);

CREATE TABLE checklist (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  owner_kind TEXT,
  owner_uuid TEXT,
  updated_at INTEGER NOT NULL,
  appointment_epoch_day INTEGER,
  debrief_entry_id INTEGER REFERENCES entry(id) ON DELETE SET NULL,
  debrief_dismissed_epoch_day INTEGER,
  debrief_entry_appointment_id TEXT,
  debrief_dismissed_appointment_id TEXT,
  CHECK ((owner_kind IS NULL) = (owner_uuid IS NULL))
);
CREATE INDEX idx_checklist_owner ON checklist (owner_kind, owner_uuid);

CREATE TABLE checklist_item (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  checklist_id INTEGER NOT NULL REFERENCES checklist(id) ON DELETE CASCADE,
  content TEXT NOT NULL,
  checked INTEGER NOT NULL DEFAULT 0,
  carried_forward INTEGER NOT NULL DEFAULT 0,
  order_index INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_checklist_item_checklist ON checklist_item (checklist_id);

CREATE TABLE document (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  title TEXT NOT NULL,
  file_path TEXT NOT NULL,
  target_kind TEXT CHECK (target_kind IN ('goal', 'milestone', 'procedure', 'episode')),
  target_id TEXT,
  updated_at INTEGER NOT NULL,
  CHECK ((target_kind IS NULL) = (target_id IS NULL))
);
CREATE INDEX idx_document_epoch_day ON document (epoch_day);

CREATE TABLE taper (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  procedure_id INTEGER NOT NULL REFERENCES procedure(id) ON DELETE CASCADE,
  start_epoch_day INTEGER NOT NULL,
  stages TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);

CREATE TABLE taper_session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_taper_session_epoch_day ON taper_session (epoch_day);
`;
