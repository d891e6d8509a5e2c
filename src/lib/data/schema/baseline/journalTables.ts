/** What belongs to no single kind of record. */
export const journalTables = `
CREATE TABLE pref (
  key TEXT PRIMARY KEY,
  value TEXT NOT NULL
);

CREATE TABLE import_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  source TEXT NOT NULL,
  counts TEXT NOT NULL,
  imported_at INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);

CREATE TABLE era (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  start_epoch_day INTEGER,
  end_epoch_day INTEGER,
  updated_at INTEGER NOT NULL
);

CREATE TABLE era_mute (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  era_uuid TEXT NOT NULL UNIQUE,
  updated_at INTEGER NOT NULL
);

CREATE TABLE comfort_item (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  text TEXT NOT NULL,
  position INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);

CREATE TABLE area_state (
  area TEXT PRIMARY KEY,
  hidden INTEGER NOT NULL DEFAULT 0,
  finished_epoch_day INTEGER,
  updated_at INTEGER NOT NULL,
  suspended_epoch_day INTEGER
);
`;
