/** Reminders without a type; "weekly" is "every seven days" for good. */
import { idAndUuid, localDaySql, rebuildTable, reminderRuleCheck } from '../sqlPieces.ts';

/**
 * Both arguments are pasted in as SQL, so a text value has to bring its own quotes, as
 * "'EVERY_N_DAYS'" does.
 */
const weekly = (other: string, then: string) =>
  `CASE WHEN recurrence = 'WEEKLY' THEN ${then} ELSE ${other} END`;

/**
 * The select expressions match the columns by position. A weekly row becomes EVERY_N_DAYS with
 * interval 7, anchored on the local day of its updated_at; a row with NULL recurrence falls to
 * ELSE and keeps its values.
 */
export const remindersEveryNDays = rebuildTable({
  table: 'reminder',
  definition: `${idAndUuid},
    title TEXT NOT NULL,
    time TEXT NOT NULL,
    recurrence TEXT CHECK (recurrence IN ('DAILY', 'EVERY_N_DAYS')),
    interval INTEGER,
    anchor_epoch_day INTEGER,
    epoch_day INTEGER,
    enabled INTEGER NOT NULL DEFAULT 1,
    updated_at INTEGER NOT NULL,
    auto_source TEXT,
    ${reminderRuleCheck("recurrence IS 'DAILY'")}`,
  columns: `id, uuid, title, time, recurrence, interval, anchor_epoch_day, epoch_day, enabled,
    updated_at, auto_source`,
  select: `id, uuid, title, time, ${weekly('recurrence', "'EVERY_N_DAYS'")},
    ${weekly('interval', '7')}, ${weekly('anchor_epoch_day', localDaySql('updated_at'))},
    epoch_day, enabled, updated_at, auto_source`,
});
