/** These lists grew: a check would refuse rows that a newer build wrote into an archive. */
import { idAndUuid, rebuildTable, reminderRuleCheck, weeklyReminderTrigger } from '../sqlPieces.ts';

/**
 * area and method accept any text, while pain_rating keeps its range of 1 to 5. The cost text
 * stays for step 115 to convert. note isn't copied and starts as NULL.
 */
const hairRemovalSessions = rebuildTable({
  table: 'hair_removal_session',
  definition: `${idAndUuid},
    epoch_day INTEGER NOT NULL,
    area TEXT NOT NULL,
    method TEXT NOT NULL,
    pain_rating INTEGER CHECK (pain_rating IS NULL OR pain_rating BETWEEN 1 AND 5),
    cost TEXT,
    provider TEXT NOT NULL,
    updated_at INTEGER NOT NULL,
    note TEXT`,
  columns: 'id, uuid, epoch_day, area, method, pain_rating, cost, provider, updated_at',
  after: `
    CREATE INDEX idx_hair_removal_session_epoch_day ON hair_removal_session (epoch_day);
    CREATE INDEX idx_hair_removal_session_area ON hair_removal_session (area);`,
});

const tryouts = rebuildTable({
  table: 'tryout',
  definition: `${idAndUuid},
    kind TEXT NOT NULL,
    label TEXT NOT NULL,
    description TEXT,
    start_epoch_day INTEGER NOT NULL,
    end_epoch_day INTEGER,
    updated_at INTEGER NOT NULL`,
  columns: 'id, uuid, kind, label, description, start_epoch_day, end_epoch_day, updated_at',
  after: 'CREATE INDEX idx_tryout_start ON tryout (start_epoch_day);',
});

/**
 * Shared by the two tables below, so a change here alters both.
 */
const dayAndKind = `${idAndUuid},
    epoch_day INTEGER NOT NULL,
    kind TEXT NOT NULL,
    updated_at INTEGER NOT NULL`;

const tallyEvents = rebuildTable({
  table: 'tally_event',
  definition: dayAndKind,
  columns: 'id, uuid, epoch_day, kind, updated_at',
  after: 'CREATE INDEX idx_tally_kind_day ON tally_event (kind, epoch_day);',
});

const cycleEvents = rebuildTable({
  table: 'cycle_event',
  definition: dayAndKind,
  columns: 'id, uuid, epoch_day, kind, updated_at',
  after: 'CREATE INDEX idx_cycle_event_epoch_day ON cycle_event (epoch_day);',
});

/**
 * The check must still admit 'WEEKLY', because the trigger rewrites such a row only after it has
 * been inserted. An updated_at of 1700000000000 gives anchor day 19675 in UTC, but 19676 three
 * hours further east. The trigger is created after the copy, so weekly rows copied here keep their
 * recurrence. A one-time reminder has a NULL recurrence and needs an epoch_day.
 */
const reminders = rebuildTable({
  table: 'reminder',
  definition: `${idAndUuid},
    title TEXT NOT NULL,
    type TEXT NOT NULL,
    time TEXT NOT NULL,
    recurrence TEXT CHECK (recurrence IN ('DAILY', 'WEEKLY', 'EVERY_N_DAYS')),
    interval INTEGER,
    anchor_epoch_day INTEGER,
    epoch_day INTEGER,
    enabled INTEGER NOT NULL DEFAULT 1,
    updated_at INTEGER NOT NULL,
    auto_source TEXT,
    ${reminderRuleCheck("recurrence IS 'DAILY' OR recurrence IS 'WEEKLY'")}`,
  columns: `id, uuid, title, type, time, recurrence, interval, anchor_epoch_day, epoch_day, enabled,
    updated_at, auto_source`,
  after: weeklyReminderTrigger,
});

/**
 * Joined without a separator, so each piece has to end with its own semicolon. The rebuilds touch
 * different tables and don't depend on each other's order.
 */
export const withoutGrowingChecks = [
  hairRemovalSessions,
  tryouts,
  tallyEvents,
  cycleEvents,
  reminders,
].join('');
