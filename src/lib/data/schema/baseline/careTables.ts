/** Hormone care: regimens, doses, stock, lab results, reminders. */
import { reminderRuleCheck, weeklyReminderTrigger } from '../sqlPieces.ts';

/**
 * None of the statements has IF NOT EXISTS, so the script needs a database without these tables.
 * With foreign keys switched on, deleting a regimen_episode also removes its pauses and its
 * schedule, and through the schedule the weekdays and dose amounts; dose_event has no reference to
 * an episode, so logged doses stay. An episode has at most one schedule, because episode_id is
 * unique there. The last CHECK of dose_schedule ties two columns together: 'everyNDays' without
 * every_n_days compares 1 with 0 and is refused, as is 'weekdays' with a number. A CHECK that
 * yields NULL passes, so a reminder's recurrence list lets NULL through.
 */
export const careTables = `
CREATE TABLE reminder (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  title TEXT NOT NULL,
  type TEXT NOT NULL CHECK (type IN ('med', 'injection', 'appointment', 'other')),
  time TEXT NOT NULL,
  recurrence TEXT CHECK (recurrence IN ('DAILY', 'WEEKLY', 'EVERY_N_DAYS')),
  interval INTEGER,
  anchor_epoch_day INTEGER,
  epoch_day INTEGER,
  enabled INTEGER NOT NULL DEFAULT 1,
  updated_at INTEGER NOT NULL,
  auto_source TEXT,
  ${reminderRuleCheck("recurrence IS 'DAILY' OR recurrence IS 'WEEKLY'")}
);
${weeklyReminderTrigger}

CREATE TABLE side_effect (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  severity INTEGER CHECK (severity IS NULL OR severity BETWEEN 1 AND 5),
  epoch_day INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_side_effect_epoch_day ON side_effect (epoch_day);

CREATE TABLE regimen_episode (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  drug TEXT NOT NULL,
  ester TEXT,
  dose REAL NOT NULL,
  dose_unit TEXT NOT NULL,
  route TEXT NOT NULL,
  interval TEXT NOT NULL,
  start_epoch_day INTEGER NOT NULL,
  hidden INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL,
  end_epoch_day INTEGER,
  end_reason TEXT
);
CREATE INDEX idx_regimen_episode_start ON regimen_episode (start_epoch_day);

CREATE TABLE dose_event (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  timestamp INTEGER NOT NULL,
  route TEXT NOT NULL,
  dose REAL NOT NULL,
  dose_unit TEXT NOT NULL,
  injection_site TEXT,
  vehicle TEXT,
  application_site TEXT,
  status TEXT NOT NULL,
  scheduled_dose REAL,
  scheduled_route TEXT,
  scheduled_timestamp INTEGER,
  updated_at INTEGER NOT NULL,
  drug TEXT,
  source TEXT NOT NULL DEFAULT 'person'
);
CREATE INDEX idx_dose_event_timestamp ON dose_event (timestamp);

CREATE TABLE dose_pause (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  episode_id INTEGER NOT NULL REFERENCES regimen_episode(id) ON DELETE CASCADE,
  start_epoch_day INTEGER NOT NULL,
  end_epoch_day INTEGER,
  reason TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
CREATE INDEX idx_dose_pause_episode ON dose_pause (episode_id);

CREATE TABLE dose_schedule (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  episode_id INTEGER NOT NULL UNIQUE REFERENCES regimen_episode(id) ON DELETE CASCADE,
  recurrence_kind TEXT NOT NULL DEFAULT 'everyNDays' CHECK (recurrence_kind IN ('everyNDays', 'weekdays')),
  every_n_days INTEGER,
  doses_per_day INTEGER NOT NULL,
  updated_at INTEGER NOT NULL,
  auto_log_from_epoch_day INTEGER,
  CHECK ((recurrence_kind = 'everyNDays') = (every_n_days IS NOT NULL))
);

CREATE TABLE dose_schedule_weekday (
  schedule_id INTEGER NOT NULL REFERENCES dose_schedule(id) ON DELETE CASCADE,
  weekday INTEGER NOT NULL CHECK (weekday BETWEEN 0 AND 6),
  PRIMARY KEY (schedule_id, weekday)
);

CREATE TABLE dose_schedule_dose_amount (
  schedule_id INTEGER NOT NULL REFERENCES dose_schedule(id) ON DELETE CASCADE,
  position INTEGER NOT NULL,
  dose REAL NOT NULL,
  dose_unit TEXT NOT NULL,
  PRIMARY KEY (schedule_id, position)
);

CREATE TABLE medication_stock (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  drug TEXT NOT NULL UNIQUE,
  quantity REAL NOT NULL,
  unit TEXT NOT NULL,
  recorded_epoch_day INTEGER NOT NULL,
  reminder_ever_created INTEGER NOT NULL DEFAULT 0,
  reminder_dismissed INTEGER NOT NULL DEFAULT 0,
  updated_at INTEGER NOT NULL,
  opened_epoch_day INTEGER,
  in_use_window_days INTEGER,
  in_use_end_epoch_day INTEGER,
  lead_time_days INTEGER,
  doses_per_unit REAL
);

CREATE TABLE lab_result (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  epoch_day INTEGER NOT NULL,
  analyte TEXT NOT NULL,
  value REAL NOT NULL,
  unit TEXT NOT NULL,
  note TEXT,
  updated_at INTEGER NOT NULL,
  provider TEXT NOT NULL DEFAULT '',
  draw_time TEXT,
  timing_route TEXT,
  timing_hours REAL,
  timing_day_of_interval INTEGER
);
CREATE INDEX idx_lab_analyte ON lab_result (analyte, epoch_day);
`;
