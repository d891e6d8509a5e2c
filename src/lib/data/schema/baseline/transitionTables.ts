/** Body logs, tryouts, letters, the roadmap and the voice. */
export const transitionTables = `
CREATE TABLE wear_session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  start_timestamp INTEGER NOT NULL,
  duration_ms INTEGER,
  note TEXT,
  updated_at INTEGER NOT NULL,
  kind TEXT NOT NULL DEFAULT 'binder'
);
CREATE INDEX idx_wear_session_start ON wear_session (start_timestamp);

CREATE TABLE letter (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  text TEXT NOT NULL,
  unlock_epoch_day INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_letter_epoch_day ON letter (epoch_day);

CREATE TABLE hair_removal_session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  area TEXT NOT NULL CHECK (area IN ('upper_lip', 'chin', 'neck', 'underarms', 'chest', 'abdomen', 'back', 'arms', 'legs', 'bikini_line')),
  method TEXT NOT NULL CHECK (method IN ('laser', 'electrolysis', 'other')),
  pain_rating INTEGER NOT NULL CHECK (pain_rating BETWEEN 1 AND 5),
  cost TEXT NOT NULL,
  provider TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_hair_removal_session_epoch_day ON hair_removal_session (epoch_day);
CREATE INDEX idx_hair_removal_session_area ON hair_removal_session (area);

CREATE TABLE hair_removal_photo (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  session_id INTEGER NOT NULL REFERENCES hair_removal_session(id) ON DELETE CASCADE,
  file_path TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_hair_removal_photo_session ON hair_removal_photo (session_id);

CREATE TABLE voice_benchmark (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  timestamp INTEGER NOT NULL,
  passage_key TEXT NOT NULL,
  passage_file_path TEXT NOT NULL,
  vowel_file_path TEXT,
  f0_median_hz REAL NOT NULL,
  f0_p10_hz REAL NOT NULL,
  f0_p90_hz REAL NOT NULL,
  semitone_sd REAL NOT NULL,
  words_per_minute REAL NOT NULL,
  f1_hz REAL,
  f2_hz REAL,
  snr_db REAL,
  note TEXT,
  updated_at INTEGER NOT NULL,
  pitch_track TEXT,
  capture_chain TEXT,
  resonance_scale REAL
);
CREATE INDEX idx_voice_benchmark_epoch_day ON voice_benchmark (epoch_day);

CREATE TABLE voice_practice_take (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  min_hz REAL NOT NULL,
  max_hz REAL NOT NULL,
  median_hz REAL NOT NULL,
  felt_sense INTEGER,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_voice_practice_take_epoch_day ON voice_practice_take (epoch_day);

CREATE TABLE tryout (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  kind TEXT NOT NULL CHECK (kind IN ('name', 'pronouns', 'style', 'garment', 'makeup', 'presentation_step')),
  label TEXT NOT NULL,
  description TEXT,
  start_epoch_day INTEGER NOT NULL,
  end_epoch_day INTEGER,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_tryout_start ON tryout (start_epoch_day);

CREATE TABLE tryout_photo (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  tryout_id INTEGER NOT NULL REFERENCES tryout(id) ON DELETE CASCADE,
  epoch_day INTEGER NOT NULL,
  file_path TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_tryout_photo_tryout ON tryout_photo (tryout_id, epoch_day);

CREATE TABLE felt_sense (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  tryout_id INTEGER REFERENCES tryout(id) ON DELETE CASCADE,
  milestone_id INTEGER REFERENCES milestone(id) ON DELETE CASCADE,
  epoch_day INTEGER NOT NULL,
  mood INTEGER NOT NULL CHECK (mood BETWEEN 1 AND 5),
  note TEXT,
  updated_at INTEGER NOT NULL,
  CHECK ((tryout_id IS NULL) <> (milestone_id IS NULL))
);
CREATE INDEX idx_felt_sense_tryout ON felt_sense (tryout_id);
CREATE INDEX idx_felt_sense_milestone ON felt_sense (milestone_id);
CREATE INDEX idx_felt_sense_epoch_day ON felt_sense (epoch_day);

CREATE TABLE roadmap_check (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pack_key TEXT NOT NULL,
  goal_key TEXT NOT NULL,
  updated_at INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'checked',
  UNIQUE (pack_key, goal_key)
);

CREATE TABLE roadmap_goal (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  track TEXT NOT NULL,
  text TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'unchecked',
  updated_at INTEGER NOT NULL
);
`;
