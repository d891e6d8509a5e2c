/** Entries and what hangs off them. */
export const entryTables = `
CREATE TABLE entry (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  timestamp INTEGER NOT NULL,
  mood INTEGER,
  note TEXT,
  updated_at INTEGER NOT NULL,
  trashed_at INTEGER,
  starred INTEGER NOT NULL DEFAULT 0,
  presentation_id TEXT REFERENCES presentation(uuid)
);
CREATE INDEX idx_entry_epoch_day ON entry (epoch_day);
CREATE INDEX idx_entry_trashed_at ON entry (trashed_at);
CREATE INDEX idx_entry_presentation_id ON entry (presentation_id, timestamp);

-- Without a text of its own: it is written by hand on every save, and cleared by the trigger.
CREATE VIRTUAL TABLE entry_fts USING fts5(folded_text, content='', contentless_delete=1);
CREATE TRIGGER entry_fts_after_delete AFTER DELETE ON entry BEGIN
  DELETE FROM entry_fts WHERE rowid = OLD.id;
END;

CREATE TABLE milestone (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  epoch_day INTEGER NOT NULL,
  template_key TEXT,
  updated_at INTEGER NOT NULL,
  roadmap_goal_key TEXT,
  procedure_id TEXT REFERENCES procedure(uuid),
  tryout_id TEXT REFERENCES tryout(uuid),
  description TEXT NOT NULL DEFAULT ''
);
CREATE INDEX idx_milestone_epoch_day ON milestone (epoch_day);

CREATE TABLE photo (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  entry_id INTEGER REFERENCES entry(id) ON DELETE CASCADE,
  milestone_id INTEGER REFERENCES milestone(id) ON DELETE CASCADE,
  file_path TEXT NOT NULL,
  order_index INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL,
  starred INTEGER NOT NULL DEFAULT 0,
  epoch_day_override INTEGER,
  CHECK ((entry_id IS NULL) <> (milestone_id IS NULL))
);
CREATE INDEX idx_photo_entry ON photo (entry_id);
CREATE INDEX idx_photo_milestone ON photo (milestone_id);

CREATE TABLE voice_recording (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  entry_id INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  file_path TEXT NOT NULL,
  order_index INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_voice_recording_entry ON voice_recording (entry_id);

CREATE TABLE video_note (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  entry_id INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  file_path TEXT NOT NULL,
  order_index INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_video_note_entry ON video_note (entry_id);

CREATE TABLE margin_note (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  entry_id INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  epoch_day INTEGER NOT NULL,
  text TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_margin_note_entry_id ON margin_note (entry_id);

CREATE TABLE entry_body_region (
  entry_id INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  region TEXT NOT NULL,
  value INTEGER NOT NULL,
  PRIMARY KEY (entry_id, region),
  CHECK (value BETWEEN 0 AND 100 AND value <> 50)
);
CREATE INDEX idx_ebr_region ON entry_body_region (region);
`;
