/** The lists that records pick from. */
export const vocabularyTables = `
CREATE TABLE gender_dimension (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  low_label TEXT NOT NULL,
  high_label TEXT NOT NULL,
  min_value INTEGER NOT NULL DEFAULT 0,
  max_value INTEGER NOT NULL DEFAULT 100,
  is_built_in INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL,
  hidden INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE entry_dimension_value (
  entry_id INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  dimension_id INTEGER NOT NULL REFERENCES gender_dimension(id) ON DELETE CASCADE,
  value INTEGER NOT NULL,
  PRIMARY KEY (entry_id, dimension_id)
);
CREATE INDEX idx_edv_dimension ON entry_dimension_value (dimension_id);

CREATE TABLE gender_preset (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT UNIQUE,
  name TEXT NOT NULL,
  is_built_in INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE preset_dimension (
  preset_id INTEGER NOT NULL REFERENCES gender_preset(id) ON DELETE CASCADE,
  dimension_id INTEGER NOT NULL REFERENCES gender_dimension(id) ON DELETE CASCADE,
  order_index INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (preset_id, dimension_id)
);

CREATE TABLE tag_group (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  enabled INTEGER NOT NULL DEFAULT 1,
  order_index INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE tag (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT UNIQUE,
  group_id INTEGER NOT NULL REFERENCES tag_group(id) ON DELETE CASCADE,
  label TEXT NOT NULL,
  hidden INTEGER NOT NULL DEFAULT 0,
  order_index INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE entry_tag (
  entry_id INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  tag_id INTEGER NOT NULL REFERENCES tag(id) ON DELETE CASCADE,
  PRIMARY KEY (entry_id, tag_id)
);
CREATE INDEX idx_entry_tag_tag_id ON entry_tag (tag_id);

CREATE TABLE body_region (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT UNIQUE,
  name TEXT NOT NULL DEFAULT '',
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE presentation (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  role_index INTEGER NOT NULL,
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE effect_category (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  key TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL DEFAULT '',
  enabled INTEGER NOT NULL DEFAULT 1,
  updated_at INTEGER NOT NULL
);

CREATE TABLE personal_effect_type (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT UNIQUE,
  key TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL DEFAULT '',
  is_built_in INTEGER NOT NULL DEFAULT 0,
  category_key TEXT REFERENCES effect_category(key),
  direction TEXT CHECK (direction IN ('feminizing', 'masculinizing')),
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL
);

CREATE TABLE personal_effect (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  effect TEXT NOT NULL UNIQUE,
  first_noticed_epoch_day INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);
`;
