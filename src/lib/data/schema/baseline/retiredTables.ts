/** Tables that later steps drop again; a new journal walks the same steps as an old one. */
export const retiredTables = `
CREATE TABLE entry_template (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT UNIQUE,
  name TEXT NOT NULL,
  note_scaffold TEXT NOT NULL DEFAULT '',
  presentation_id TEXT,
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE entry_template_tag (
  template_id INTEGER NOT NULL REFERENCES entry_template(id) ON DELETE CASCADE,
  tag_id INTEGER NOT NULL REFERENCES tag(id) ON DELETE CASCADE,
  PRIMARY KEY (template_id, tag_id)
);

CREATE TABLE entry_template_dimension_value (
  template_id INTEGER NOT NULL REFERENCES entry_template(id) ON DELETE CASCADE,
  dimension_id INTEGER NOT NULL REFERENCES gender_dimension(id) ON DELETE CASCADE,
  value INTEGER NOT NULL,
  PRIMARY KEY (template_id, dimension_id)
);

CREATE TABLE affirmation (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT UNIQUE,
  language TEXT CHECK (language IN ('en', 'pl')),
  text TEXT NOT NULL DEFAULT '',
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_affirmation_language ON affirmation (language);

CREATE TABLE tally_event (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  kind TEXT NOT NULL CHECK (kind IN ('misgendered', 'correctly_gendered')),
  context TEXT,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_tally_kind_day ON tally_event (kind, epoch_day);

CREATE TABLE journaling_pause (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  start_epoch_day INTEGER NOT NULL,
  end_epoch_day INTEGER,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_journaling_pause_start ON journaling_pause (start_epoch_day);

CREATE TABLE word_frequency_ignore (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  word TEXT NOT NULL UNIQUE,
  updated_at INTEGER NOT NULL
);

CREATE TABLE saved_question (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  query_text TEXT NOT NULL DEFAULT '',
  tag_ids TEXT NOT NULL DEFAULT '',
  moods TEXT NOT NULL DEFAULT '',
  start_epoch_day INTEGER,
  end_epoch_day INTEGER,
  has_note INTEGER NOT NULL DEFAULT 0,
  has_photo INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL,
  starred INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE measurement_type (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  is_built_in INTEGER NOT NULL DEFAULT 0,
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE measurement (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  type TEXT NOT NULL,
  value REAL NOT NULL,
  unit TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_measurement_type ON measurement (type, epoch_day);
CREATE INDEX idx_measurement_epoch_day ON measurement (epoch_day);

CREATE TABLE size_record (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  category TEXT NOT NULL CHECK (category IN ('shirts', 'pants', 'dresses', 'skirts', 'bras', 'underwear', 'shoes', 'outerwear')),
  size TEXT NOT NULL,
  brand TEXT NOT NULL DEFAULT '',
  fit_note TEXT NOT NULL DEFAULT '',
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_size_record_epoch_day ON size_record (epoch_day);
CREATE INDEX idx_size_record_category ON size_record (category);

CREATE TABLE hair_stage (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  scale TEXT NOT NULL,
  stage TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  updated_at INTEGER NOT NULL,
  CHECK (
    (scale = 'norwood_hamilton' AND description = ''
      AND stage IN ('1', '2', '2a', '3', '3v', '3a', '4', '4a', '5', '5a', '6', '7'))
    OR (scale = 'sinclair' AND description = '' AND stage IN ('1', '2', '3', '4', '5'))
    OR (scale = 'other' AND stage = '')
  )
);
CREATE INDEX idx_hair_stage_epoch_day ON hair_stage (epoch_day);
CREATE INDEX idx_hair_stage_scale ON hair_stage (scale, epoch_day);

CREATE TABLE hair_photo (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  file_path TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_hair_photo_epoch_day ON hair_photo (epoch_day);

CREATE TABLE roadmap_track (
  track TEXT PRIMARY KEY,
  updated_at INTEGER NOT NULL
);

CREATE TABLE doubt_snapshot (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  timestamp INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_doubt_snapshot_epoch_day ON doubt_snapshot (epoch_day);

CREATE TABLE doubt_snapshot_entry (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  snapshot_id INTEGER NOT NULL REFERENCES doubt_snapshot(id),
  order_index INTEGER NOT NULL,
  epoch_day INTEGER NOT NULL,
  mood INTEGER,
  note TEXT NOT NULL
);
CREATE INDEX idx_doubt_snapshot_entry_snapshot ON doubt_snapshot_entry (snapshot_id);

CREATE TABLE revisit (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  entry_id TEXT NOT NULL UNIQUE REFERENCES entry(uuid),
  entry_epoch_day INTEGER NOT NULL,
  created_epoch_day INTEGER NOT NULL,
  target_epoch_day INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_revisit_target_epoch_day ON revisit (target_epoch_day);
`;
